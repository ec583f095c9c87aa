#include "src/battle/kinds/Zones.h"

#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/HpBar.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/kinds/Zone.h"
#include "src/battle/monsters/MonsterManager.h"
#include "tables/Tables.h"

std::optional<MapPoint> roadPlace(const TowerHost& host) {
    const std::optional<MapPoint> aim = host.getTargetPt();
    if (!aim || host.inLegion()) return aim;
    const Grid* const cell = host.roadAt(*aim);
    return cell ? std::optional(cell->getPosition()) : std::nullopt;
}

namespace {
/// One that a skill has laid.
class SkillZone : public Zone {
public:
    SkillZone(TowerHost& host, const AfterSkillRow& row, MapPoint place, double hitEvery)
        : Zone(host.arena, place, row.sustain, hitEvery), mHost(&host), mRow(row) {}

protected:
    const Ref<TowerHost> mHost;
    const AfterSkillRow& mRow;
    const double mRadius = mRow.Range * CELL;
    const TowerSkill& mSkill = mHost->skill(AttackKind::Active);
    const double mSkillDamage = mHost->getDamage(AttackKind::Active, 1);
};

// --- Damage ---

class DamageZone : public SkillZone {
public:
    DamageZone(TowerHost& host, const AfterSkillRow& row, MapPoint place, bool playsAtHits)
        : SkillZone(host, row, place, row.hurtCD), mPlaysAtHits(playsAtHits) {}

private:
    bool rests() const override { return !stillStrikes(*mHost); }

    void act(bool hitIsDue) override {
        if (!hitIsDue) return;
        if (mPlaysAtHits) mFigure->play(0);
        for (Target* target : targetsWithin(*mHost, mPlace, mRadius, At::Ground)) {
            const bool isFoe = !target->isBlock();
            const Struck struck =
                target->beAttackByHurt(mHost.get(), AttackKind::Active, mSkillDamage * mRow.hurtPerSec,
                                       isFoe ? mRow.MonsterHitedEffect : "");
            if (mRow.XiGuai != ZoneMode::Launch || !isFoe || struck.killed() || target->isBouncing())
                continue;
            target->moveup(left(), CELL);
            mSkill.buffSkill(*mHost, *target);
        }
    }

    const bool mPlaysAtHits;
};

// --- Zones of a cast that lasts ---

class CastZone : public SkillZone {
public:
    using SkillZone::SkillZone;

    void begin(float scale) {
        const auto figure = createCCSEffect(mRow.effectName);
        figure->setScale(scale);
        lay(figure, false);
        mHost->setAfterSkill([zone = Weak<Zone>(this)] {
            if (zone) zone->clear();
        });
    }

    /// Its character has gone. In a legion it does not let go of those that it holds.
    void clear() override {
        if (mHost->inLegion()) mGrip.take();
        SkillZone::clear();
    }

protected:
    void end() override {
        mGrip.letGo();
        SkillZone::clear();
        mHost->endSustainedSkill();
    }
};

class FearGhosts : public CastZone {
public:
    FearGhosts(TowerHost& host, const AfterSkillRow& row, MapPoint place, StatusKind fear)
        : CastZone(host, row, place, 0), mFear(fear) {}

private:
    void act(bool) override {
        for (Target* foe : foesWithin(*mHost, mPlace, mRadius, At::Ground))
            if (std::ranges::find(mHaunted, Ref(foe)) == mHaunted.end()) haunt(*foe);
    }

    void haunt(Target& foe) {
        mHaunted.emplace_back(&foe);
        const Status fear{.kind = mFear,
                          .value = 40,
                          .duration = mRow.SpecialTime,
                          .tag = mRow.id,
                          .effect = mRow.MonsterHitedEffect};
        mArena.bullets.createBulletToPointWithName(mRow.BulletEffect, mPlace.inWindow(),
                                                   foe.getArmaturePosition(), 0.1, true,
                                                   [foe = Ref(&foe), fear] {
                                                       if (foe->alive())
                                                           foe->propertyChange(fear, AttackKind::Active);
                                                   });
    }

    const StatusKind mFear;
    std::vector<Ref<Target>> mHaunted;
};

class GhostHold : public CastZone {
public:
    using CastZone::CastZone;

private:
    void act(bool) override {
        for (Target* target : targetsWithin(*mHost, mPlace, mRadius, At::Ground)) {
            if (target->canMove()) mGrip.seize(*target);
            target->beAttackByHurt(mHost.get(), AttackKind::Active, mSkillDamage * mRow.hurtPerSec, "");
        }
    }
};

class GravityBall : public CastZone {
public:
    using CastZone::CastZone;

private:
    void act(bool hitIsDue) override {
        for (Target* foe : foesWithin(*mHost, mPlace, mRadius, At::Ground)) {
            if (foe->canMove()) mGrip.seize(*foe);
            if (!hitIsDue || hit(*foe)) foe->pullTowards(mPlace, 5);
        }
    }

    /// False for one that has died, or that no hit reaches.
    bool hit(Target& foe) {
        const MapPoint place = foe.getPosition();
        const double damage = mSkillDamage * mRow.hurtPerSec;
        const Struck struck =
            foe.beAttackByHurt(mHost.get(), AttackKind::Active, damage, mSkill.csv.MonsterHitedEffect);
        if (struck.killed() && mSkill.csv.SkillFamily == 2) {
            createCCSEffectWithPoint(*mArena.bullets.layer, mPlace.inWindow(),
                                     mSkill.csv.MonsterStatusChangeEffect, {}, removeAtEnd);
            for (Target* near : foesWithin(*mHost, place, mSkill.getSputteringRange(), At::Ground))
                near->beAttackByHurt(mHost.get(), AttackKind::Active, damage * mSkill.csv.MonsterHitDamage,
                                     "");
        }
        return struck.result == Struck::Alive;
    }

    void end() override {
        for (const Ref<Target>& foe : mGrip.take()) {
            mSkill.buffSkill(*mHost, *foe);
            foe->continueMoving();
        }
        CastZone::end();
    }
};

// --- Walls ---

/// Stops monsters on a cell of the road. They walk on when the last wall of the cell has gone.
class Wall {
public:
    explicit Wall(Grid& cell) : mCell(cell) { mCell.addIceWall(); }

    /// Whether someone walks towards it.
    bool isAheadOf(const Monster& monster) const {
        const MapPoint wall = mCell.getPosition(), at = monster.getPosition();
        switch (monster.getMoveDirection()) {
        case Direction::Down: return at.x == wall.x && at.y >= wall.y;
        case Direction::Up: return at.x == wall.x && at.y <= wall.y;
        case Direction::Left: return at.x > wall.x;
        case Direction::Right: return at.x < wall.x;
        case Direction::None: break;
        }
        return false;
    }
    void stop(Monster& monster) {
        if (monster.alive()) mCell.blockMonster(monster);
    }
    void melt(EffectArmature& figure) {
        mCell.removeIceWall();
        figure.stopEffectMusic();
        figure.onMovement(removeAtEnd);
        figure.play("a_4");
    }

private:
    Grid& mCell;
};

class IceWall : public SkillZone {
public:
    IceWall(TowerHost& host, const AfterSkillRow& row, Grid& cell)
        : SkillZone(host, row, cell.getPosition(), row.hurtCD), mWall(cell) {}

    void begin() {
        const auto figure = createCCSEffect(mRow.effectName);
        figure->play("a1");
        figure->add(mBar);
        lay(figure, true, 0.05);
    }

private:
    void act(bool hitIsDue) override {
        mBar->setHp(float(left() / mRow.sustain));
        if (!hitIsDue) return;
        for (Target* foe : foesWithin(*mHost, mPlace, mRadius, At::Ground))
            if (auto* const monster = dynamic_cast<Monster*>(foe); monster && mWall.isAheadOf(*monster))
                stop(*monster);
    }

    void stop(Monster& monster) {
        const double away = distance(monster.getPosition(), mPlace);
        if (away <= mRadius / 2) return monster.moveBack(mRadius - away);
        if (!monster.canMove()) return;
        if (mSkill.csv.SkillFamily == 1) hurt(monster);
        mWall.stop(monster);
    }

    void hurt(Target& target) {
        target.beAttackByHurt(mHost.get(), AttackKind::Trigger, mSkillDamage * mSkill.csv.MonsterHitDamage,
                              mSkill.csv.MonsterStatusChangeEffect);
    }

    void end() override {
        mBar->remove();
        mWall.melt(*mFigure.get());
        if (mSkill.csv.SkillFamily == 2) burst();
    }

    void burst() {
        createCCSEffectWithPoint(*mArena.bullets.layer, mPlace.inWindow(), mSkill.csv.SkillEffectChange, {},
                                 removeAtEnd);
        const double radius = mSkill.getSputteringRange();
        for (Target* foe : foesWithin(*mHost, mPlace, radius, At::Ground)) {
            mSkill.buffSkill(*mHost, *foe);
            hurt(*foe);
        }
        for (Target* block : blocksWithin(*mHost, mPlace, radius)) hurt(*block);
    }

    Wall mWall;
    const Ref<HpBar> mBar = createBar();
};

// --- Zones of obstacles ---

class ObstacleZone : public Zone {
public:
    ObstacleZone(Battle& battle, const AfterSkillRow& row, Grid& cell)
        : Zone({battle.random, *battle.bullets, *battle.map->layer, [&battle] { return battle.isPlaying(); }},
               cell.getPosition(), row.sustain, row.hurtCD),
          mBattle(battle), mRow(row) {
        if (row.XiGuai == ZoneMode::Wall) mWall.emplace(cell);
    }

private:
    void act(bool hitIsDue) override {
        // The strength of a wall comes from the damage of whoever lays it: this one just stands its least
        // time.
        if (mWall && mRow.sustain - left() >= mRow.MinTime) return endNow();
        if (!hitIsDue) return;
        for (Monster& monster : *mBattle.monsters)
            if (monster.alive() && distance(monster.getPosition(), mPlace) <= mRow.Range * CELL)
                mWall ? stop(monster) : hit(monster);
    }

    void stop(Monster& monster) {
        if (mWall->isAheadOf(monster) && monster.canMove()) mWall->stop(monster);
    }

    void hit(Monster& monster) {
        const Struck struck =
            monster.beAttackByHurt(nullptr, AttackKind::Trigger, mRow.hitDamage(0), mRow.MonsterHitedEffect);
        if (struck.result == Struck::Alive) {
            if (mRow.XiGuai == ZoneMode::Pull) monster.moveBack(std::min(monster.way.mPathDistance, 30.0));
            if (mRow.XiGuai == ZoneMode::Launch) monster.moveup(left(), CELL);
        }
        if (mRow.SpecialEffect)
            monster.propertyChange({.kind = StatusKind::SlowByPercent,
                                    .value = mRow.SpecialNumber,
                                    .duration = mRow.SpecialTime,
                                    .tag = mRow.id,
                                    .effect = mRow.MonsterHitedEffect},
                                   AttackKind::Trigger);
    }

    void end() override { mWall ? mWall->melt(*mFigure.get()) : clear(); }

    Battle& mBattle;
    const AfterSkillRow& mRow;
    std::optional<Wall> mWall;
};

const AfterSkillRow& rowOf(const std::string& afterSkill) { return tables().AfterSkill.at(afterSkill); }
}

void damageRoad(TowerHost& host, const std::string& afterSkill, MapPoint place, bool playsAtHits) {
    const AfterSkillRow& row = rowOf(afterSkill);
    const auto figure = createCCSEffect(row.effectName);
    const bool inFront = row.EffectPosition == "Front";
    figure->setScale(inFront ? host.getScaleFactor() : float(row.Range * 2));
    make<DamageZone>(host, row, place, playsAtHits)->lay(figure, inFront);
}

void createIceWall(TowerHost& host, const std::string& afterSkill, Grid& cell) {
    make<IceWall>(host, rowOf(afterSkill), cell)->begin();
}

void createSummonGhost(TowerHost& host, const std::string& afterSkill, MapPoint place, StatusKind fear) {
    make<FearGhosts>(host, rowOf(afterSkill), place, fear)->begin(host.getScaleFactor());
}

void createSummonGhostHurt(TowerHost& host, const std::string& afterSkill, MapPoint place) {
    const AfterSkillRow& row = rowOf(afterSkill);
    make<GhostHold>(host, row, place, 0)->begin(float(row.Range) * host.getScaleFactor());
}

void createGravityBall(TowerHost& host, const std::string& afterSkill, MapPoint place) {
    const AfterSkillRow& row = rowOf(afterSkill);
    make<GravityBall>(host, row, place, row.hurtCD)->begin(float(row.Range * 2));
}

void createAfterSkill(Battle& battle, const AfterSkillRow& row, Grid& cell) {
    const auto figure = createCCSEffect(row.effectName);
    if (row.XiGuai == ZoneMode::Wall) figure->play("a1");
    make<ObstacleZone>(battle, row, cell)->lay(figure, row.EffectPosition == "Front");
}
