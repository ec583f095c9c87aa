#include "src/battle/obstacles/BlockAttack.h"

#include "src/battle/Aim.h"
#include "src/battle/Formula.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"

namespace {
constexpr double FLIGHT = 0.3, BETWEEN = 0.1; ///< seconds
}

bool BlockAttack::reaches(const Block& block, const Monster& monster) {
    return monster.alive()
           && distance(monster.getPosition(), block.getPosition()) <= float(block.csv.AttackRange) * CELL;
}

void BlockAttack::sphinxAttack(Battle& battle, const ArmatureBlock& block) {
    std::deque<Weak<Monster>> targets;
    for (Monster& monster : *battle.monsters)
        if (reaches(block, monster)) targets.emplace_back(&monster);
    const auto volley = make<Node>();
    volley->every(BETWEEN, [&battle, &csv = block.csv, node = volley.get(), targets = std::move(targets),
                            from = block.getAnimation().bone("baoshihongguang").windowPosition(),
                            damage = Formula::countSphinxAttack(battle.blocks->level())](double) mutable {
        if (!battle.isPlaying()) return;
        if (targets.empty()) return node->remove();
        if (const Weak<Monster> target = targets.front(); target && target->alive())
            bulletBeam(battle, from, *target.get(), csv.HitEffect, csv.Animation1, damage);
        targets.pop_front();
    });
    battle.bullets->layer->add(volley);
}

void BlockAttack::bulletBeam(Battle& battle, Point from, Monster& target, const std::string& hitEffect,
                             const std::string& beam, double damage) {
    const Point to = target.getArmaturePosition();
    const auto ray = createCCSEffect(beam);
    ray->setPosition(from);
    ray->setRotation(countAngleForUp(from, to));
    ray->run(sequence(moveTo(FLIGHT, to), call([=, target = Weak<Monster>(&target)] {
                          if (target)
                              target->beAttackByHurt(nullptr, AttackKind::Obstacle, damage, hitEffect);
                      }),
                      removeNode()));
    battle.bullets->layer->add(ray);
}
