/*
 * Sends out shots and spells whose work is done in callbacks when they land, or at once for the
 * trigger skill. A basic shot strikes its target, buffs a survivor and then splashes around the
 * place; in a legion the place, the picture's size and the splash damage are chosen differently.
 * The trigger and active skills share one step that shows an effect and hands over the buff, with
 * no blow at all.
 */
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"

namespace {
/// A sorceress, whose shots splash, and may frighten (second branch). Her other skills hurt nobody: they turn
/// one monster, or all around a place, into small animals, bombs or money pigs.
class Cherry : public TowerKind {
public:
    using TowerKind::TowerKind;

    void normalSkillAttack(int) override {
        const TowerSkill& skill = basic();
        homingShot(mHost, skill, handShot(mHost), [this, &skill](Target& target, Point place) {
            const double damage = mHost.getDamage(AttackKind::Basic, 1);
            // The width of the splash in cells, used as a scale: a range of one and a half CELL
            // gives 3.
            const auto area = float(skill.getSputteringRange() * 2 / CELL);
            // Blocks take a path of their own, so nothing below, neither buff nor picture, is
            // reached for them.
            if (target.isBlock()) return splashBlocks(mHost, skill, target, place, damage, area);
            const bool inLegion = mHost.inLegion();
            if (inLegion) place = target.getArmaturePosition();
            const Struck struck = strike(mHost, target, {.attacker = &mHost, .kind = skill.kind()});
            if (!struck.killed()) skill.buffSkill(mHost, target);
            // A miss ends the shot here, without picture or splash.
            if (struck.roll == HitResult::Miss) return;
            createCCSEffectWithPoint(*mHost.arena.bullets.layer, place, skill.csv.MonsterHitedEffect, {},
                                     removeAtEnd)
                ->setScale(inLegion ? area * mHost.getScaleFactor() : 1);
            // In a legion the splash carries her own basic damage; elsewhere it carries what the
            // blow on the target really did, so a stronger blow also splashes harder.
            splash(mHost, skill, target, place, inLegion ? damage : struck.damage);
        });
    }

    void triggerSkillAttack() override {
        if (Target* const target = mHost.getTarget()) change(trigger(), *target);
    }

    void skillAttack(int) override {
        const std::optional<Point> aim = mHost.getTargetWorldPosition();
        if (!aim) return;
        const TowerSkill& skill = active();
        Projectile spell = skillShot(mHost, skill);
        spell.upright = spell.fullSize = true;
        // Whom the spell changes is decided when it lands: those who have left the place by then
        // escape, and those who have come are taken.
        pointShot(mHost, spell, *aim, [this, &skill, place = *aim] {
            for (Target* foe : aimedAt(MapPoint::fromWindow(place))) change(skill, *foe);
        });
    }

private:
    void change(const TowerSkill& skill, Target& target) {
        if (!mHost.inLegion()) target.showEffect(skill.csv.MonsterHitedEffect);
        skill.buffSkill(mHost, target);
    }
};
}

std::unique_ptr<TowerKind> createCherryTower(TowerHost& host) { return std::make_unique<Cherry>(host); }
