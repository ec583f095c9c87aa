#include "src/account/EquipData.h"

#include "base/Json.h"

void EquipData::update(const Json& added, const Json& removed) {
    if (!added.is_null())
        for (const Equip& piece : readEquips(added)) insert_or_assign(piece.UUID, piece);
    for (const Json& uuid : removed) erase(read<std::string>(uuid));
}

std::vector<const Equip*> EquipData::getEquips(int type, int slot) const {
    std::vector<const Equip*> found;
    for (const auto& [uuid, piece] : *this)
        if (piece.csv->Class == type && piece.csv->Slot == slot) found.push_back(&piece);
    return found;
}

const Equip* EquipData::getBestEquip(int type, int slot) const {
    const auto rank = [](const Equip* piece) { return piece->csv->rank(piece->level()); };
    const std::vector<const Equip*> pieces = getEquips(type, slot);
    const auto best = std::ranges::max_element(pieces, {}, rank);
    return best == pieces.end() ? nullptr : *best;
}

std::vector<const Equip*> EquipData::getEquipsByID(std::string_view id, const Equip* besides) const {
    std::vector<const Equip*> found;
    for (const auto& [uuid, piece] : *this)
        if (piece.csv->ID == id && !(besides && besides->UUID == uuid)) found.push_back(&piece);
    return found;
}
