#pragma once
#include "engine/Armature.h"
#include "src/account/TowerRecord.h"

/// A hero's figure that wears what is in his first slots, standing still.
Ref<Armature> createArmature(const TowerRecord& hero, int shownSlots = 3);
/// Lets a figure of him wear what is in his first slots.
void dress(const TowerRecord& hero, Armature& figure, int shownSlots);

/// What the name of a hero is written in; it tells the quality.
Color nameColor(const TowerRow& row);

/// The figures that play with the strikes of a piece of equipment, null where it has none.
Ref<Armature> createWeaponEffect(const Equip& piece);
Ref<Armature> createBulletEffect(const Equip& piece);
