#include "src/battle/GameScene.h"

#include "src/account/Account.h"
#include "src/account/DeviceSettings.h"
#include "src/battle/BackgroundLayer.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/frame/CCBResource.h"
#include "src/frame/Effects.h"
#include "src/frame/GameEvents.h"
#include "src/frame/Global.h"
#include "src/frame/LoadingScene.h"
#include "src/frame/MaskLayer.h"
#include "src/frame/MessageBox.h"
#include "src/frame/Sounds.h"
#include "src/net/Endpoints.h"

namespace {
struct PauseMenu : Layout {
    Label& TollgateName = member("TollgateName");
    Node& NormalLevel = member("NormalLevel");
    Label& Level = member("Level");
    Label& LevelNumber = member("LevelNumber");
};

/// What the server answers when a level is entered.
struct EntryReply {
    int64_t germ = field("germ");
    std::string bt = field("bt", "");
    int cnt = field("cnt", 0);
    int count = field("count", 0); ///< endless
    uint64_t rand_val = field("rand_val", 0);
};

void takeEntry(BattleEntry& entry, const Json& reply) {
    const auto given = read<EntryReply>(reply);
    entry.germ = given.germ;
    entry.cnt = std::max(0, isEndlessLevel(entry.level) ? given.count : given.cnt);
    entry.rand_val = given.rand_val;
    entry.bt = given.bt;
}

/// The comic before the first level of a world; 0 when there is none.
int comicBefore(int level) { return level == 1 ? 1 : level == 31 ? 2 : level == 61 ? 3 : 0; }
}

GameScene::Screens GameScene::screens;

// --- Ways in ---

void GameScene::normalStart() {
    const int level = account().tollgate.getCurrentID();
    server().enterTollgate(level, [level](const Reply& reply) {
        if (!reply) return showMessageConfirmWithID(reply.error);
        account().apply(reply.data);
        account().player.battlePower();
        BattleEntry entry{.level = level, .hurtFactor = account().tollgate.getHurtFactor()};
        takeEntry(entry, reply.data);
        start(entry);
    });
}

void GameScene::startInfinity() {
    server().startEndless([](const Reply& reply) {
        if (!reply) return showMessageConfirmWithID(reply.error);
        account().apply(reply.data);
        account().tollgate.setTollgate(ENDLESS_LEVEL);
        BattleEntry entry{.level = ENDLESS_LEVEL, .hpLevel = BlockMng::getEquipLevel()};
        takeEntry(entry, reply.data);
        start(entry);
    });
}

void GameScene::start(const BattleEntry& entry) {
    engine().device.AnalysisStartLevel(entry.level);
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

GameScene::GameScene(const BattleEntry& entry) : mEntry(entry) {
    setSize(engine().window());
    UIRegisterListener(*this, {{MSG_BACKGROUND, [this] { openMenu(); }}});
    // Something else may replace the scene while its menu holds the game.
    onExit([this] {
        if (mBattle && mMenu->visible()) closeMenu();
    });
}

Ref<Armature> GameScene::loadComic(int world) {
    const std::string name = text("Level", world, "_Comic");
    const auto pages = loadArmature(text("Wujian/", name, "/", name, "_Act.ExportJson"));
    pages->setPosition(Global::centerPoint());
    pages->setScale(world == 3 ? 1 : 2);
    return pages;
}

void GameScene::show() {
    const int comic = comicBefore(mEntry.level);
    if (!comic || isComicPlayed(comic)) return begin();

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
    account().game.init(mEntry.level, mEntry.germ);
    mBattle = make<Battle>(mEntry);
    mBattle->scene = this;
    add(mBattle->root);
    makeMenu();
    playMusic(text("music/", mBattle->level.MusicID, ".mp3"));
    mBattle->map->showArrow();
    std::map<int, Point> free;
    for (const Grid& grid : mBattle->map->grids())
        if (grid.type == GridType::Build) free[grid.getID()] = grid.getPosition().inWindow();
    showCanSelectGrid(*mBattle->top, free);
    mBattle->countDown();
}

// --- Menu ---

void GameScene::makeMenu() {
    const auto button = [](auto function) {
        return [=] {
            playButtonSound();
            function();
        };
    };
    const auto menu =
        load<PauseMenu>(CCBResource::UI::BATTLEMENU, {{"onClickContinue", button([this] {
                                                           if (mBattle->gameResume()) closeMenu();
                                                       })},
                                                      {"onClickReStart", button([this] { restart(); })},
                                                      {"onClickExit", button([this] { quit(); })}});
    const bool named = mBattle->IsSpecial() || mBattle->IsInfinite();
    menu->TollgateName.setVisible(named);
    menu->NormalLevel.setVisible(!named);
    menu->TollgateName.setText(mBattle->IsSpecial() ? mBattle->level.Information
                                                    : getMessage("HintInfinity"));
    menu->Level.setText(getMessage("HintLevel"));
    menu->LevelNumber.setText(text(getTollgateIndex(mBattle->level.ID)));
    menu->setPosition(Global::centerPoint());
    menu->setVisible(false);
    mBattle->ui->add(menu, 10);
    mMenu = menu;
}

void GameScene::openMenu() {
    if (!mBattle || !mBattle->gamePause()) return;
    mMenu->setVisible(true);
    engine().director.pause();
    engine().audio.pauseEffects();
}

void GameScene::closeMenu() {
    mMenu->setVisible(false);
    engine().director.resume();
    engine().audio.resumeEffects();
}

void GameScene::restart() {
    closeMenu();
    mBattle->changeStatus(BattleStatus::Over); // it may be over already
    report(BattleEnd::Restarted,
           [this](const Json&) { enter(mBattle->IsSpecial() || mBattle->IsInfinite()); });
}

void GameScene::quit() {
    closeMenu();
    mBattle->changeStatus(BattleStatus::Over); // whatever still flies decides nothing any more
    report(BattleEnd::Quit, [this](const Json&) { quitGame(); });
}

// --- After the fight ---

void GameScene::gameover(bool win, std::optional<MapPoint> place) {
    stopMusic();
    const TollgateRow& level = mBattle->level;
    GameData& record = account().game;
    record.gain_score = mBattle->score;
    record.remain_hp = std::max(0, mBattle->terminal->HP);
    record.remain_ts = mBattle->clock->count;
    record.jelly_remain = mBattle->gold;
    record.obstacle_clear = mBattle->blocks->clearBlockPercent();
    if (win) {
        record.gain_gold = level.Money;
        engine().device.AnalysisLogFinishLevel(level.ID);
    } else {
        engine().device.AnalysisLogFailLevel(level.ID);
    }
    win ? mBattle->mission->judgeTollgateComplete() : mBattle->mission->failClear();
    record.gain_star = mBattle->hasStars() ? mBattle->mission->judgeMissionStar() : std::vector{0, 0, 0};
    if (win && mBattle->hasStars()) record.addition = mBattle->mission->judgeBonusStar();
    // An endless run ends in no other way than by a defeat, and is worth as much as its waves.
    const BattleEnd end = win || mBattle->IsInfinite() ? BattleEnd::Finished : BattleEnd::Lost;
    const auto send = [=, this, best = account().tollgate.getScore(level.ID),
                       bonuses = account().tollgate.getBonus()] {
        report(end, [=, this](const Json& reply) {
            engine().audio.pauseEffects();
            const Outcome outcome{win, best, bonuses, reply.value("drop_list", Json::array())};
            mBattle->ui->run(sequence(delay(1), call([=, this] { showResult(outcome); })));
        });
    };
    if (win && place)
        mBattle->drops->dropBox(*place, send);
    else
        send();
}

void GameScene::report(BattleEnd end, std::function<void(const Json&)> done) {
    GameData& record = account().game;
    record.success = end;
    for (TowerStatistics& towers : record.data_statistics) towers.levels = {};
    for (const Ref<Tower>& tower : mBattle->towers->towers)
        ++record.tower(tower->csv().ID).levels.at(size_t(tower->getLevel()) - 1);
    if (end == BattleEnd::Quit || end == BattleEnd::Restarted) {
        record.gain_star = {1, 1, 1};
        record.gain_score = 0;
    }
    const char* endpoint = mBattle->IsInfinite()  ? "endless_game_end"
                           : mBattle->IsSpecial() ? "activity_game_end"
                                                  : "game_end";
    ask([=](const OnReply& onReply) { server().GameEnd(endpoint, account().game.report(), onReply); },
        std::move(done));
}

void GameScene::playAgain() {
    // The endless level tells the server once more that its run is over.
    mBattle->IsInfinite() ? restart() : enter(false);
}

void GameScene::enter(bool sameThief) {
    const auto request = [this](const OnReply& onReply) {
        mBattle->IsInfinite() ? server().startEndless(onReply)
                              : server().enterTollgate(mEntry.level, onReply);
    };
    ask(request, [=, this](const Json& reply) {
        const std::string thief = mEntry.bt;
        takeEntry(mEntry, reply);
        if (sameThief) mEntry.bt = thief;
        begin();
    });
}

void GameScene::ask(std::function<void(const OnReply&)> request, std::function<void(const Json&)> done) {
    request([=, scene = Weak<GameScene>(this)](const Reply& reply) {
        if (reply) account().apply(reply.data);
        if (!scene) return;
        if (reply) return done(reply.data);
        scene->offer(getMessage(reply.error), [=] { scene->ask(request, done); });
    });
}

GameScene::AgainBox& GameScene::offer(const std::string& message, std::function<void()> again) {
    const auto answer = [](auto function) {
        return [=](Layout& box) {
            playButtonSound();
            box.parent()->remove();
            function();
        };
    };
    const auto box =
        load<AgainBox>("ccbUI/gamebattle_again", {{"onClickAgain", answer(std::move(again))},
                                                  {"onClickLeave", answer([this] { quitGame(); })}});
    box->Message.setText(message);
    showOnMask(box, this);
    return *box;
}

void GameScene::showResult(const Outcome& outcome) {
    if (mBattle->hasStars() && screens.showResult) return screens.showResult(*this, outcome);
    AgainBox& box =
        offer(text(getMessage("HintUiSettlement_1"), "  ", mBattle->score), [this] { playAgain(); });
    box.Notice.setVisible(false);
    (outcome.win ? box.Won : box.Lost).setVisible(true);
}

void GameScene::quitGame(const std::string& screen) {
    engine().audio.stopEffects();
    screens.leaveBattle(screen);
}

// --- Preview ---

Ref<Node> GameScene::getSceneCapture(int level) {
    struct Preview : Node {
        Ref<Battle> battle;
    };
    const auto preview = make<Preview>();
    preview->setSize(engine().window());
    preview->battle = make<Battle>(BattleEntry{.level = level}, true);
    preview->add(preview->battle->root);
    preview->battle->map->showArrow();
    const auto cover = make<Node>();
    cover->setTouch({.began = [](const Touch&) { return Claim::Take; }});
    preview->add(cover, 1);
    return preview;
}
