#include "src/account/Backpack.h"

#include "base/Json.h"

namespace {
/// Any part may be missing.
struct BackpackSection {
    Backpack::Counts property = field("property", Backpack::Counts()),
                     tower_piece = field("tower_piece", Backpack::Counts()),
                     material = field("material", Backpack::Counts());
};
}

void Backpack::updateBackpack(const Json& section) {
    auto update = read<BackpackSection>(section);
    const auto take = [](Counts& held, Counts& totals) {
        totals.merge(held); // what both have keeps the new total
        held.swap(totals);
    };
    take(toolsNumber, update.property);
    take(towerPiece, update.tower_piece);
    take(mMaterials, update.material);
}
