#pragma once
#include "base/Json.h"
#include "engine/Button.h"
#include "engine/Late.h"
#include "tables/MetaTables.h"

/// Opens the chest of a draw before the player's eyes: it springs open, and what was in it flies out, one
/// thing after the other. He may draw once more then, with a button that `again` hears of.
void showTreasure(const TreasureRow& draw, const Json& drop_list, Late<const Button&> again);
