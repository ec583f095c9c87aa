#include "src/battle/BattleFlow.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/AgainBox.h"
#include "src/battle/GameScene.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"

namespace {
/// What the server answers when a level is entered.
struct EntryReply {
    int64_t germ = field("germ");
    std::string bt = field("bt", "");
    int cnt = field("cnt", 0);
    int count = field("count", 0); ///< endless
    uint64_t rand_val = field("rand_val", 0);
};

constexpr int MOST_BOXES = 100; ///< that fall at once, whatever a server says

void takeEntry(BattleEntry& entry, const Json& reply) {
    const auto given = read<EntryReply>(reply);
    entry.germ = given.germ;
    entry.cnt = std::max(0, isEndlessLevel(entry.level) ? given.count : std::min(given.cnt, MOST_BOXES));
    entry.rand_val = given.rand_val;
    entry.bt = given.bt;
}
}

// --- Ways in ---

void BattleFlow::normalStart() {
    const int level = account().tollgate.getCurrentID();
    const auto enter = [level](const Reply& reply) {
        if (!reply) return showMessageConfirm(reply.error);
        const double might = account().player.battlePower();
        BattleEntry entry{.level = level, .hurtFactor = account().tollgate.getHurtFactor(might)};
        takeEntry(entry, reply.data);
        GameScene::start(entry);
    };
    server().enterTollgate(level, applied({nobody, enter}));
}

void BattleFlow::startInfinity() {
    server().startEndless(applied([](const Reply& reply) {
        if (!reply) return showMessageConfirm(reply.error);
        account().tollgate.setTollgate(ENDLESS_LEVEL);
        BattleEntry entry{.level = ENDLESS_LEVEL, .hpLevel = BlockMng::getEquipLevel()};
        takeEntry(entry, reply.data);
        GameScene::start(entry);
    }));
}

void BattleFlow::enter() {
    const auto request = [this](const OnReply& onReply) {
        isEndlessLevel(mEntry.level) ? server().startEndless(onReply)
                                     : server().enterTollgate(mEntry.level, onReply);
    };
    ask(request, [=, this](const Json& reply) {
        takeEntry(mEntry, reply);
        mScene.begin();
    });
}

void BattleFlow::ask(std::function<void(const OnReply&)> request, std::function<void(const Json&)> done) {
    askAgain(mScene, std::move(request), std::move(done), [this] { quitGame(); });
}

// --- Ways out ---

void BattleFlow::restart() {
    mScene.battle()->changeStatus(BattleStatus::Over); // it may be over already
    report(BattleEnd::Restarted, [this](const Json&) { enter(); });
}

void BattleFlow::quit() {
    mScene.battle()->changeStatus(BattleStatus::Over); // whatever still flies decides nothing any more
    report(BattleEnd::Quit, [this](const Json&) { quitGame(); });
}

std::optional<int> BattleFlow::priceOfTry() const {
    const int level = mEntry.level;
    const TollgateData& levels = account().tollgate;
    if (isEndlessLevel(level) || (level == 1 && !levels.getStar(level))) return 0;
    const TollgateRow& row = tables().TollgateScv.at(level);
    const auto [left, extra] = levels.getRemainTimes(level);
    if (left > 0) return getCost(row, left);
    return extra > 0 ? std::optional(getExtraCost(row, extra)) : std::nullopt;
}

void BattleFlow::offerTry(Late<> again, Late<> otherwise) const {
    const std::optional<int> price = priceOfTry();
    if (!price) return showMessageConfirm("HintTollgateRestriction", std::move(otherwise));
    if (*price > account().player.mStrength)
        return showMessageConfirm("HintNotEnoughStamina2", std::move(otherwise));
    if (isEndlessLevel(mEntry.level) || account().tollgate.getRemainTimes(mEntry.level).left > 0)
        return again();
    showMessageConfirmCancel(fillText(getMessage("ChallengeChance_2"), *price), std::move(again),
                             std::move(otherwise));
}

void BattleFlow::playAgain() {
    // The endless level tells the server once more that its run is over.
    isEndlessLevel(mEntry.level) ? restart() : enter();
}

void BattleFlow::quitGame(const std::string& screen) {
    engine().audio.stopEffects();
    GameScene::screens.leaveBattle(screen);
}

// --- Report ---

void BattleFlow::gameOver(bool win, std::optional<MapPoint> place) {
    stopMusic();
    Battle& battle = *mScene.battle();
    const TollgateRow& level = battle.level;
    GameData& record = account().game;
    record.gain_score = battle.score;
    record.remain_hp = std::max(0, battle.terminal->HP);
    record.remain_ts = battle.clock->count;
    record.jelly_remain = battle.gold;
    record.obstacle_clear = battle.blocks->clearBlockPercent();
    if (battle.isInfinite()) record.enddless_tollgate_count = battle.waves->state().current;
    if (win) {
        record.gain_gold = level.Money;
        engine().device.analysisLogFinishLevel(level.ID);
    } else {
        engine().device.analysisLogFailLevel(level.ID);
    }
    win ? battle.mission->judgeTollgateComplete() : battle.mission->failClear();
    record.gain_star = battle.hasStars() ? battle.mission->judgeMissionStar() : std::vector{0, 0, 0};
    if (win && battle.hasStars()) record.addition = battle.mission->judgeBonusStar();
    // An endless run ends in no other way than by a defeat, and is worth as much as its waves.
    const BattleEnd end = win || battle.isInfinite() ? BattleEnd::Finished : BattleEnd::Lost;
    // Reported before the last boxes fall, so that who leaves meanwhile keeps the victory.
    report(end, [=, this,
                 best = battle.isInfinite() ? account().tollgate.getInfinityManScore()
                                            : account().tollgate.getScore(level.ID),
                 bonuses = account().tollgate.getBonus()](const Json& reply) {
        const GameScene::Outcome outcome{win, best, bonuses, reply.value("drop_list", Json::array())};
        const auto show = [=, this] {
            engine().audio.pauseEffects();
            mScene.battle()->ui->run(sequence(delay(1), call([=, this] { mScene.showResult(outcome); })));
        };
        if (win && place) return mScene.battle()->drops->dropBox(*place, show);
        show();
    });
}

void BattleFlow::report(BattleEnd end, std::function<void(const Json&)> done) {
    const Battle& battle = *mScene.battle();
    GameData& record = account().game;
    record.success = end;
    for (TowerStatistics& towers : record.data_statistics) towers.levels = {};
    for (const Ref<Tower>& tower : battle.towers->towers)
        ++record.tower(tower->csv().ID).levels.at(size_t(tower->getLevel()) - 1);
    if (end == BattleEnd::Quit || end == BattleEnd::Restarted) {
        record.gain_star = {1, 1, 1};
        record.gain_score = 0;
    }
    const char* endpoint = battle.isInfinite()  ? "endless_game_end"
                           : battle.isSpecial() ? "activity_game_end"
                                                : "game_end";
    ask([=](const OnReply& onReply) { server().gameEnd(endpoint, account().game.report(), onReply); },
        [done = std::move(done)](const Json& reply) {
            account().game.use_props.clear(); // they are no longer in the bag either
            done(reply);
        });
}
