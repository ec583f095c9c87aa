#include "src/battle/obstacles/Traps.h"

#include "src/battle/Formula.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"

namespace {
constexpr float NEAR = 0.75f * CELL;
constexpr int HELD = 1, OBSTACLE = 2; ///< kinds of damage; a hit on who just passes is 0

/// A status that a trap gives to monsters; bosses get it, too.
void give(Monster& monster, StatusKind kind, double value) {
    monster.propertyChange({.kind = kind, .value = value, .duration = Formula::BLAST_SECONDS},
                           AttackKind::Active);
}
}

// --- Springs ---

Spring::Spring(Battle& battle, const ObstacleRow& row, const Grid& corner, bool once)
    : Trap(battle, row, corner, once) {
    node->onUpdate([this](double) {
        if (mFinger) aim();
    });
}

void Spring::aim() {
    const Grid* const cell = mBattle.map->getGrid(getPosition());
    Monster* aimed = nullptr;
    for (Monster& monster : *mBattle.monsters)
        if (!aimed && monster.alive() && mBattle.map->getGrid(monster.getPosition()) == cell)
            aimed = &monster;
    if (aimed == mAimed.get()) return;
    if (mAimed) mAimed->resetColor();
    mAimed = aimed;
    if (aimed) aimed->beSkillSelected();
}

void Spring::letGo() {
    Trap::letGo();
    if (mAimed) mAimed->resetColor();
    mAimed = {};
}

void Spring::meet(Monster& monster, double) {
    if (distance(monster.getPosition(), getPosition()) >= NEAR) return;
    enter(State::Spent);
    mArmature.play(csv.TriggerIdle);
    if (monster.isBoss()) {
        mIsPlaySound = false;
        monster.beAttackByHurt(nullptr, AttackKind::Tool,
                               mBattle.blocks->traps.hurt(0, monster.getHp(), *this), "");
    } else {
        monster.throwOff(getPosition());
    }
}

// --- Rocks ---

Rock::Rock(Battle& battle, const ObstacleRow& row, const Grid& corner, bool once)
    : Trap(battle, row, corner, once) {
    node->every(0.1, [this](double) {
        const Ref<Rock> self(this);
        if (mHold) tick();
    });
}

void Rock::arm() {
    if (!mBattle.isShowMonster) return;
    enter(State::Armed);
    mHold = Formula::getRockCdTimer(mBattle.level.MapID) * 10;
    mHpBar->setPosition(getArmaturePosition() + Point{0, float(csv.Height) / 2 - CELL});
    playEffect();
}

void Rock::tick() {
    setHp(getHp() - getMaxHp() / (Formula::getRockCdTimer(mBattle.level.MapID) * 10));
    if (--mHold) return;
    setHp(getMaxHp());
    monsterList.clear();
    TrapMng& traps = mBattle.blocks->traps;
    traps.releaseAll();
    if (csv.ID == MUSHROOM)
        traps.reach(*this, [](Monster& monster) { give(monster, StatusKind::MSubHp, Formula::ROCK_WOUND); });
    spent();
}

void Rock::meet(Monster& monster, double seconds) {
    if (csv.ID == CACTUS && !monsterList.empty()) prick(toUnits(seconds));
    const auto touches = [&] { return distance(monster.getPosition(), getPosition()) < NEAR; };
    if ((holds(monster) || (monster.isTrapped && touches()))
        && !std::ranges::count(monsterList, &monster, &Weak<Monster>::get))
        monsterList.emplace_back(&monster);
}

void Rock::prick(Units time) {
    static const Units PHASE = toUnits(5);
    auto& [rest, next, pricked] = mBattle.blocks->traps.cactus;
    if (rest > 0) {
        rest -= time;
        return;
    }
    next -= time;
    if (next <= 0) {
        next = PHASE;
        mArmature.play(csv.TriggerIdle);
        for (const Weak<Monster>& held : std::vector(monsterList))
            if (held && held->alive())
                held->beAttackByHurt(nullptr, AttackKind::Tool,
                                     mBattle.blocks->traps.hurt(HELD, held->getHp(), *this) / 100, "");
    }
    pricked += time;
    if (pricked < PHASE) return;
    pricked = 0;
    rest = PHASE;
    mArmature.play(csv.IdleAct);
}

// --- Bombs ---

bool Bomb::suits(const Grid& cell) const { return Trap::suits(cell) || cell.type == GridType::Build; }

void Bomb::arm() {
    if (!mBattle.isShowMonster) return;
    enter(State::Armed);
    node->setZ(10000);
    mArmature.play(csv.TriggerIdle);
}

void Bomb::spent() {
    mBattle.blocks->traps.releaseAll();
    goHome();
}

void Bomb::frame(const std::string& event) {
    Trap::frame(event);
    if (event != "onCastCB") return;
    bombEffect();
    mBattle.blocks->traps.explodeAll();
}

void Bomb::explode() {
    enter(State::Spent);
    TrapMng& traps = mBattle.blocks->traps;
    for (const Grid* cell : traps.blast(*this))
        if (Block* const block = cell->getBlock())
            block->beAttackByHurt(nullptr, AttackKind::Tool, traps.hurt(OBSTACLE, getHp(), *this), "");
    traps.reach(*this, [this](Monster& monster) { strike(monster); });
    if (csv.ID == "Level3_Bomb_tangguo1ob" && !goesOnce) scatter();
    if (csv.ID == "Level2_Bomb_xianrenzhang1ob")
        traps.reach(*this, [this](Monster& monster) { pushBack(monster); });
}

void Bomb::strike(Monster& monster) {
    monster.beAttackByHurt(nullptr, AttackKind::Tool,
                           mBattle.blocks->traps.hurt(monster.isBoss() ? HELD : 0, monster.getHp(), *this),
                           "");
    if (csv.ID == "Level1_Bomb_dasuan1ob") give(monster, StatusKind::MSubSpeed, -Formula::BOMB_SLOWDOWN);
}

void Bomb::pushBack(Monster& monster) {
    const int point = monster.way.mCurPoint - 2;
    if (!mBattle.map->isPathGrid(monster.way.mPath, point)) return;
    monster.standOn(point);
    monster.mDisplay->blush();
}

void Bomb::scatter() {
    constexpr int THROWN = 4;
    std::vector<Grid*> free;
    for (Grid* cell : mBattle.blocks->traps.blast(*this))
        if (cell != grid && suits(*cell) && !mBattle.blocks->traps.isReserved(*cell)) free.push_back(cell);
    for (int i = 0; i < THROWN && !free.empty(); ++i) {
        const auto drawn = free.begin() + mBattle.random.range(0, int64_t(free.size()) - 1);
        static_cast<Bomb&>(mBattle.blocks->layTrap(csv.ID, **drawn)).fly(node->position(), **drawn);
        free.erase(drawn);
    }
}

void Bomb::fly(Point from, Grid& to) {
    enter(State::Spent);
    node->setPosition(from);
    node->setScale(0.7f);
    const Point end = to.getPosition().inMapLayer() + Point{CELL / 2, CELL / 2};
    node->run(sequence(curveTo(0.5, from, from + Point{0, 140}, end), call([this, &to] { putOn(to); })));
}
