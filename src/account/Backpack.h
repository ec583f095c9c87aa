#pragma once
#include "base/Record.h"

/// How many of each tool, tower piece and material a player holds. Equipment is in EquipData.
struct Backpack {
    using Counts = std::map<std::string, int>;
    Counts toolsNumber, towerPiece, mMaterials;

    int getToolNumber(const std::string& id) const { return countOf(toolsNumber, id); }
    int getTowerPieceCount(const std::string& id) const { return countOf(towerPiece, id); }
    int getMaterialNumber(const std::string& id) const { return countOf(mMaterials, id); }

    /// Sets the new totals of a reply; what it does not name stays.
    void updateBackpack(const Json& section);

private:
    static int countOf(const Counts& counts, const std::string& id) {
        const auto found = counts.find(id);
        return found == counts.end() ? 0 : found->second;
    }
};
