#pragma once
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/towers/TowerHost.h"
#include "src/common/Effects.h"

/// The ways to strike that the characters share. What flies goes on when its character is gone; it ends with
/// the battle.

/// The plain hit of a skill.
Hit hitOf(TowerHost& host, const TowerSkill& skill);

/// Strikes someone. A character that has felled its target looks for another.
Struck strike(TowerHost& host, Target& target, const Hit& hit);

// --- Areas: foes first, then obstacles --------------------------------------------------------------------

/// What lies on the ground strikes there, all else strikes bodies.
std::vector<Target*> targetsWithin(const TowerHost& host, MapPoint centre, double radius, At at = At::Body);
std::vector<Target*> foesWithin(const TowerHost& host, MapPoint centre, double radius, At at = At::Body);
std::vector<Target*> blocksWithin(const TowerHost& host, MapPoint centre, double radius);
/// Its own side, itself included.
std::vector<TowerHost*> friendsWithin(const TowerHost& host, MapPoint centre, double radius);
/// By their pictures; so much is added to the height of foes.
std::vector<Target*> targetsTouched(const TowerHost& host, Point at, float taller);
/// By their pictures, too: those that a line crosses.
std::vector<Target*> targetsAlong(const TowerHost& host, Point from, Point to);
/// Angles are degrees, 0 is up.
std::vector<Target*> targetsInCone(const TowerHost& host, MapPoint from, double radius, float centre,
                                   float width);

/// Hurts the foes around a place where one has been struck, if the skill splashes.
void splash(TowerHost& host, const TowerSkill& skill, const Target& struck, Point place, double damage);
/// The whole strike of a skill that splashes on an obstacle: this one takes all of the damage, those around
/// the place a part. Its hit effect shows there, in this size.
void splashBlocks(TowerHost& host, const TowerSkill& skill, Target& aimed, Point place, double damage,
                  float effectScale);

// --- Projectiles -----------------------------------------------------------------------------------------

/// Whether what is under way still strikes. In a legion it does after the end, too: there the last blow
/// decides.
inline bool stillStrikes(const TowerHost& host) { return host.arena.isPlaying() || host.inLegion(); }

/// What flies, and where it begins. The figure looks up where it is not turned.
struct Projectile {
    Ref<Node> figure;
    double secondsPerCell;
    Point from;
    bool upright = false;  ///< it does not turn to where it flies
    bool fullSize = false; ///< even when a small soldier of a legion shoots it
    /// In a legion it strikes whom it was aimed at, not whom its shooter aims at by then.
    bool faithful = false;
};
/// What the main hand throws, or the off-hand (2), with the look of the build level.
Projectile handShot(TowerHost& host, int hand = 1);
/// What a skill throws.
Projectile skillShot(TowerHost& host, const TowerSkill& skill);

/// Flies to where the target is now, and calls back with whom it strikes there: the target wherever it has
/// gone, or someone beside its place if it has fallen. The place is where it lands, in the window. It may
/// tell when nobody is left there.
void homingShot(TowerHost& host, const TowerSkill& skill, const Projectile& projectile,
                std::function<void(Target&, Point place)> land, std::function<void()> vain = {});

/// Strikes whoever it reaches so; who lives then gets the buffs of the skill.
void plainShot(TowerHost& host, const Projectile& projectile, const Hit& hit);

/// Flies to a place in the window, and calls back there.
void pointShot(TowerHost& host, const Projectile& projectile, Point to, std::function<void()> land);

/// Where something that flies in a direction has surely left the screen.
Point beyondScreen(Point from, float angle);
/// Flies in a direction until it leaves the screen. Every so often it calls back with its place in the
/// window; false ends it.
void straightShot(TowerHost& host, const Projectile& projectile, float angle, double interval,
                  std::function<bool(Point at)> pass);

/// Strikes whoever is given to the answer, but each only once. One that no hit has reached is tried again.
std::function<void(const std::vector<Target*>&)> strikeEachOnce(std::function<Struck(Target&)> hit);
/// A straight shot that strikes all that it touches once. So much is added to the height of bodies.
void piercingShot(TowerHost& host, const Projectile& projectile, float angle, double interval, float taller,
                  std::function<Struck(Target&)> hit);

/// Lightning from target to target, a little weaker each time. It jumps to foes only, or to obstacles only,
/// as far as `reach` points, and first to those who are nearest to where it was aimed.
void chain(TowerHost& host, const TowerSkill& skill, Target& first, MapPoint aim, double reach,
           std::function<void(Target&, Struck)> onHit);
/// One bolt of it, that strikes nothing.
Ref<EffectArmature> drawBolt(TowerHost& host, const TowerSkill& skill, Point from, Point to,
                             MovementCallback callback);
