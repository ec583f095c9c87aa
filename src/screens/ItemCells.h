#pragma once
#include "engine/Layout.h"
#include "src/account/Equip.h"

/// Cells for lists of what the player owns. A touch on a picture opens its card.

constexpr float EQUIP_CELL = 166, STACK_CELL = 122; ///< heights of their rows

/// What a list does with a piece of equipment.
enum class EquipUse {
    Wears, ///< nothing: a hero wears it
    Gives, ///< has a button that calls `chosen`
    Sells, ///< has a box for a tick, "SelectItemYes"
};
Ref<Layout> makeEquipCell(const Equip& piece, EquipUse use, std::function<void()> chosen = {});

/// So many pieces of a hero, shards or materials.
Ref<Layout> makeStackCell(const std::string& id, int count);
