#include "src/battle/monsters/InfiniteWave.h"

#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/NormalDrop.h"
#include "tables/Tables.h"

namespace {
constexpr double SPAWN_SECONDS = 1;
constexpr double BOSS_SECONDS = 1.5; ///< before a boss
constexpr double PATH_SECONDS = 120; ///< until the next path opens, whatever slows the monsters
}

InfiniteWave::InfiniteWave(Battle& battle)
    : WaveDelegate(battle), mFirstPath(battle.map->getPathCount() + 1),
      mChance(mChances(uint64_t(battle.entry.germ), battle.entry.rand_val)) {}

int InfiniteWave::getBlockLevel() const { return 5 + growth(); }

void InfiniteWave::openPath() {
    mPath = --mFirstPath;
    Fortress& opened = *fortresses.at(size_t(mFirstPath) - 1);
    opened.wake();
    if (mFirstPath > 1) opened.node->run(sequence(delay(PATH_SECONDS), call([this] { openPath(); })));
}

int InfiniteWave::setNextWave() {
    if (mState.current == 0)
        openPath();
    else if (mSpawned < ENDLESS_WAVE)
        return 0;
    ++mState.current;
    mSpawned = mElites = 0;
    return 0;
}

void InfiniteWave::onMonsterDie(Monster& monster) {
    if (mSpawned < ENDLESS_WAVE) return;
    judgeDrop(monster.getPosition());
    setNextWave();
}

void InfiniteWave::update(double seconds) {
    if (mSpawned == ENDLESS_WAVE || mTime < (mWarned ? BOSS_SECONDS : SPAWN_SECONDS)) {
        mTime += seconds;
        return;
    }
    mTime = 0;
    const bool boss = mSpawned == 0 && mState.current % ENDLESS_BOSS_WAVES == 0;
    if (boss && !std::exchange(mWarned, true)) {
        ++mState.bossWarnings;
        return;
    }
    mWarned = false;
    spawn(boss);
}

void InfiniteWave::spawn(bool boss) {
    const int paths = mBattle.map->getPathCount();
    const int tier = int(mBattle.random.range(1, paths + 1 - mFirstPath));
    std::vector<const MonsterRow*> pool;
    if (boss) {
        pool = endlessPool(mState.current % (2 * ENDLESS_BOSS_WAVES) ? "Boss" : "Eboss", tier);
    } else {
        if (mElites < ENDLESS_ELITES) pool = endlessPool("Elite", tier);
        if (pool.empty())
            pool = endlessPool("Normal", tier);
        else
            ++mElites;
    }
    const MonsterRow& monster = *pool.at(size_t(mBattle.random.range(0, int64_t(pool.size()) - 1)));
    fortresses.at(size_t(mPath) - 1)->playSpawn();
    mBattle.monsters->spawnMonster(monster.ID, mPath, 1,
                                   {getBlockLevel(), double(2 + (boss ? 2 : 5) * growth())}, true);
    ++mSpawned;
    if (++mPath > paths) mPath = mFirstPath;
}

void InfiniteWave::judgeDrop(MapPoint place) {
    if (mChests >= mBattle.entry.cnt) return;
    const int prob = endlessPay(mState.current).Prob;
    if (prob == 0) return;
    if (mChance < prob) {
        ++mChests;
        mBattle.drops->showChest(place);
    }
    mChance = mChances(uint64_t(mBattle.entry.germ), 0);
}
