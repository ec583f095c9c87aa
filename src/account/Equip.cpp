#include "src/account/Equip.h"

#include "base/Json.h"
#include "base/Require.h"
#include "src/account/PlayerAccount.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"

namespace {
const EquipRow* rowOf(const std::string& id) {
    const EquipRow* row = tables().EquipCsv.find(id);
    require(row, "equipID:", id);
    return row;
}
}

Equip::Equip(const std::string& id, int experience, std::string uuid)
    : UUID(std::move(uuid)), csv(rowOf(id)), exp(experience), progress(csv->progress(experience)) {}

bool Equip::canCombine() const {
    return account().tollgate.getLastUnlock() >= OPENS_FORGE
           && ::canCombine(*csv, account().heldInputs(*this));
}

bool Equip::needShowCombineEffect() const {
    return ::needShowCombineEffect(*csv, account().heldInputs(*this));
}

std::vector<std::string> Equip::effects() const {
    std::vector<std::string> effects;
    if (!csv->Skill.empty()) effects = tables().TowerSkillCsv.at(csv->Skill).effects();
    for (const std::string& own : {csv->BulletEffectName, csv->WeaponEffectName})
        if (own.size() > 1) effects.push_back(own);
    return effects;
}

std::vector<Equip> readEquips(const Json& json) {
    std::vector<Equip> pieces;
    for (const auto& [uuid, values] : read<std::map<std::string, Json>>(json)) {
        const auto id = read<std::string>(values.at(0));
        if (tables().EquipCsv.find(id))
            pieces.emplace_back(id, read<int>(values.at(1)), uuid);
        else
            logLine("unknown equipment", uuid, id);
    }
    return pieces;
}
