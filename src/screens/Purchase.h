#pragma once
#include "src/screens/Stores.h"
#include "tables/MetaTables.h"

/// Sells goods or a draw, by their id, for money: in the store of this build's channel, of which screens know
/// nothing. It tells what goes wrong, and calls back, if ever, when the server's reply has been applied. By
/// then the screen may be gone.
void pay(const std::string& goods, Delivered delivered = {});
/// Buys goods of any shop for what they cost.
void buyGoods(const GoodsRow& goods, Late<> bought);
/// Gets the store ready, once the player is known.
void openStore();

/// Quick purchases for diamonds, wherever something runs short. The server sets and takes the price.

/// Offers stamina, or says why there is none today.
void showAddDynamicConfirm();
void showAddGoldConfirm();
