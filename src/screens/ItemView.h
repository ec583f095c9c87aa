#pragma once
#include "src/screens/Screens.h"

/// A card that tells what something is: a hero, a piece of equipment, a shard, a tool, a currency. Its
/// argument is the id.
Screen makeItemView();
