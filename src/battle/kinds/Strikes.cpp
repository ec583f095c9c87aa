#include "src/battle/kinds/Strikes.h"

#include "src/account/HeroFigure.h"
#include "src/battle/Aim.h"
#include "src/battle/Signals.h"

Hit hitOf(TowerHost& host, const TowerSkill& skill) {
    return {.attacker = &host, .kind = skill.kind(), .effect = skill.csv.MonsterHitedEffect};
}

Struck strike(TowerHost& host, Target& target, const Hit& hit) {
    const Struck struck = target.beAttacked(hit);
    if (struck.killed()) host.setTarget(nullptr);
    return struck;
}

// --- Areas ---

namespace {
bool isIn(const auto& list, const Target* target) {
    return std::ranges::any_of(list, [=](const auto& one) { return one == target; });
}

std::vector<Target*> foesAndBlocks(const TowerHost& host) {
    std::vector<Target*> all = host.getOtherPlayerData();
    std::ranges::copy(host.getBlocks(), std::back_inserter(all));
    return all;
}

std::vector<Target*> thoseWithin(std::vector<Target*> targets, MapPoint centre, double radius, At at) {
    std::erase_if(targets, [=](const Target* target) {
        return !target->alive() || !target->isWithin(at, centre, radius);
    });
    return targets;
}
}

std::vector<Target*> targetsWithin(const TowerHost& host, MapPoint centre, double radius, At at) {
    return thoseWithin(foesAndBlocks(host), centre, radius, at);
}

std::vector<Target*> foesWithin(const TowerHost& host, MapPoint centre, double radius, At at) {
    return thoseWithin(host.getOtherPlayerData(), centre, radius, at);
}

std::vector<Target*> blocksWithin(const TowerHost& host, MapPoint centre, double radius) {
    return thoseWithin(host.getBlocks(), centre, radius, At::Ground);
}

std::vector<TowerHost*> friendsWithin(const TowerHost& host, MapPoint centre, double radius) {
    std::vector<TowerHost*> found = host.getMyPlayerData();
    std::erase_if(found, [&](const TowerHost* one) {
        return !one->alive() || distance(one->getPosition(), centre) > radius;
    });
    return found;
}

std::vector<Target*> targetsTouched(const TowerHost& host, Point at, float taller) {
    std::vector<Target*> found;
    const auto touch = [&](const std::vector<Target*>& targets, float height) {
        for (Target* target : targets) {
            const Rect box = target->getRect();
            if (target->alive()
                && Rect{box.x, box.y - height / 2, box.width, box.height + height}.contains(at))
                found.push_back(target);
        }
    };
    touch(host.getOtherPlayerData(), taller);
    touch(host.getBlocks(), 0);
    return found;
}

std::vector<Target*> targetsAlong(const TowerHost& host, Point from, Point to) {
    std::vector<Target*> found = foesAndBlocks(host);
    std::erase_if(found, [=](Target* target) {
        return !target->alive() || !pSegmentIntersectRect(from, to, target->getRect());
    });
    return found;
}

std::vector<Target*> targetsInCone(const TowerHost& host, MapPoint from, double radius, float centre,
                                   float width) {
    std::vector<Target*> found = foesAndBlocks(host);
    std::erase_if(found, [=](Target* target) {
        return !target->alive() || !target->isWhere(At::Body, [=](MapPoint place) {
            return distance(place, from) <= radius
                   && judgeAngleIsInAngle(countAngleForUp(from.inMapLayer(), place.inMapLayer()), centre,
                                          width);
        });
    });
    return found;
}

void splash(TowerHost& host, const TowerSkill& skill, const Target& struck, Point place, double damage) {
    if (skill.csv.SpecialEffect != 1) return;
    for (Target* target : foesWithin(host, MapPoint::fromWindow(place), skill.getSputteringRange()))
        if (target != &struck && !target->getIsBurrowed())
            target->beAttackByHurt(&host, AttackKind::Basic, damage * skill.csv.SputteringDamage, "");
}

void splashBlocks(TowerHost& host, const TowerSkill& skill, Target& aimed, Point place, double damage,
                  float effectScale) {
    if (skill.csv.SpecialEffect != 1) return;
    const auto effect = createCCSEffectWithPoint(*host.arena.bullets.layer, place,
                                                 skill.csv.MonsterHitedEffect, {}, removeAtEnd);
    if (effect) effect->setScale(effectScale);
    for (Target* block : blocksWithin(host, MapPoint::fromWindow(place), skill.getSputteringRange()))
        block->beAttackByHurt(&host, AttackKind::Trigger,
                              block == &aimed ? damage : damage * skill.csv.SputteringDamage, "");
}

// --- Projectiles ---

Projectile handShot(TowerHost& host, int hand) {
    const auto& weapons = host.record.mEquips;
    const Ref<Armature> figure = createBulletEffect(weapons.at(size_t(hand) - 1));
    if (figure) figure->play(text("bullet_", host.getLevel()));
    return {figure ? Ref<Node>(figure) : make<Node>(), weapons[0].csv->BulletSpeed,
            host.getWayOut(AttackKind::Basic, hand)};
}

Projectile skillShot(TowerHost& host, const TowerSkill& skill) {
    return {createCCSEffect(skill.csv.BulletEffect), skill.csv.BulletSpeed, host.getWayOut(skill.kind())};
}

namespace {
void prepare(const TowerHost& host, const Projectile& projectile, float angle) {
    projectile.figure->setScale(projectile.fullSize ? 1 : host.getScaleFactor());
    projectile.figure->setPosition(projectile.from);
    if (!projectile.upright) projectile.figure->setRotation(angle);
}
}

void pointShot(TowerHost& host, const Projectile& projectile, Point to, std::function<void()> land) {
    prepare(host, projectile, countAngleForUp(projectile.from, to));
    host.arena.bullets.fly(projectile.figure, to, projectile.secondsPerCell,
                           [host = Ref(&host), land = std::move(land)] {
                               if (stillStrikes(*host)) land();
                           });
}

void homingShot(TowerHost& host, const TowerSkill& skill, const Projectile& projectile,
                std::function<void(Target&, Point)> land, std::function<void()> vain) {
    const Ref<Target> target = host.getTarget();
    if (!target) return;
    const Point aim = target->getArmaturePosition();
    pointShot(host, projectile, aim,
              [&host, target, aim, flying = skill.csv.IsSkyOrGround,
               keepsAim = projectile.faithful && host.inLegion(), land = std::move(land),
               vain = std::move(vain)] {
                  Target* const aimed = target->alive() ? target.get() : nullptr;
                  Target* const struck = keepsAim ? aimed : host.targetOnArrival(*target, aim, flying);
                  if (struck)
                      land(*struck, aim);
                  else if (vain)
                      vain();
              });
}

void plainShot(TowerHost& host, const Projectile& projectile, const Hit& hit) {
    const TowerSkill& skill = host.skill(hit.kind);
    homingShot(host, skill, projectile, [&host, &skill, hit](Target& target, Point) {
        if (strike(host, target, hit).result == Struck::Alive) skill.buffSkill(host, target);
    });
}

Point beyondScreen(Point from, float angle) {
    const float turn = angle * float(M_PI / 180);
    return from + Point{std::sin(turn), std::cos(turn)} * engine().window().height;
}

void straightShot(TowerHost& host, const Projectile& projectile, float angle, double interval,
                  std::function<bool(Point at)> pass) {
    prepare(host, projectile, angle);
    const Size screen = engine().window();
    host.arena.bullets.fly(projectile.figure, beyondScreen(projectile.from, angle), projectile.secondsPerCell,
                           [] {});
    projectile.figure->every(interval, [host = Ref(&host), shot = projectile.figure.get(), screen,
                                        pass = std::move(pass)](double) {
        const Point at = shot->position();
        if (!Rect{0, 0, screen.width, screen.height}.contains(at) || (stillStrikes(*host) && !pass(at)))
            shot->remove();
    });
}

std::function<void(const std::vector<Target*>&)> strikeEachOnce(std::function<Struck(Target&)> hit) {
    return [hit = std::move(hit),
            struck = std::vector<Ref<Target>>()](const std::vector<Target*>& targets) mutable {
        for (Target* target : targets)
            if (target->alive() && !isIn(struck, target) && hit(*target)) struck.emplace_back(target);
    };
}

void piercingShot(TowerHost& host, const Projectile& projectile, float angle, double interval, float taller,
                  std::function<Struck(Target&)> hit) {
    straightShot(host, projectile, angle, interval,
                 [&host, taller, strike = strikeEachOnce(std::move(hit))](Point at) {
                     strike(targetsTouched(host, at, taller));
                     return true;
                 });
}

// --- Chain ---

Ref<EffectArmature> drawBolt(TowerHost& host, const TowerSkill& skill, Point from, Point to,
                             MovementCallback callback) {
    const auto bolt = createCCSEffect(skill.csv.BulletEffect, {}, std::move(callback));
    bolt->setAnchor({0.5f, 0});
    bolt->setPosition(from);
    bolt->setRotation(countAngleForUp(from, to));
    bolt->setScale(host.getScaleFactor(), distance(from, to) / CELL);
    host.arena.bullets.layer->add(bolt);
    return bolt;
}

namespace {
/// It lives in the bolts that still play.
struct Chain : Object {
    Chain(TowerHost& itsHost, const TowerSkill& itsSkill, MapPoint itsAim, double itsReach,
          std::function<void(Target&, Struck)> itsOnHit)
        : host(&itsHost), skill(itsSkill), aim(itsAim), reach(itsReach), onHit(std::move(itsOnHit)),
          left(int(itsSkill.csv.ChainNumber)) {}

    Ref<TowerHost> host;
    const TowerSkill& skill;
    const MapPoint aim;
    const double reach;
    const std::function<void(Target&, Struck)> onHit;
    int left; ///< strikes
    double factor = 1;
    std::vector<Ref<Target>> struck{};
    std::vector<Weak<Node>> bolts{};

    void jump(Point from, Target& target) {
        const Point to = target.getArmaturePosition();
        bolts.emplace_back(drawBolt(*host, skill, from, to,
                                    [chain = Ref(this), target = Ref(&target), to, landed = false](
                                        Armature&, Movement movement, const std::string&) mutable {
                                        if (movement != Movement::Start && !std::exchange(landed, true))
                                            chain->land(target, to);
                                    }));
        engine().events.send(MSG_SKILL);
    }

    /// Whoever is nearest to the aim of those that it can still reach.
    Target* after(const Target& last, MapPoint place) const {
        std::vector<Target*> others =
            last.isBlock() ? blocksWithin(*host, place, reach) : foesWithin(*host, place, reach);
        std::erase_if(others,
                      [&](const Target* other) { return other->getIsBurrowed() || isIn(struck, other); });
        const auto nearest = std::ranges::min_element(
            others, {}, [&](const Target* other) { return distance(other->getDisplayPosition(), aim); });
        return nearest == others.end() ? nullptr : *nearest;
    }

    void land(const Ref<Target>& target, Point place) {
        --left;
        if (target->alive()) {
            Hit hit = hitOf(*host, skill);
            hit.factor = std::max(factor, 0.0);
            onHit(*target, target->beAttacked(hit));
        }
        struck.push_back(target);
        factor -= 0.15;
        if (Target* const next = left > 0 ? after(*target, MapPoint::fromWindow(place)) : nullptr)
            return jump(place, *next);
        for (const auto& bolt : bolts)
            if (bolt) bolt->remove();
    }
};
}

void chain(TowerHost& host, const TowerSkill& skill, Target& first, MapPoint aim, double reach,
           std::function<void(Target&, Struck)> onHit) {
    const auto made = make<Chain>(host, skill, aim, reach, std::move(onHit));
    made->jump(host.getWayOut(skill.kind()), first);
}
