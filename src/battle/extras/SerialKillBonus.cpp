#include "src/battle/extras/SerialKillBonus.h"

#include "src/battle/GameBattleMain.h"
#include "src/battle/extras/Fever.h"
#include "src/common/CCBResource.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
int killType(AttackKind kind) {
    switch (kind) {
    case AttackKind::Basic:
    case AttackKind::Trigger: return 1;
    case AttackKind::Active: return 2;
    default: return int(kind);
    }
}
}

SerialKillBonus::SerialKillBonus(Battle& battle) : mBattle(battle) {
    reset();
    battle.every(1, [this](double) { passSecond(); });
}

void SerialKillBonus::reset() {
    mCounters.clear();
    for (const KilltypeRow& row : tables().KilltypeCsv)
        mCounters.push_back({row, 0, std::vector<int>(size_t(std::max(row.timeType, 0)))});
    mWaiting.clear();
}

void SerialKillBonus::kill(Unit unit, AttackKind kind) {
    for (Counter& counter : mCounters) {
        const KilltypeRow& row = counter.csv;
        if (!row.counts(unit, killType(kind)) || (row.timeType == 0 && !mBattle.fever->isRunning())) continue;
        ++counter.value;
        if (row.timeType > 0) ++counter.seconds[mSecond % counter.seconds.size()];
        if (row.timeType < 0 && counter.value >= row.Number) settle(counter);
    }
}

void SerialKillBonus::passSecond() {
    if (!mBattle.isPlaying()) return;
    ++mSecond;
    for (Counter& counter : mCounters) {
        if (counter.seconds.empty()) continue;
        if (counter.value >= counter.csv.Number) {
            settle(counter);
            std::ranges::fill(counter.seconds, 0);
        }
        counter.value -= std::exchange(counter.seconds[mSecond % counter.seconds.size()], 0);
    }
}

void SerialKillBonus::feverTimeEnd() {
    for (Counter& counter : mCounters)
        if (counter.csv.timeType == 0) settle(counter);
}

void SerialKillBonus::settle(Counter& counter) {
    const KilltypeRow& row = counter.csv;
    const int count = std::exchange(counter.value, 0);
    if (count < row.Number) return;
    mBattle.score += row.reward(count);
    mWaiting.push_back({&row, count, row.reward(count)});
    showNext();
}

void SerialKillBonus::showNext() {
    Node& place = mBattle.hud->display->LianSha;
    if (mWaiting.empty() || !place.children().empty()) return;
    const auto [row, count, score] = mWaiting.front();
    mWaiting.pop_front();
    const auto banner = load(CCBResource::UI::LianSha);
    const std::string words = getMessage("HintKilltype_" + row->ID);
    banner->get<Label>("Dachengmouzhongjisha")
        .setText(row->timeType > 0 ? fillText(words, row->timeType, count) : fillText(words, count));
    banner->get<Label>("FenShu").setText(text(score));
    banner->setOpacity(0);
    banner->setScale(0);
    banner->run(sequence(fadeIn(0.5), delay(2), fadeOut(0.5), call([this, shown = banner.get()] {
                             shown->remove();
                             showNext();
                         })));
    banner->run(sequence(scaleTo(0.3, 1), delay(2.4), scaleTo(0.3, 0)));
    place.add(banner);
}
