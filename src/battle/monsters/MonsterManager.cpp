#include "src/battle/monsters/MonsterManager.h"

#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/common/Global.h"
#include "tables/Tables.h"

namespace {
/// Of the flash and the portal.
float flashScale(MonsterType type) {
    return type == MonsterType::Boss ? 2 : type == MonsterType::Elite ? 1.3f : 1;
}

/// Percent, one too many.
int thiefChance(int streak) {
    static const std::map<int, int> chances = {{30, 5},  {40, 6},  {50, 8}, {60, 9},
                                               {70, 10}, {80, 11}, {90, 12}};
    const auto found = chances.find(streak);
    return found != chances.end() ? found->second : streak < 150 ? 15 : streak < 200 ? 20 : 25;
}
}

MonsterManager::MonsterManager(Battle& battle) : layers(*battle.under), mBattle(battle) {
    battle.under->add(mLayer, Global::UNDER_ZORDER_MONSTER);
    if (tables().MonsterCsv.find(battle.entry.bt)) mRandomBoss = battle.entry.bt;
}

void MonsterManager::start() {
    mLayer->onUpdate([this](double seconds) { update(seconds); });
    mBattle.waves->setNextWave();
    mBattle.map->hideArrow();
}

void MonsterManager::update(double seconds) {
    std::erase(mAllMonsters, nullptr);
    if (mPaused || !mBattle.isShowMonster) return;
    TerminalMng& goal = *mBattle.terminal;
    EscortWalk* const escort = goal.escort.get();
    if (escort && escort->monsterLimit()) return escort->moveAct(seconds);

    if (mSlowTool) seconds *= -mSlowTool->value;
    mBattle.waves->update(seconds);
    if (escort) escort->moveAct(seconds);
    DropBlockMng& traps = mBattle.blocks->traps;
    traps.beginStep();
    for (Monster& monster : *this) {
        traps.stopMonster(monster, seconds);
        monster.update(seconds);
        if (monster.alive() && monster.mBoss) monster.mBoss->scheduleUpdate(seconds);
    }
    watchThief();

    if (goal.HP <= 0)
        mBattle.gameOver(false);
    else if (allDead())
        mBattle.gameOver(true, mLastPlace);
}

void MonsterManager::pause() {
    mPaused = true;
    for (Monster& monster : *this) {
        if (monster.life() >= Life::Dying) continue;
        monster.mDisplay->pauseAnimation();
        monster.mDisplay->pauseEffectAnimation();
    }
}

void MonsterManager::resume() {
    mPaused = false;
    for (Monster& monster : *this) {
        if (monster.life() >= Life::Dying) continue;
        monster.mDisplay->resumeAnimation();
        monster.mDisplay->resumeEffectAnimation();
    }
}

// --- Coming and going ---

Monster& MonsterManager::add(const std::string& id, int path, int point, const Vigour& vigour) {
    const MonsterRow& row = tables().MonsterCsv.at(id);
    const Ref<Monster> monster = make<Monster>(mBattle, row, path, point, vigour);
    mAllMonsters.push_back(monster);
    ++(row.Type == MonsterType::Boss ? mBossNumber : mNormalNumber);
    if (mSlowTool) monster->propertyChange(*mSlowTool, AttackKind::Trigger);
    return *monster;
}

void MonsterManager::begin(Monster& monster, bool withFlash) {
    monster.mBoss = BossBehaviour::create(monster);
    if (withFlash)
        monster.mDisplay->attachCCSEffectEx("Eff/All/Monster_E_Spawn/Monster_E_Spawn.ExportJson",
                                            flashScale(monster.csv.Type));
    monster.mDisplay->playAnimation("", monster.way.mMoveDirection);
}

Monster& MonsterManager::spawnMonster(const std::string& id, int path, int point, const Vigour& vigour,
                                      bool withFlash) {
    Monster& monster = add(id, path, point, vigour);
    begin(monster, withFlash);
    mLastVigour = vigour;
    return monster;
}

Monster& MonsterManager::spawnMonsterWithPosition(const std::string& id, Direction direction, int path,
                                                  int point, MapPoint position, const Vigour& vigour) {
    Monster& monster = add(id, path, point, vigour);
    if (position != monster.getPosition()) { // on the way there
        monster.way.mMoveDirection = direction;
        monster.way.mBackDirection = getOppositeDirection(direction);
        monster.setAllPosition(position);
    }
    begin(monster, false);
    return monster;
}

void MonsterManager::removeMonster(Monster& monster, bool killed) {
    --(monster.isBoss() ? mBossNumber : mNormalNumber);
    mLastPlace = monster.getPosition();
    if (mThief.get() == &monster) {
        if (killed) {
            mBattle.drops->addDrop(monster.species.loot, mLastPlace);
            account().game.bear = monster.csv.ID;
        }
        mThief = {};
        closePortal();
    }
    mBattle.waves->onMonsterDie(monster);
    *std::ranges::find(mAllMonsters, &monster, &Ref<Monster>::get) = nullptr;
}

bool MonsterManager::allDead() const {
    return mBattle.waves->isEnd() && hasNoMonsters() && mSpawnNumber == 0;
}

// --- The thief ---

void MonsterManager::spawnRandBoss(int streak) {
    if (mRandomBoss.empty() || mBattle.waves->isEnd() || mBattle.isOnionGirl()) return;
    if (streak < 30 || streak % 10 || mBattle.random.range(1, 100) >= thiefChance(streak)) return;
    const int path = int(mBattle.random.range(1, mBattle.map->getPathCount()));
    mThief = &spawnMonster(std::exchange(mRandomBoss, ""), path, 1, mLastVigour, true);
    account().game.ckp = streak;
}

void MonsterManager::watchThief() {
    Monster* const thief = mThief.get();
    if (!thief || !thief->alive()) return;
    const int left = mBattle.map->getPathTermDistance(thief->way.mPath, thief->way.mCurPoint);
    if (left > 2) return;
    const bool isPast = left <= 0; // a push may take it over the portal
    if (!mPortal)
        openPortal(*thief);
    else if (isPast || distance(thief->getPosition().inMapLayer(), mPortal->position()) < 10)
        thief->remove();
}

void MonsterManager::openPortal(const Monster& thief) {
    mPortal = loadArmature("Eff/All/eff_E_Spawn_thieves/eff_E_Spawn_thieves.ExportJson");
    mPortal->setScale(flashScale(thief.csv.Type));
    mPortal->setPosition(mBattle.map->getPathGridReverse(thief.way.mPath, 1)->getPosition().inMapLayer());
    mPortal->play("Start");
    mPortal->onMovement([](Armature& portal, Movement, const std::string&) {
        portal.onMovement({});
        portal.play("Cycle");
    });
    mLayer->add(mPortal);
}

void MonsterManager::closePortal() {
    if (!mPortal) return;
    mPortal->onMovement(removeAtEnd);
    mPortal->play("Disappear");
    mPortal = nullptr;
}
