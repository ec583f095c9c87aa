#include "src/battle/monsters/FortressWave.h"

#include "src/battle/Battle.h"
#include "src/battle/Formula.h"
#include "src/battle/monsters/MonsterManager.h"
#include "tables/Tables.h"

namespace {
constexpr double WAVE_SECONDS = 5;    ///< before each wave, and before the line begins anew
constexpr double WARNING_SECONDS = 3; ///< before a boss
constexpr int CROWD = 40;             ///< at which a castle holds back
}

FortressWave::FortressWave(Battle& battle)
    : WaveDelegate(battle), mLine(waveMonsters(tables().WaveCsv.find(battle.level.ID), WAVE_SECONDS)) {}

int FortressWave::setNextWave() {
    mTime = mState.current == 0 ? mLine.front().delay : WAVE_SECONDS;
    mNext = 0;
    if (++mState.current == 1 && mBattle.isCastle()) fortresses.back()->wake();
    return 0;
}

void FortressWave::update(double seconds) {
    if (mRest > 0) {
        mRest -= seconds;
        return;
    }
    mTime -= seconds;
    if (mTime > 0 || isEnd()) return;
    for (const Ref<Fortress>& fortress : fortresses)
        if (fortress->isAwake() && !send(*fortress)) return;
}

bool FortressWave::send(Fortress& fortress) {
    MonsterManager& monsters = *mBattle.monsters;
    const bool castle = mBattle.isCastle();
    if (castle && monsters.mNormalNumber + monsters.mBossNumber >= CROWD) return false;

    const WaveMonster& next = mLine[mNext];
    const bool boss = next.monster->Type == MonsterType::Boss;
    if (boss && !std::exchange(mWarned, true)) {
        ++mState.bossWarnings;
        mTime = WARNING_SECONDS;
        return true; // the next fortress finds the warning up, and lets him out at once
    }
    mWarned = false;

    // A castle wakes from the last path on, and its bosses come from where it woke last.
    const auto awake =
        std::ranges::count_if(fortresses, [](const Ref<Fortress>& one) { return one->isAwake(); });
    Fortress& gate = castle && boss ? *fortresses[fortresses.size() - size_t(awake)] : fortress;
    gate.playSpawn();
    // Later ones are all as strong as the last.
    const WaveRow& row = mState.current == 1 ? *next.row : *mLine.back().row;
    monsters.spawnMonster(next.monster->ID, gate.path, 1, {row.Level, row.HPRate}, true);

    if (++mNext == mLine.size())
        setNextWave();
    else
        mTime = mLine[mNext].delay + (castle ? Formula::getDownMonsterTimer(int(awake)) : 0);
    if (!castle || ++mSent < Formula::CASTLE_SPAWNS) return true;
    mSent = 0;
    mRest = Formula::CASTLE_REST_SECONDS;
    return false;
}

bool FortressWave::isEnd() const { return fortresses.front()->hasFallen(); }
