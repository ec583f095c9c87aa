#include "src/screens/Game.h"

#include "engine/Engine.h"
#include "src/account/Account.h"
#include "src/battle/Settlement.h"
#include "src/frame/BackToLogin.h"
#include "src/frame/LoadingScene.h"
#include "src/frame/Module.h"
#include "src/screens/LoginScene.h"
#include "src/screens/NativeHandler.h"
#include "src/screens/WorldMap.h"

Game::Game(const std::filesystem::path& root) {
    Module::start(root);
    Module::onLoad(NativeHandler::listen);
    createLoginScene = LoginScene::create;
    GameScene::screens = {.showResult = showPanelResult, .leaveBattle = [] { WorldMap::show(); }};
    LoadingScene::loadShared();
    LoadingScene::teamAtlases = [] {
        std::set<std::string> atlases;
        for (const TowerRecord* tower : account().player.getMainTowerTeam())
            atlases.insert(tower->getWeaponFile());
        return atlases;
    };
    engine().director.replace(LoginScene::create());
}
