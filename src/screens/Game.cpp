#include "src/screens/Game.h"

#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/pvp/PVPScene.h"
#include "src/common/BackToLogin.h"
#include "src/common/DiskTrouble.h"
#include "src/common/LoadingScene.h"
#include "src/common/MessageBox.h"
#include "src/common/Module.h"
#include "src/common/WoodenFrame.h"
#include "src/screens/AllScreens.h"
#include "src/screens/HomeUI.h"
#include "src/screens/LoginScene.h"
#include "src/screens/MainUI.h"
#include "src/screens/Settlement.h"
#include "src/screens/WorldMap.h"

namespace {
/// The way back leads to the map, or to the menu if a lesson waits there.
void leaveBattle(const std::string& screen) {
    if (!screen.empty()) {
        if (findScreen(screen)) MainUI::show(screen);
        return;
    }
    const int level = account().tollgate.getCurrentID();
    if (isEndlessLevel(level)) return MainUI::show("InfinityRank");
    if (isEventLevel(level)) return MainUI::show("ActivityStageUI");
    HomeUI::hasLesson() ? MainUI::show() : WorldMap::show();
}
}

Game::Game(const std::filesystem::path& root, Connection::Transport transport)
    : mServers(std::move(transport)) {
    engine().director.setSurround(drawWoodenFrame);
    Module::start(root);
    createLoginScene = LoginScene::create;
    screens() = {{"HomeUI", makeHomeUI()},
                 {"CharacterMainUI", makeCharacterMainUI()},
                 {"ItemView", makeItemView()},
                 {"HandbookUI", makeHandbookUI()},
                 {"WorldRandReward", makeWorldRandReward()},
                 {"MailUI", makeMailUI()},
                 {"ShopUI", makeShopUI()},
                 {"ShopTimerUI", makeShopTimerUI()},
                 {"NovicePacksUI", makeNovicePacksUI()},
                 {"TreasureUI", makeTreasureUI()},
                 {"RewardUI", makeRewardUI()},
                 {"OptionUI", makeOptionUI()},
                 {"InfinityRank", makeInfinityRankUI()},
                 {"ActivityStageUI", makeActivityStageUI()},
                 {"ChangeCharacterUI", makeChangeCharacterUI()},
                 {"EquipmentUI", makeEquipmentUI()},
                 {"EquipCombineUI", makeEquipCombineUI()},
                 {"DepotBagUI", makeDepotBagUI()},
                 {"PvpMainUI", makePvpMainUI()},
                 {"PvpLegionManagerUI", makePvpLegionManagerUI()},
                 {"PvpLegionUI", makePvpLegionUI()},
                 {"PvpRewardListUI", makePvpRewardListUI()},
                 {"PvpShopUI", makePvpShopUI()}};
    GameScene::screens = {showPanelResult, leaveBattle, openScreen};
    PVPScene::leaveBattle = [] { MainUI::show("PvpMainUI"); };
    LoadingScene::loadShared();
    LoadingScene::teamAtlases = [] {
        std::set<std::string> atlases;
        for (const TowerRecord* tower : account().player.getMainTowerTeam())
            atlases.insert(tower->getWeaponFile());
        return atlases;
    };
    const Ref<LoginScene> login = LoginScene::create();
    engine().director.replace(login);
    if (engine().store.isLost())
        showMessageConfirm(inWords("The settings of the game were damaged and begin anew.",
                                   "游戏设置损坏了，已恢复为初始设置。"),
                           {}, login.get());
    engine().onError([this](const std::string&, const std::string&) {
        mServers.logEvent(Behavior::OtherEventExit, {}, true);
    });
}

Game::~Game() {
    Module::leave();
    engine().onError({});
    newAccount(); // what still stands on stage has nothing to send any more
}
