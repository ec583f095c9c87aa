/*
 * Takes a battle from the server's reply to the result panel. start prepares the data, queues the
 * art and the building steps with the loading scene, and lets countDown run once loading is done.
 * The countdown starts the battle, whose onEnd leads to report; that sends the outcome to the
 * server and shows the panel with the answer.
 */
#include "src/battle/pvp/PVPScene.h"

#include "base/Json.h"
#include "engine/Sprite.h"
#include "src/account/GuildHelper.h"
#include "src/battle/AgainBox.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/pvp/PVPResult.h"
#include "src/common/BackKey.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/LoadingScene.h"
#include "src/common/Sounds.h"
#include "src/net/Endpoints.h"

void PVPScene::start(const Json& reply) {
    PVPData data(reply);
    // Set before the scene is made, for the units take their stats from this data as they are
    // built.
    data.first = GuildHelper::needGuildPvpBattle();
    data.seed = engine().looks.bits();
    for (const PvpBattleSide* side : {&data.self, &data.enemy})
        for (const PvpFormationEntry& army : side->formation)
            for (const TowerRecord& who : {army.lord(), army.soldier()})
                TowerHost::loadArt(who, LoadingScene::loadCCS, LoadingScene::loadPlist);
    const auto scene = make<PVPScene>(data);
    // Each step holds the scene, which keeps it alive while loading goes on.
    for (const auto& step : scene->steps()) LoadingScene::addFunc([scene, step] { step(); });
    LoadingScene::start(scene, [scene] { scene->countDown(); });
}

PVPScene::PVPScene(const PVPData& data) : battle(make<PVPControl>(data)) {
    setSize(engine().window());
    onKey(goBackByKey);
    const auto ground = make<Sprite>("bg/pvpBG1.png");
    ground->setPosition(Global::centerPoint());
    add(ground, -1);
    const auto crowd = loadArmature("Eff/All/eff_arena_crowd/eff_arena_crowd.ExportJson");
    crowd->setPosition(Global::centerPoint());
    crowd->play(0);
    add(crowd, -1);
    add(battle->field);
    battle->onEnd = [this](bool win) { report(win); };
    // The time scale belongs to the director, so it would outlast this scene if not put back.
    onExit([] { engine().director.setTimeScale(1); });
}

std::vector<std::function<void()>> PVPScene::steps() {
    // The screen must come first, because the later steps ask it where each army stands.
    std::vector<std::function<void()>> steps{[this] { add(ui.emplace(*battle).layer, 100); }};
    for (PVPPlayerMng* side : {&battle->player, &battle->enemy})
        for (int army = 1; army <= 5; ++army)
            steps.emplace_back([=, this] { side->createPlayer(army, ui->place(side->side, army)); });
    return steps;
}

void PVPScene::countDown() {
    playMusic("music/BattleBGM.mp3");
    showCountdown(*this, [this] { battle->start(); });
}

void PVPScene::report(bool win) {
    const int lesson = GuildHelper::needGuildPvpBattle();
    askAgain(
        *this, [=](const OnReply& onReply) { server().pvpResult(lesson, win, onReply); },
        [=, this](const Json& reply) { showPVPResult(*this, battle->data, win, reply, leaveBattle); },
        leaveBattle);
}
