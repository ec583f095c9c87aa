#pragma once
#include "src/screens/Screens.h"

/// Looks up heroes, monsters, sets of equipment and the props of a battle, and makes heroes from pieces. It
/// opens where it was left.
Screen makeHandbookUI();
