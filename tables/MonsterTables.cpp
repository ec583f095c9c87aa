/*
 * Works out monster values for a level and selects monsters from the tables for the handbook and
 * endless runs. The lists hold pointers to the table rows, not copies.
 */
#include "tables/Tables.h"

namespace {
/// The little extra keeps whole results whole.
int grown(int base, double perLevel, int level) {
    // 100 with 0.15 a level comes out just below 115 at level 1, and floor alone would make it
    // 114.
    return int(std::floor(base * (1 + perLevel * level) + 1e-6));
}
}

int MonsterRow::hp(int level) const { return grown(HP, HPperLevel, level); }
int MonsterRow::dodge(int level) const { return grown(DdgLevel, DdgLevelPerLevel, level); }

std::vector<const MonsterSkillRow*> MonsterRow::skills() const {
    std::vector<const MonsterSkillRow*> rows;
    for (const std::string& id : splitList(Skill)) rows.push_back(&tables().MonsterSkillCsv.at(id));
    return rows;
}

// Level 0 gives 12.5, and from level 15 on the speed stays at 200. Dividing by 2.0 keeps the half.
double monsterSpeed(int level) { return std::clamp(25 * level + 25, 0, 400) / 2.0; }

std::vector<std::vector<const MonsterRow*>> monsterFamilies() {
    std::vector<const MonsterRow*> listed;
    for (const MonsterRow& monster : tables().MonsterCsv)
        if (monster.IsAtlas) listed.push_back(&monster);
    std::ranges::stable_sort(listed, {}, &MonsterRow::Queue);

    std::vector<std::vector<const MonsterRow*>> families;
    for (const MonsterRow* monster : listed) {
        // Only neighbours are compared, so a family whose Queue numbers are interrupted by another
        // Class would end up as two.
        if (families.empty() || families.back().back()->Class != monster->Class) families.emplace_back();
        families.back().push_back(monster);
    }
    return families;
}

std::vector<const MonsterRow*> endlessPool(std::string_view kind, int tier) {
    // The whole column must match, closing semicolon included: "Elite;2;" for kind "Elite" and
    // tier 2.
    const std::string pool = text(kind, ';', tier, ';');
    std::vector<const MonsterRow*> monsters;
    for (const MonsterRow& monster : tables().MonsterCsv)
        if (monster.InfType == pool) monsters.push_back(&monster);
    return monsters;
}

std::string armatureFile(std::string_view folder, std::string_view name) {
    return text(folder, folder.ends_with('/') ? "" : "/", name, ".ExportJson");
}
