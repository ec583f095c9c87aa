/*
 * Holds the parts of an account that need more than plain fields: the compact JSON of a piece of
 * equipment, a short list of moments that also reads the older form of a single number, and
 * lookups among the towers.
 */
#include "server/Account.h"

void writeJson(std::string& out, const OwnedPiece& piece) {
    writeJson(out, object(piece.uuid, std::tuple(piece.id, piece.exp)));
}

OwnedPiece detail::Reader<OwnedPiece>::from(const Json& json) {
    if (!json.is_object() || json.size() != 1) wrongJson("a piece of equipment", json);
    const Json& values = json.begin().value();
    return {json.begin().key(), read<std::string>(values.at(0)), read<int>(values.at(1))};
}

void Moments::add(int64_t moment) {
    constexpr size_t KEPT = 10;
    // The one added first goes, even if a wrong clock made it the latest.
    if (size() == KEPT) erase(begin());
    push_back(moment);
}

std::optional<int64_t> Moments::upTo(int64_t time) const {
    // Moments need not be in order, so the whole list is gone through; an empty optional counts as
    // less than any moment.
    std::optional<int64_t> latest;
    for (const int64_t moment : *this)
        if (moment <= time) latest = std::max(latest, std::optional(moment));
    return latest;
}

Moments detail::Reader<Moments>::from(const Json& json) {
    Moments moments;
    // Older accounts know only the last one.
    static_cast<std::vector<int64_t>&>(moments) =
        json.is_array() ? read<std::vector<int64_t>>(json) : std::vector{read<int64_t>(json)};
    return moments;
}

double OwnedTower::might() const {
    double might = row().CP.at(lvl);
    for (const OwnedPiece& piece : equipment) might += piece.row().CP.at(piece.level());
    return might;
}

OwnedTower* Account::tower(std::string_view id) {
    // The pointer holds until towers grows or shrinks.
    const auto found = std::ranges::find(towers, id, &OwnedTower::id);
    return found == towers.end() ? nullptr : &*found;
}

bool Account::hasHero(int type) const {
    return std::ranges::any_of(towers, [=](const OwnedTower& tower) { return tower.row().Type == type; });
}
