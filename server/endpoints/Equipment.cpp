/*
 * Exchanges, improves, advances and sells pieces of equipment. A piece lies either in the list of
 * a tower or in the store of the account, and is found there by its uuid. Handlers take payment
 * and remove pieces while later checks are still to come, which works because a refused request
 * keeps none of its changes. Pointers to pieces lead into those lists, so they must not be used
 * after something was erased from the same list.
 */
#include "server/endpoints/Endpoint.h"
#include "tables/Lessons.h"

namespace {
using Uuids = std::vector<std::string>;

// Serves both the worn and the stored pieces. The result is null if the uuid is not there.
OwnedPiece* find(std::span<OwnedPiece> pieces, std::string_view uuid) {
    const auto found = std::ranges::find(pieces, uuid, &OwnedPiece::uuid);
    return found == pieces.end() ? nullptr : &*found;
}

Refusal replaceEquipment(ServerCall& call, const std::string& id, const std::string& src,
                         const std::string& dest) {
    OwnedTower* const tower = call.account.tower(id);
    if (!tower) return "HintTowerNotExist";
    OwnedPiece* const worn = find(tower->equipment, src);
    OwnedPiece* const stored = find(call.account.equipment, dest);
    if (!worn || !stored) return "HintInvalidParam";
    // The new piece must fit the slot of the old one and the type of the tower.
    if (stored->row().Slot != worn->row().Slot || stored->row().Class != tower->row().Type)
        return "HintInvalidOperation";
    // Whole pieces change places, with uuid and experience, so the slot does not become empty and
    // the store keeps its size.
    std::swap(*worn, *stored);
    return nullptr;
}

/// Rubs oil into a worn piece. What it cannot take is lost.
Refusal upgradeEquipment(ServerCall& call, const std::string& uuid, const std::string& towerID,
                         const std::map<std::string, unsigned>& oils) {
    OwnedTower* const tower = call.account.tower(towerID);
    if (!tower) return "HintTowerNotExist";
    OwnedPiece* const piece = find(tower->equipment, uuid);
    if (!piece || oils.empty()) return "HintInvalidParam";
    // The room depends on the experience of the piece and the level of the tower. A full piece is
    // refused before oil is taken.
    const int room = experienceRoom(piece->exp, tower->lvl);
    if (!room) return "HintExpMax";
    int64_t experience = 0;
    for (const auto& [tool, count] : oils) {
        const ToolRow* const row = tables().ToolCsv.find(tool);
        if (!row || !row->isOil() || !count) return "HintInvalidParam";
        if (const Refusal refusal = take(call.account, {tool, count})) return refusal;
        // Summed in 64 bits, as large counts could exceed an int. The smaller of sum and room then
        // fits one.
        experience += int64_t(row->toolEff1) * count;
    }
    piece->exp += int(std::min<int64_t>(room, experience));
    call.account.steps[Lessons::keyOf(Lessons::EquipAddExp)] = 1;
    return nullptr;
}

struct Inputs {
    Uuids equip = field("equip", Uuids());
};

/// Advances a piece, worn or stored, which stays in its place. The game names the pieces that are used up;
/// the materials follow from the recipe.
Refusal advanceEquipment(ServerCall& call, const std::string& towerID, const std::string& uuid,
                         const std::string& targetID, const Inputs& inputs) {
    Account& account = call.account;
    OwnedTower* const tower = account.tower(towerID);
    // An empty tower id means a stored piece; an unknown one is refused.
    if (!tower && !towerID.empty()) return "HintTowerNotExist";
    OwnedPiece* const piece = tower ? find(tower->equipment, uuid) : find(account.equipment, uuid);
    if (!piece) return "HintInvalidParam";
    const std::vector<const EquipRow*> targets = piece->row().targets();
    const auto target = std::ranges::find(targets, targetID, &EquipRow::ID);
    if (target == targets.end()) return "HintInvalidParam";

    std::map<std::string, int> needed;
    // The first input is left out, since the piece that advances is not among those used up.
    // Pieces named twice in the recipe add up.
    for (const EquipInput& input : std::span((*target)->inputs).subspan(1)) {
        if (input.kind == EquipInput::Equipment) needed[input.id] += input.count;
        if (input.kind != EquipInput::Material) continue;
        if (const Refusal refusal = take(account, {input.id, input.count})) return refusal;
    }
    // Must come before the loop: erasing from the store moves the pieces behind the gap, and this
    // pointer may lead there.
    piece->id = targetID;
    for (const std::string& used : inputs.equip) {
        const OwnedPiece* const other = find(account.equipment, used);
        // A piece that the recipe does not ask for starts at 0 and falls to -1, as does a third
        // one where two are needed. A uuid sent twice is no longer found the second time. Worn
        // pieces cannot be used up, because only the store is searched.
        if (!other || used == uuid || --needed[other->id] < 0) return "HintInvalidParam";
        std::erase_if(account.equipment, [&](const OwnedPiece& each) { return each.uuid == used; });
    }
    // What is still above 0 was not handed in.
    if (std::ranges::any_of(needed, [](const auto& input) { return input.second > 0; }))
        return "HintInsufficientMaterial";
    account.steps[Lessons::keyOf(Lessons::EquipCompose)] = 1;
    return nullptr;
}

/// Two screens sell, each in its own form.
struct Goods {
    // Maps a uuid to a number, which is ignored: a uuid stands for a single piece.
    std::vector<std::map<std::string, int>> equipment = field("1");
};
struct Materials {
    Uuids equipment = field("equipment", Uuids()), material = field("material", Uuids());
};

// Either form may be missing, and pieces from both are sold in one list. A uuid named twice
// refuses the whole sale, as the piece is gone by then.
Refusal sellMaterial(ServerCall& call, const std::optional<Goods>& goods,
                     const std::optional<Materials>& materials) {
    Account& account = call.account;
    Uuids uuids;
    if (goods)
        for (const auto& item : goods->equipment)
            for (const auto& [uuid, count] : item) uuids.push_back(uuid);
    if (materials) uuids.insert(uuids.end(), materials->equipment.begin(), materials->equipment.end());
    for (const std::string& uuid : uuids) {
        const OwnedPiece* const piece = find(account.equipment, uuid);
        if (!piece) return "HintInvalidParam";
        // The price is read before the piece is erased, because the pointer leads into the store.
        grant(account, {"gold", piece->row().SellPrice});
        std::erase_if(account.equipment, [&](const OwnedPiece& each) { return each.uuid == uuid; });
    }
    if (!materials) return nullptr;
    for (const std::string& id : materials->material) {
        const MaterialRow* const row = tables().Material.find(id);
        if (!row) return "HintInvalidParam";
        // One mention takes the material once and pays its price once, so several are sold by
        // naming it repeatedly.
        if (const Refusal refusal = take(account, {id})) return refusal;
        grant(account, {"gold", row->SellPrice});
    }
    return nullptr;
}
}

// The order of the ids differs between the handlers, and the fields must match it:
// upgrade_equipment starts with the piece, advance_equipment with the tower.
std::vector<Endpoint> equipmentEndpoints() {
    return {
        {"replace_equipment", Tells::Changes, replaceEquipment, {"id", "src", "dest"}},
        {"upgrade_equipment", Tells::Changes, upgradeEquipment, {"id", "tower_id", "cost"}},
        {"advance_equipment", Tells::Changes, advanceEquipment, {"tower_id", "id", "target", "cost"}},
        {"sell_material", Tells::Changes, sellMaterial, {"data", "sell_material"}},
    };
}
