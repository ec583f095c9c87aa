#pragma once
#include "tables/LevelTables.h"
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

/// What an account has an amount of.
struct Currency {
    const char* id;
    const char *name, *description; ///< message keys
    const char* lack;               ///< the hint when there is too little
    PrizeKind kind;
};
/// Null for an item.
const Currency* findCurrency(std::string_view id);

/// Rows and messages number the kinds, each in its own way. 0 where a kind has no number: there it goes as a
/// tool.
struct PrizeCodes {
    int reward = 0, pack = 0, rank = 0, endless = 0; ///< in rows
    int mail = 0, gift = 0, offer = 0, drop = 0;     ///< in messages
};
/// The code of an item or a currency: codeOf(id, &PrizeCodes::mail).
int codeOf(std::string_view id, int PrizeCodes::*where);
/// What a code stands for: a currency, else the item.
std::string idOf(int PrizeCodes::*where, int code, const std::string& item);
/// The same as a prize; there is none for the code 0.
Prizes prizesOf(int PrizeCodes::*where, int code, const std::string& item, int64_t count);

/// What rows of the tables pay.
Prizes prizesOf(const Reward& reward);
Prizes prizesOf(const ShopPackageRow& pack);
Prizes prizesOf(const GoodsRow& goods);
Prizes prizesOf(const PvpRankRow& band);
Prizes prizesOf(const EndlessRankRow& band);
Prize prizeOf(const BonusRow& bonus);
