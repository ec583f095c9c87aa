#pragma once
#include "src/battle/obstacles/Block.h"

class Monster;

/// The rays of obstacles and of their units.
namespace BlockAttack {
/// Whether a monster is near enough to the obstacle.
bool reaches(const Block& block, const Monster& monster);
/// One ray after another, for each monster that is in reach now.
void sphinxAttack(Battle& battle, const ArmatureBlock& block);
/// A ray flies from a point in the window to where the monster is now, and hurts it if it still lives.
void bulletBeam(Battle& battle, Point from, Monster& target, const std::string& hitEffect,
                const std::string& beam, double damage);
}
