#include "src/battle/obstacles/Traps.h"

#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"
#include "tables/Tables.h"

namespace {
using Formula::Blow;
constexpr float NEAR = 0.75f * CELL;

/// A status that a trap gives to monsters; bosses get it, too.
void give(Monster& monster, StatusKind kind, double value) {
    monster.propertyChange({.kind = kind, .value = value, .duration = Formula::BLAST_SECONDS},
                           AttackKind::Active);
}
}

// --- Springs ---

Spring::Spring(Battle& battle, const ObstacleRow& row, const Grid& corner, bool goesOnce)
    : DropBlock(battle, row, corner, goesOnce) {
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
    DropBlock::letGo();
    if (mAimed) mAimed->resetColor();
    mAimed = {};
}

void Spring::meet(Monster& monster, double) {
    if (distance(monster.getPosition(), getPosition()) >= NEAR) return;
    enter(State::Spent);
    mArmature.play(csv.TriggerIdle);
    if (monster.isBoss()) {
        mIsPlaySound = false;
        monster.beAttackByHurt(nullptr, AttackKind::Tool, damage(Blow::Full, monster.getHp()), "");
    } else {
        monster.throwOff(getPosition());
    }
}

// --- Rocks ---

Rock::Rock(Battle& battle, const ObstacleRow& row, const Grid& corner, bool goesOnce)
    : DropBlock(battle, row, corner, goesOnce) {
    node->every(0.1, [this](double) {
        const Ref<Rock> self(this);
        if (mLeft) tick();
    });
}

void Rock::arm() {
    if (!mBattle.isShowMonster) return;
    enter(State::Armed);
    mLeft = Formula::getRockCdTimer(mBattle.level.MapID) * 10;
    mHpBar->setPosition(getArmaturePosition() + Point{0, float(csv.Height) / 2 - CELL});
    playEffect();
}

void Rock::tick() {
    setHp(getHp() - getMaxHp() / (Formula::getRockCdTimer(mBattle.level.MapID) * 10));
    if (--mLeft) return;
    setHp(getMaxHp());
    mBattle.blocks->traps.grip.letGo();
    spent();
}

namespace {
/// Poisons those around it in the end.
class MushroomRock : public Rock {
public:
    using Rock::Rock;

private:
    void spent() override {
        mBattle.blocks->traps.reach(
            *this, [](Monster& monster) { give(monster, StatusKind::MSubHp, Formula::ROCK_WOUND); });
        Rock::spent();
    }
    void burstEnds() const override {
        engine().audio.playEffect(tables().MonsterEffectCsv.at(csv.Animation2).soundFile());
    }
};

/// Pricks whom it holds.
class CactusRock : public Rock {
public:
    using Rock::Rock;
    void meet(Monster& monster, double seconds) override {
        if (!mHeld.empty()) prick(toUnits(seconds));
        const auto touches = [&] { return distance(monster.getPosition(), getPosition()) < NEAR; };
        if ((catches(monster) || (mBattle.blocks->traps.grip.holds(monster) && touches()))
            && !std::ranges::count(mHeld, &monster, &Weak<Monster>::get))
            mHeld.emplace_back(&monster);
    }

private:
    void spent() override {
        mHeld.clear();
        Rock::spent();
    }
    void prick(Units time) {
        constexpr Units PHASE = 5 * SECOND;
        auto& [rest, next, pricked] = mBattle.blocks->traps.cactus;
        if (rest > 0) {
            rest -= time;
            return;
        }
        next -= time;
        if (next <= 0) {
            next = PHASE;
            mArmature.play(csv.TriggerIdle);
            for (const Weak<Monster>& held : std::vector(mHeld))
                if (held && held->alive())
                    held->beAttackByHurt(nullptr, AttackKind::Tool, damage(Blow::Weak, held->getHp()) / 100,
                                         "");
        }
        pricked += time;
        if (pricked < PHASE) return;
        pricked = 0;
        rest = PHASE;
        mArmature.play(csv.IdleAct);
    }

    std::vector<Weak<Monster>> mHeld;
};
}

// --- Bombs ---

bool Bomb::suits(const Grid& cell) const { return DropBlock::suits(cell) || cell.type == GridType::Build; }

void Bomb::arm() {
    if (!mBattle.isShowMonster) return;
    enter(State::Armed);
    node->setZ(ABOVE_ALL);
    mArmature.play(csv.TriggerIdle);
}

void Bomb::spent() {
    mBattle.blocks->traps.grip.letGo();
    goHome();
}

void Bomb::frame(const std::string& event) {
    DropBlock::frame(event);
    if (event != "onCastCB") return;
    bombEffect();
    mBattle.blocks->traps.checkBombAllBlock();
}

void Bomb::explode() {
    enter(State::Spent);
    const DropBlockMng& traps = mBattle.blocks->traps;
    for (const Grid* cell : traps.blast(*this))
        if (Block* const block = cell->getBlock())
            block->beAttackByHurt(nullptr, AttackKind::Tool, damage(Blow::OnObstacle, getHp()), "");
    traps.reach(*this, [this](Monster& monster) { strike(monster); });
    blown();
}

void Bomb::strike(Monster& monster) {
    monster.beAttackByHurt(nullptr, AttackKind::Tool,
                           damage(monster.isBoss() ? Blow::Weak : Blow::Full, monster.getHp()), "");
}

void Bomb::fly(Point from, Grid& to) {
    enter(State::Spent);
    node->setPosition(from);
    node->setScale(0.7f);
    const Point end = to.getPosition().inMapLayer() + Point{CELL / 2, CELL / 2};
    node->run(
        sequence(curveTo(0.5, from, from + Point{0, 140}, end), call([this, &to] { changeState(to); })));
}

namespace {
/// Slows whom it hits.
class GarlicBomb : public Bomb {
public:
    using Bomb::Bomb;

private:
    void strike(Monster& monster) override {
        Bomb::strike(monster);
        give(monster, StatusKind::MSubSpeed, -Formula::BOMB_SLOWDOWN);
    }
};

/// Throws back whom it hits.
class CactusBomb : public Bomb {
public:
    using Bomb::Bomb;

private:
    void blown() override {
        mBattle.blocks->traps.reach(*this, [this](Monster& monster) {
            const int point = monster.way.mCurPoint - 2;
            if (!mBattle.map->isPathGrid(monster.way.mPath, point)) return;
            monster.standOn(point);
            monster.mDisplay->blush();
        });
    }
};

/// Throws small bombs around.
class CandyBomb : public Bomb {
public:
    using Bomb::Bomb;

private:
    void blown() override {
        if (IsDie) return; // it is a small one itself
        constexpr int THROWN = 4;
        const DropBlockMng& traps = mBattle.blocks->traps;
        std::vector<Grid*> free;
        for (Grid* cell : traps.blast(*this))
            if (cell != grid && suits(*cell) && !traps.isReserved(*cell)) free.push_back(cell);
        for (int i = 0; i < THROWN && !free.empty(); ++i) {
            const auto drawn = free.begin() + mBattle.random.range(0, int64_t(free.size()) - 1);
            dynamic_cast<Bomb&>(mBattle.blocks->layTrap(csv.ID, **drawn)).fly(node->position(), **drawn);
            free.erase(drawn);
        }
    }
};

template <class Kind>
Ref<DropBlock> create(Battle& battle, const ObstacleRow& row, const Grid& cell, bool once) {
    return make<Kind>(battle, row, cell, once);
}
using Maker = Ref<DropBlock> (*)(Battle&, const ObstacleRow&, const Grid&, bool);

/// Those that do more than their like.
const std::map<std::string_view, Maker> SPECIAL{
    {"Level1_Rock_1Aob", create<MushroomRock>},    {"Level2_Rock_2Aob", create<CactusRock>},
    {"Level1_Bomb_dasuan1ob", create<GarlicBomb>}, {"Level2_Bomb_xianrenzhang1ob", create<CactusBomb>},
    {"Level3_Bomb_tangguo1ob", create<CandyBomb>},
};

Maker makerOf(const ObstacleRow& row) {
    if (const auto special = SPECIAL.find(row.ID); special != SPECIAL.end()) return special->second;
    return row.IsInteractionOrNot == BlockKind::Spring ? create<Spring>
           : row.IsInteractionOrNot == BlockKind::Rock ? create<Rock>
                                                       : create<Bomb>;
}
}

Ref<DropBlock> createTrap(Battle& battle, const ObstacleRow& row, const Grid& cell, bool once) {
    return makerOf(row)(battle, row, cell, once);
}
