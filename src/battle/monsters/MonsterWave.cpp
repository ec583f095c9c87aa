#include "src/battle/monsters/MonsterWave.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/towers/TowerSelect.h"
#include "tables/Tables.h"

namespace {
constexpr double EMPTY_SECONDS = 3;   ///< without a monster, until the next wave comes by itself
constexpr double WARNING_SECONDS = 3; ///< before a boss
}

MonsterWave::MonsterWave(Battle& battle) : WaveDelegate(battle) {
    std::set<int> paths;
    for (const auto& [monster, row, delay] : waveMonsters(tables().WaveCsv.find(battle.level.ID), 0)) {
        if (size_t(row->Wave) > mWaves.size()) mWaves.emplace_back();
        Wave& wave = mWaves.back();
        const double time = wave.entries.empty() ? 0 : wave.entries.back().time + delay;
        wave.entries.push_back({row, time});
        wave.monsters.push_back(monster);
        wave.mHasBoss |= monster->Type == MonsterType::Boss;
        if (paths.insert(row->Path).second) mSigns.playStartAnim(row->Path, *monster);
    }
    mState.count = int(mWaves.size());
    mState.next = &mWaves.front();
    for (Wave& wave : std::span(mWaves).first(mWaves.size() - 1)) {
        wave.callTime = wave.entries[wave.middle()].time;
        wave.endTime = wave.entries.back().time;
    }
}

double MonsterWave::earlyShare() const {
    if (mState.current == 0) return 0;
    const Wave& wave = mWaves[size_t(mState.current) - 1];
    if (wave.time <= wave.callTime || wave.endTime <= wave.callTime) return 0;
    return std::max(0.0, (wave.endTime - wave.time) / (wave.endTime - wave.callTime));
}

int MonsterWave::setNextWave() {
    const double share = mState.share = earlyShare();
    const int gold = mState.callGold();
    if (share > 0) {
        ++account().game.next_wave;
        mBattle.gold += gold;
        mBattle.towerSelect->clickNextWave(share * 100);
        mBattle.fever->increaseByNextWave(share * 100);
    }
    if (mState.current < mState.count) ++mState.current;
    mState.next = mState.current < mState.count ? &mWaves[size_t(mState.current)] : nullptr;
    mState.canCall = false;
    mState.share = 0;
    mBattle.map->hideArrow();
    return gold;
}

void MonsterWave::update(double seconds) {
    mEmptyTime = mBattle.monsters->hasNoMonsters() ? mEmptyTime + seconds : 0;
    mWarningTime = mWarned ? mWarningTime + seconds : 0;
    skipDone();
    const bool idle = mOldest == mState.current;
    for (int i = mOldest; i < mState.current; ++i) {
        Wave& wave = mWaves[size_t(i)];
        if (!wave.done() && isDue(wave, seconds)) spawn(wave);
    }
    mState.share = earlyShare();
    if (idle && mEmptyTime > EMPTY_SECONDS) setNextWave();
    skipDone();
}

void MonsterWave::skipDone() {
    while (mOldest < mState.current && mWaves[size_t(mOldest)].done()) ++mOldest;
}

bool MonsterWave::isDue(Wave& wave, double seconds) {
    if (wave.mHasBoss && wave.next == 0) {
        // Its clock starts when the warning has been seen.
        if (!std::exchange(mWarned, true)) {
            ++mState.bossWarnings;
            mWarningTime = 0;
        }
        if (mWarningTime <= WARNING_SECONDS) return false;
        mWarned = false;
        wave.time += seconds;
        return true;
    }
    wave.time += seconds;
    return wave.time > wave.entries[wave.next].time;
}

void MonsterWave::spawn(Wave& wave) {
    const size_t number = wave.next++;
    const WaveRow& row = *wave.entries[number].row;
    mBattle.monsters->spawnMonster(wave.monsters[number]->ID, row.Path, 1, {row.Level, row.HPRate}, true);
    if (!mState.next || number != wave.middle()) return;

    mState.canCall = true;
    const Wave& next = mWaves[size_t(mState.current)];
    const int path = next.entries.front().row->Path;
    mSigns.playStartAnim(path, *next.monsters.front());
    mBattle.map->showPathArrow(path);
}

WaveDelegate::NewMonsters MonsterWave::getMonsterWavesInfo() const {
    if (mBattle.level.Classification != TollgateType::Normal) return {};
    std::set<const MonsterRow*> known;
    for (int level = 1; level < account().tollgate.getLastUnlock(); ++level)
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
