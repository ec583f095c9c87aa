#include "src/battle/Fate.h"

#include "tables/Tables.h"

std::vector<StatChange> bondChanges(const FateRow& bond) {
    static const std::map<std::string_view, std::vector<double TowerStats::*>> STATS = {
        {"hp", {&TowerStats::hp}},     {"atk", {&TowerStats::pAtt, &TowerStats::mAtt}},
        {"pDef", {&TowerStats::pDef}}, {"mDef", {&TowerStats::mDef}},
        {"spd", {&TowerStats::speed}}, {"hit", {&TowerStats::hit}},
        {"crit", {&TowerStats::crit}},
    };
    std::vector<StatChange> changes;
    for (size_t i = 0; i < 2; ++i)
        if (const auto stats = STATS.find(bond.Prop[i]); stats != STATS.end())
            for (const auto stat : stats->second) changes.push_back({stat, 1 + bond.Number[i] / 100});
    return changes;
}

std::vector<const FateRow*> armyBonds(const TowerRow& lord, const std::set<std::string>& active) {
    std::vector<const FateRow*> bonds;
    for (const std::string& bond : lord.Fate) {
        if (bond.size() < 2 || !active.contains(bond)) break;
        bonds.push_back(&tables().fateCsv.at(bond));
    }
    return bonds;
}
