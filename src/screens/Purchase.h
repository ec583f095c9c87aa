#pragma once
#include "base/Std.h"

/// Quick purchases for diamonds, wherever something runs short. The server sets and takes the price.

/// Offers stamina, or says why there is none today.
void showAddDynamicConfirm();
/// Offers gold, and calls back once it is there.
void showAddGoldConfirm(std::function<void()> done = {});
