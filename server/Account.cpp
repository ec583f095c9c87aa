#include "server/Account.h"

void writeJson(std::string& out, const OwnedPiece& piece) {
    writeJson(out, object(piece.uuid, std::tuple(piece.id, piece.exp)));
}

OwnedPiece detail::Reader<OwnedPiece>::from(const Json& json) {
    if (!json.is_object() || json.size() != 1) wrongJson("a piece of equipment", json);
    const Json& values = json.begin().value();
    return {json.begin().key(), read<std::string>(values.at(0)), read<int>(values.at(1))};
}

double OwnedTower::might() const {
    double might = row().CP.at(lvl);
    for (const OwnedPiece& piece : equipment) might += piece.row().CP.at(piece.level());
    return might;
}

OwnedTower* Account::tower(std::string_view id) {
    const auto found = std::ranges::find(towers, id, &OwnedTower::id);
    return found == towers.end() ? nullptr : &*found;
}

bool Account::hasHero(int type) const {
    return std::ranges::any_of(towers, [=](const OwnedTower& tower) { return tower.row().Type == type; });
}
