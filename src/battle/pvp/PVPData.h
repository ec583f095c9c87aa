#pragma once
#include "src/account/Level.h"
#include "src/account/TowerRecord.h"

struct FateRow;

/// What the server tells of a battle between two legions.

/// An army: a lord, and soldiers of his kind.
struct PvpFormationEntry {
    struct Piece {
        std::string no = field("no");
        int exp = field("exp");
    };
    std::string lord_no = field("lord_no");
    Level lord_lvl = field("lord_lvl");
    std::vector<Piece> lord_equip = field("lord_equip");
    Level corps_level = field("corps_level");
    int corps_soldier_count_max = field("corps_soldier_count_max");

    std::vector<const FateRow*> fate{}; ///< bonds that help this army

    TowerRecord lord() const;
    TowerRecord soldier() const;
};

/// A legion of five armies, and whose it is.
struct PvpBattleSide {
    std::string dis_name = field("dis_name");
    int icon = field("icon");
    int64_t pvp_atk = field("pvp_atk"); ///< might
    int rank = field("rank");
    std::vector<PvpFormationEntry> formation = field("formation");
    std::vector<std::string> fate = field("fate", std::vector<std::string>()); ///< bonds that are active
};

/// All that a battle is built from. The same data give the same battle.
struct PVPData {
    /// From the answer to startBattle().
    explicit PVPData(const Json& reply);

    PvpBattleSide self, enemy;
    /// In the battle of the lesson the player's units are twice as strong, and the others half as strong.
    bool first = false;
    uint64_t seed = 1;
};
