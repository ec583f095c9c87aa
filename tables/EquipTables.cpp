/*
 * Works out equipment IDs, levels and what can be combined from the rows of EquipCsv and EquipExp.
 * The combining checks start from the worn piece's targets() and ask the caller's HeldInputs how
 * many of each input there are.
 */
#include "tables/Tables.h"

std::vector<const EquipRow*> EquipRow::targets() const {
    std::vector<const EquipRow*> rows;
    for (const std::string& id : splitList(NextEquip)) rows.push_back(&tables().EquipCsv.at(id));
    return rows;
}

const EquipRow& EquipRow::oneStarUp() const {
    std::string id = ID;
    // Raises the digit after the "S": "1B2S3T1" becomes "1B2S4T1". If no such row exists, the
    // piece itself is returned.
    ++id[id.find('S') + 1];
    const EquipRow* row = tables().EquipCsv.find(id);
    return row ? *row : *this;
}

EquipProgress EquipRow::progress(int experience) const {
    const auto& levels = tables().EquipExp;
    // TotalExp is where a level ends. With totals of 100 and 250, experience 120 passes level 1
    // and stops at level 2, 20 into it.
    int level = 1;
    while (level <= MaxLevel && experience >= levels.at(level).TotalExp) ++level;
    if (level > MaxLevel) return {MaxLevel, experience, levels.at(MaxLevel).ExpRequired};
    return {level, experience - equipExperience(level), levels.at(level).ExpRequired};
}

std::string weaponAnimation(bool doubleAttack, std::string_view direction, int buildLevel) {
    return text(doubleAttack ? "DoubleAttack" : "BasicAttack", direction, '_', buildLevel);
}

std::string equipID(int type, int slot, int step, int branch) {
    // Star s has s steps.
    int star = 1;
    // Step 6 loses 1, then 2, and ends as step 3 of star 3, hence the ending "_2". The cap of 10
    // is 1+2+3+4, the last step of star 4.
    for (step = std::min(step, 10); step > star; ++star) step -= star;
    // The branch counts only from star 3 on; lower stars have "T1".
    const std::string id = text(type, 'B', slot, 'S', star, 'T', star < 3 ? 1 : branch);
    return step > 1 ? text(id, '_', step - 1) : id;
}

const EquipRow* shardEquip(std::string_view shardID) {
    if (!shardID.ends_with("_pi")) return nullptr;
    shardID.remove_suffix(3);
    return tables().EquipCsv.find(shardID);
}

PackedEquip unpackEquip(std::string_view entry) {
    const size_t mark = entry.find('L');
    // Without an "L" the entry is a bare ID at level 1; "1B2S3T1L5" is level 5.
    if (mark == entry.npos) return {std::string(entry), 1};
    return {std::string(entry.substr(0, mark)), int(toNumber(entry.substr(mark + 1)).value_or(1))};
}

// A level begins where the one before it ends, and level 1 at 0.
int equipExperience(int level) { return level < 2 ? 0 : tables().EquipExp.at(level - 1).TotalExp; }

int experienceRoom(int experience, int towerLevel) {
    return std::max(0, equipExperience(towerLevel) - experience);
}

bool holdsInputs(const EquipRow& target, const HeldInputs& held) {
    const auto isHeld = [&](const EquipInput& input) { return !input.count || held(input) >= input.count; };
    // The first input is not looked at here; canMake goes through all of them.
    return isHeld(target.inputs[1]) && isHeld(target.inputs[2]);
}

bool canCombine(const EquipRow& worn, const HeldInputs& held) {
    const std::vector<const EquipRow*> targets = worn.targets();
    // Only the first target counts here, whereas needShowCombineEffect accepts any.
    return !targets.empty() && holdsInputs(*targets[0], held);
}

namespace {
/// Each piece to make counts what is held afresh, and the worn piece for one of its kind.
bool canMake(const EquipRow& target, const EquipRow& worn, const HeldInputs& held) {
    // A piece without a first input cannot be made, which also ends the recursion.
    if (!target.inputs[0].count) return false;
    // Starting at -1 credits the worn piece: if two of its kind are needed, one held is enough.
    std::map<std::string_view, int> needed{{worn.ID, -1}};
    for (const EquipInput& input : target.inputs) {
        // Adding up by ID keeps two inputs of the same kind from both counting the same held
        // pieces.
        if (!input.count || (needed[input.id] += input.count) <= held(input)) continue;
        const EquipRow* missing = tables().EquipCsv.find(input.id);
        if (!missing || !canMake(*missing, worn, held)) return false;
    }
    return true;
}
}

bool needShowCombineEffect(const EquipRow& worn, const HeldInputs& held) {
    return std::ranges::any_of(worn.targets(),
                               [&](const EquipRow* target) { return canMake(*target, worn, held); });
}
