#pragma once
#include "engine/Armature.h"
#include "tables/EquipTables.h"

/// The bones that wear equipment, by slot.
inline constexpr std::array mSlotName{"MainHand", "OffHand", "Helmet"};

/// Lets a character wear a piece of equipment, in the place of what it wore there.
void wearEquip(Armature& tower, const EquipRow& equip);

/// What the name of a character is written in; it tells the quality.
Color nameColor(const TowerRow& row);

/// A character in the equipment that it begins with, standing still; the caller plays what it likes.
Ref<Armature> showTowerIconWithoutFrame(std::string_view towerId, float scale = 1);
