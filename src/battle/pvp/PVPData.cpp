#include "src/battle/pvp/PVPData.h"

#include "base/Json.h"
#include "src/battle/Fate.h"
#include "tables/Tables.h"

TowerRecord PvpFormationEntry::lord() const {
    // In the place of what he has not got, or what only a newer game knows.
    const auto& base = tables().TowerCsv.at(lord_no).BaseEquip;
    std::array<Equip, 3> worn{Equip(base[0]), Equip(base[1]), Equip(base[2])};
    for (const Piece& piece : lord_equip) {
        if (!tables().EquipCsv.find(piece.no)) continue;
        const Equip equip(piece.no, piece.exp);
        worn.at(size_t(equip.csv->Slot) - 1) = equip;
    }
    return {lord_no, lord_lvl, worn};
}

TowerRecord PvpFormationEntry::soldier() const {
    const CorpsEquipRow& worn = corpsEquip(tables().Corps.at(lord_no).Type, corps_level);
    return {lord_no, corps_level, {Equip(worn.BaseWeapon), Equip(worn.BaseOffWeapon), Equip(worn.BaseHat)}};
}

namespace {
constexpr int MOST_SOLDIERS = 100; ///< of an army: ten times as many as any has

PvpBattleSide readSide(const Json& json, const char* name) {
    auto side = read<PvpBattleSide>(json);
    if (side.formation.size() != 5) throw std::runtime_error(text(name, " number is not five"));
    const std::set<std::string> active(side.fate.begin(), side.fate.end());
    for (PvpFormationEntry& army : side.formation) {
        if (army.corps_soldier_count_max > MOST_SOLDIERS)
            throw std::runtime_error(text(name, " has more soldiers than the field can hold"));
        army.fate = armyBonds(tables().TowerCsv.at(army.lord_no), active);
    }
    return side;
}
}

PVPData::PVPData(const Json& reply)
    : self(readSide(reply.at("self"), "player")), enemy(readSide(reply.at("enemy"), "enemy")) {}
