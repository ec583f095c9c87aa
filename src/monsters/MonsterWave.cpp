#include "src/monsters/MonsterWave.h"

#include "src/account/Account.h"
#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/monsters/MonsterManager.h"
#include "src/monsters/TerminalMng.h"
#include "src/tables/Tables.h"

namespace {
constexpr double EMPTY_SECONDS = 3;   ///< without a monster, until the next wave comes by itself
constexpr double WARNING_SECONDS = 3; ///< before a boss
constexpr double CALL_GOLD = 200;
}

std::shared_ptr<WaveDelegate> WaveDelegate::create(Battle& battle) {
    return std::make_shared<MonsterWave>(battle);
}

MonsterWave::MonsterWave(Battle& battle) : mBattle(battle) {
    const std::span<const WaveRow> rows = tables().WaveCsv.find(battle.level.ID);
    if (rows.empty()) throw std::runtime_error(text("level ", battle.level.ID, " has no waves"));
    std::set<int> paths;
    for (const auto& [monster, row, delay] : waveMonsters(rows, 0)) {
        if (size_t(row->Wave) > mWaves.size()) mWaves.emplace_back();
        Wave& wave = mWaves.back();
        const double time = wave.entries.empty() ? 0 : wave.entries.back().time + delay;
        wave.entries.push_back({row, time});
        wave.monsters.push_back(monster);
        wave.mHasBoss |= monster->Type == MonsterType::Boss;
        if (paths.insert(row->Path).second) battle.terminal->playStartAnim(row->Path, *monster);
    }
    for (Wave& wave : std::span(mWaves).first(mWaves.size() - 1)) {
        wave.callTime = wave.entries[wave.middle()].time;
        wave.endTime = wave.entries.back().time;
    }
}

double MonsterWave::earlyShare() const {
    if (mCurrent == 0) return 0;
    const Wave& wave = mWaves[mCurrent - 1];
    if (wave.time <= wave.callTime || wave.endTime <= wave.callTime) return 0;
    return (wave.endTime - wave.time) / (wave.endTime - wave.callTime);
}

void MonsterWave::setNextWave() {
    if (const double share = earlyShare(); share > 0) {
        mBattle.gold += int(std::floor(CALL_GOLD * share));
        ++account().game.next_wave;
    }
    if (mCurrent < mWaves.size()) ++mCurrent;
    mBattle.map->hideArrow();
}

void MonsterWave::update(double seconds) {
    mEmptyTime = mBattle.monsters->hasNoMonsters() ? mEmptyTime + seconds : 0;
    mWarningTime = mBossWarning ? mWarningTime + seconds : 0;
    skipDone();
    const bool idle = mOldest >= mCurrent;
    for (size_t i = mOldest; i < mCurrent; ++i)
        if (!mWaves[i].done() && isDue(mWaves[i], seconds)) spawn(mWaves[i]);
    if (idle && mEmptyTime > EMPTY_SECONDS) setNextWave();
    skipDone();
}

void MonsterWave::skipDone() {
    while (mOldest < mCurrent && mWaves[mOldest].done()) ++mOldest;
}

bool MonsterWave::isDue(Wave& wave, double seconds) {
    if (wave.mHasBoss && wave.next == 0) {
        // Its clock starts when the warning has been seen.
        if (!mBossWarning) {
            mBossWarning = true;
            mWarningTime = 0;
        }
        if (mWarningTime <= WARNING_SECONDS) return false;
        mBossWarning = false;
        wave.time += seconds;
        return true;
    }
    wave.time += seconds;
    return wave.time > wave.entries[wave.next].time;
}

void MonsterWave::spawn(Wave& wave) {
    const size_t number = wave.next++;
    const WaveRow& row = *wave.entries[number].row;
    mBattle.monsters->spawnMonster(wave.monsters[number]->ID, row.Path, 1, row.Level, row.HPRate, true);
    if (&wave == &mWaves.back() || number != wave.middle()) return;

    const Wave& next = following();
    const int path = next.entries.front().row->Path;
    mBattle.terminal->playStartAnim(path, *next.monsters.front());
    mBattle.map->showPathArrow(path);
}

int MonsterWave::getBlockLevel() const {
    const TollgateRow& level = mBattle.level;
    if (isNormalLevel(level.ID) || isHardLevel(level.ID)) return getTollgateIndex(level.ID);
    return int(toNumber(level.Unlock).value_or(0));
}

WaveDelegate::NewMonsters MonsterWave::getMonsterWavesInfo() const {
    if (mBattle.level.Classification != TollgateType::Normal) return {};
    std::set<const MonsterRow*> known;
    for (int level = 1; level < std::min(account().tollgate.getLastUnlock(), 271); ++level)
        for (const WaveMonster& each : waveMonsters(tables().WaveCsv.find(level), 0))
            known.insert(each.monster);

    NewMonsters found;
    const WaveRow* first = mWaves.front().entries.front().row;
    for (const Wave& wave : mWaves)
        for (size_t i = 0; i < wave.monsters.size(); ++i) {
            const MonsterRow* monster = wave.monsters[i];
            if (!known.insert(monster).second) continue;
            found.all.push_back(monster);
            if (monster->Type == MonsterType::Boss)
                found.bosses.push_back(monster);
            else if (wave.entries[i].row == first)
                found.first.push_back(monster);
        }
    return found;
}
