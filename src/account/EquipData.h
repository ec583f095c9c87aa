#pragma once
#include "src/account/Equip.h"

/// The equipment that no tower wears, by uuid.
struct EquipData : std::map<std::string, Equip> {
    /// Adds or replaces pieces, then removes the listed uuids. Either may be null.
    void update(const Json& added, const Json& removed);

    /// Pointers are good until the next reply is applied.
    std::vector<const Equip*> getEquips(int type, int slot) const;
    /// The one with the highest quality, then level; null when there is none.
    const Equip* getBestEquip(int type, int slot) const;
    /// All of an id, without the piece itself if one is given.
    std::vector<const Equip*> getEquipsByID(std::string_view id, const Equip* besides = nullptr) const;
};
