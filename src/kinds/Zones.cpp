#include "src/kinds/Zones.h"

#include "src/kinds/Strikes.h"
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
