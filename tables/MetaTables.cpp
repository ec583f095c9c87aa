/*
 * Answers lookups on levels, stamina offers, PVP bands and corps equipment by walking the table
 * rows in order. A missing offer gives null; a rank or corps level outside its bands throws.
 */
#include "tables/Tables.h"

const EnergyPriceRow* staminaOffer(int n) {
    const auto& offers = tables().EnergyPrice;
    const auto offer = std::ranges::find(offers, n, &EnergyPriceRow::Times);
    return offer == offers.end() ? nullptr : &*offer;
}

// Spends the total row by row: if levels 1 and 2 take 100 and 200, 150 points give level 2 with 50
// of 200.
PlayerLevel playerLevel(int experience) {
    PlayerLevel level{};
    for (const RoleExpRow& row : tables().RoleExp) {
        level = {row.ItemLevel, experience, row.ExpRequired};
        if (experience < row.ExpRequired) return level;
        experience -= row.ExpRequired;
    }
    level.inside = level.required;
    return level;
}

int mostExperience() {
    // Rows of 100 and 200 give 299, which playerLevel() still counts as 199 of 200.
    int sum = -1;
    for (const RoleExpRow& row : tables().RoleExp) sum += row.ExpRequired;
    return sum;
}

int highestLevel() { return std::prev(tables().RoleExp.end())->ItemLevel; }

const PvpRankRow& pvpRankBand(int rank) {
    for (const PvpRankRow& row : tables().PvpRank)
        if (row.RankingTag1 <= rank && rank <= row.RankingTag2) return row;
    throw std::out_of_range(text("no PVP band for rank ", rank));
}

int lastPvpRank() { return std::prev(tables().PvpRank.end())->RankingTag2; }

// The lower bound is exclusive, so level 10 fits a band from 0 to 10 but not one from 10 to 20.
const CorpsEquipRow& corpsEquip(int type, int corpsLevel) {
    for (const CorpsEquipRow& row : tables().CorpsEquip)
        if (row.Type == type && row.LevelStart < corpsLevel && corpsLevel <= row.LevelEnd) return row;
    throw std::out_of_range(text("no equipment for corps level ", corpsLevel, " of type ", type));
}
