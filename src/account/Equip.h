#pragma once
#include "base/Record.h"
#include "tables/EquipTables.h"

/// A piece of equipment. It never changes: when the server reports another state, a new one takes its place.
/// The row knows its stats at each level.
struct Equip {
    /// A local piece has no uuid. At the start of a level its experience is equipExperience(level).
    explicit Equip(const std::string& id, int experience = 0, std::string uuid = "");

    std::string UUID; ///< by which the server knows it
    const EquipRow* csv;
    int exp;                ///< in all
    EquipProgress progress; ///< its level and how far it is in it
    int level() const { return progress.level; }

    /// Whether the player can advance it now, as account() stands. Nobody can before level 5 is open.
    bool canCombine() const;
    /// Whether it can be advanced after making the pieces that are missing.
    bool needShowCombineEffect() const;

    /// All that it and its skill may play, to be loaded before a battle.
    std::vector<std::string> effects() const;
};

/// Reads maps from uuids to ids and experiences. Pieces that the tables do not know are left out.
std::vector<Equip> readEquips(const Json& json);
