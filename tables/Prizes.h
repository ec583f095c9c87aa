#pragma once
#include "tables/MetaTables.h"

/// What is won, bought, sent or paid, in one form for server and game.

/// So many of an item, or of "gold", "Diamonds", "strength" (stamina) and "merit". Equipment may come with a
/// level: "4B1S2T1L9".
struct Prize {
    std::string id;
    int64_t count = 1;
    void fields(auto&& field) { field("id", id), field("count", count); }
    bool operator==(const Prize&) const = default;
};
using Prizes = std::vector<Prize>;

/// None for what the game cannot show.
enum class PrizeKind { None, Equipment, Tower, TowerPieces, Tool, Gold, Diamonds, Material, Stamina, Merit };
PrizeKind kindOf(std::string_view id);

/// Rows and records name an item by its id and a currency by a code: here are the currencies of the codes
/// from 1 on. There is no prize for the code 0.
Prizes prizesOf(int code, const std::string& item, int64_t count,
                std::initializer_list<const char*> currencies);

/// What rows of the tables pay.
Prizes prizesOf(const Reward& reward);
Prizes prizesOf(const ShopPackageRow& pack);
Prizes prizesOf(const GoodsRow& goods);
Prizes prizesOf(const PvpRankRow& band);
Prizes prizesOf(const EndlessRankRow& band);
