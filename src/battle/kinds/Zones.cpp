#include "src/battle/kinds/Zones.h"

#include "src/battle/CCBBlock.h"
#include "src/battle/Grid.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/monsters/Monster.h"
#include "src/tables/Tables.h"

void damageRoad(TowerHost& host, const std::string& afterSkill, MapPoint place) {
    const AfterSkillRow& row = tables().AfterSkill.at(afterSkill);
    const auto zone = createCCSEffect(row.effectName);
    if (row.EffectPosition == "Front") {
        zone->setScale(host.getScaleFactor());
        zone->setPosition(place.inWindow());
        host.arena.bullets.layer->add(zone);
    } else {
        zone->setScale(float(row.Range * 2));
        zone->setPosition(place.inMapLayer());
        host.arena.ground.add(zone);
    }
    const auto hurt = [&row, host = Ref(&host), place,
                       damage = row.hurtPerSec * host.getDamage(AttackKind::Active, 1)](double left) {
        for (Target* target : targetsWithin(*host, place, row.Range * CELL)) {
            const std::string effect = target->isBlock() ? "" : row.MonsterHitedEffect;
            const Struck struck = target->beAttackByHurt(host.get(), AttackKind::Active, damage, effect);
            if (row.XiGuai != ZoneMode::Launch || target->isBlock() || struck.killed()
                || target->isBouncing())
                continue;
            target->moveup(left, CELL);
            host->skill(AttackKind::Active).buffSkill(*host, *target);
        }
    };
    zone->every(0.1, [&row, hurt, zone = zone.get(), left = row.sustain, next = 0.0](double seconds) mutable {
        left -= seconds;
        next -= seconds;
        if (left <= 0) {
            zone->stopEffectMusic();
            return zone->remove();
        }
        if (next > 0) return;
        next = row.hurtCD;
        hurt(left);
    });
}

// --- Ice ---

namespace {
/// A wall of ice on the road.
class IceWall : public Object {
public:
    IceWall(TowerHost& host, const AfterSkillRow& row, Grid& cell) : mHost(&host), mRow(row), mCell(cell) {
        mCell.increaseIceNumber();
    }
    /// It lives in its figure.
    void show() {
        const auto figure = createCCSEffect(mRow.effectName);
        mFigure = figure.get();
        figure->setPosition(mPlace.inWindow());
        figure->play("a1");
        figure->add(mBar);
        mHost->arena.bullets.layer->add(figure);
        figure->every(0.05, [wall = Ref(this)](double seconds) { wall->update(seconds); });
    }

private:
    void update(double seconds) {
        mLeft -= seconds;
        mNext -= seconds;
        mBar->setHp(float(mLeft / mRow.sustain));
        if (mLeft <= 0) {
            if (!std::exchange(mMelts, true)) melt();
            return;
        }
        if (mNext > 0) return;
        mNext = mRow.hurtCD;
        for (Target* target : mHost->getOtherPlayerData())
            if (auto* const monster = dynamic_cast<Monster*>(target);
                monster && monster->alive() && comes(*monster))
                stop(*monster);
    }

    /// Whether it walks towards the wall.
    bool comes(const Monster& monster) const {
        const Point wall = mPlace.inWindow(), at = monster.getArmaturePosition();
        const Direction way = monster.GetMoveDirection();
        if (at.x == wall.x)
            return (way == Direction::Down && at.y >= wall.y) || (way == Direction::Up && at.y <= wall.y);
        return (way == Direction::Left && at.x > wall.x) || (way == Direction::Right && at.x < wall.x);
    }

    void stop(Monster& monster) {
        const double reach = mRow.Range * CELL,
                     away = distance(monster.getArmaturePosition(), mPlace.inWindow());
        if (away <= reach / 2) return monster.moveBack(reach - away);
        if (away > reach || !monster.canMove()) return;
        if (mSkill.SkillFamily == 1)
            monster.beAttackByHurt(mHost.get(), AttackKind::Trigger, mDamage * mSkill.MonsterHitDamage,
                                   mSkill.MonsterStatusChangeEffect);
        if (monster.alive()) mCell.blockMonster(monster);
    }

    void melt() {
        mCell.decreaseIcNumber();
        if (mSkill.SkillFamily == 2) burst();
        mBar->remove();
        mFigure->stopEffectMusic();
        mFigure->onMovement(removeAtEnd);
        mFigure->play("a_4");
    }

    void burst() {
        createCCSEffectWithPoint(*mHost->arena.bullets.layer, mPlace.inWindow(), mSkill.SkillEffectChange, {},
                                 removeAtEnd);
        const TowerSkill& skill = mHost->skill(AttackKind::Active);
        for (Target* target : targetsWithin(*mHost, mPlace, skill.getSputteringRange())) {
            skill.buffSkill(*mHost, *target);
            target->beAttackByHurt(mHost.get(), AttackKind::Trigger, mDamage * mSkill.MonsterHitDamage,
                                   mSkill.MonsterStatusChangeEffect);
        }
    }

    const Ref<TowerHost> mHost;
    const AfterSkillRow& mRow;
    Grid& mCell;
    const MapPoint mPlace = mCell.getPosition();
    const TowerSkillRow& mSkill = mHost->skill(AttackKind::Active).csv;
    const double mDamage = mHost->getDamage(AttackKind::Active, 1);
    EffectArmature* mFigure = nullptr;
    const Ref<HpBar> mBar = CCBBlock::createBar();
    double mLeft = mRow.sustain, mNext = 0;
    bool mMelts = false;
};
}

void createIceWall(TowerHost& host, const std::string& afterSkill, Grid& cell) {
    make<IceWall>(host, tables().AfterSkill.at(afterSkill), cell)->show();
}
