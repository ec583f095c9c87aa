#pragma once
#include "engine/Late.h"
#include "tables/Prizes.h"

/// Shows what the player has got: its pictures with their numbers rise from a place in the window, and heroes
/// arrive in style. Call it when the reply has been applied.
void showGain(const Prizes& prizes, Point from);
/// The same from the middle of a node, if the player still looks at it.
void showGain(const Prizes& prizes, const Node& from);

/// The same for something bought. Pieces of a hero come in a box of their own; equipment and materials are
/// confirmed with a word.
void showPurchase(const Prizes& prizes, Point from);

/// Celebrates the heroes among them, one after the other.
void celebrateHeroes(const Prizes& prizes);

/// The same for a single one. Whom the player had before, the server has turned into pieces: he is told so.
void showGetTowerEffect(const std::string& tower, Late<> closed = {});

/// The box about pieces of a hero.
void showBuyTowerPrice(const std::string& pieces, int64_t count);
