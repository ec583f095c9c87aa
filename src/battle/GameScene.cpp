#include "src/battle/GameScene.h"

#include "engine/Shapes.h"
#include "src/account/DeviceSettings.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/AgainBox.h"
#include "src/battle/BackgroundLayer.h"
#include "src/battle/GameMap.h"
#include "src/battle/lessons/Lesson.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/BackKey.h"
#include "src/common/GameEvents.h"
#include "src/common/Global.h"
#include "src/common/LoadingScene.h"
#include "src/common/Sounds.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

GameScene::Screens GameScene::screens;

void GameScene::start(const BattleEntry& entry) {
    engine().device.analysisStartLevel(entry.level);
    const std::string& world = tables().TollgateScv.at(entry.level).MapID;
    engine().frames.find(BackgroundLayer::picture(world)); // begins to read it
    for (const std::string& art :
         {text("level", world, "/road.plist"), text("level", world, "/obstacle.plist"),
          text("ui/GameBattle.plist"), text("ui/Ntowerbuild.plist"), text("ui/CastSkill.plist")})
        LoadingScene::loadPlist(art);
    TowerMng::load(LoadingScene::loadCCS, LoadingScene::loadPlist);
    const Ref<GameScene> scene = new GameScene(entry);
    LoadingScene::start(
        scene, [scene] { scene->show(); }, LoadingScene::Target::Battle);
}

GameScene::GameScene(const BattleEntry& entry) : flow(*this, entry) {
    setSize(engine().window());
    uiRegisterListener(*this, {{MSG_BACKGROUND, [this] {
                                    if (mMenu) mMenu->open();
                                }}});
    onKey([this](int code) {
        const bool fights = mBattle && mBattle->isPlaying();
        (fights && code == BACK_KEY) ? mMenu->open() : goBackByKey(code);
    });
    // Something else may replace the scene while its menu holds the game.
    onExit([this] {
        if (mMenu && mMenu->isOpened()) mMenu->close();
        engine().director.setTimeScale(1); // the console may have changed it
    });
}

namespace {
/// The story before a world, in the middle of the window. It plays at play(0).
Ref<Armature> loadComic(int world) {
    const std::string name = text("Level", world, "_Comic");
    const auto pages = loadArmature(text("Wujian/", name, "/", name, "_Act.ExportJson"));
    pages->setPosition(Global::centerPoint());
    pages->setScale(world == 3 ? 1 : 2);
    return pages;
}
}

void GameScene::showComic(int world) {
    const auto ground = make<ColorLayer>(BLACK);
    ground->setTouch({.ended = [ground = ground.get()](const Touch&) { ground->remove(); }, .covers = true});
    const auto pages = loadComic(world);
    pages->onMovement([ground = ground.get()](Armature&, Movement movement, const std::string&) {
        if (movement != Movement::Start) ground->remove();
    });
    ground->add(pages);
    engine().director.scene().add(ground, 2000);
    pages->play(0);
}

void GameScene::show() {
    const int level = flow.entry().level, comic = worldOf(level);
    if (!beginsWorld(level) || isComicPlayed(comic)) return begin();

    setComicPlay(comic);
    const auto pages = loadComic(comic);
    if (pages->animations().empty()) return begin();
    pages->onMovement([this](Armature& played, Movement movement, const std::string&) {
        if (movement == Movement::Start) return;
        played.remove();
        begin();
    });
    add(pages);
    pages->play(0);
}

void GameScene::begin() {
    if (mBattle) mBattle->root->remove();
    engine().audio.stopEffects();
    account().game.init(flow.entry().level, flow.entry().germ);
    mBattle = make<Battle>(flow.entry());
    mBattle->scene = this;
    add(mBattle->root);
    mMenu = std::make_unique<PauseMenu>(*this);
    playMusic(text("music/", mBattle->level.MusicID, ".mp3"));
    mBattle->map->showArrow();
    Lesson::begin(*mBattle);
    if (mBattle->isShowMonster) mBattle->countDown();
}

void GameScene::showResult(const Outcome& outcome) {
    if (screens.showResult) return screens.showResult(*this, outcome);
    AgainBox& box = offerAgain(*this, text(getMessage("HintUiSettlement_1"), "  ", mBattle->score),
                               {*this, [this] { flow.playAgain(); }}, {*this, [this] { flow.quitGame(); }});
    box.Notice.setVisible(false);
    (outcome.win ? box.Won : box.Lost).setVisible(true);
}
