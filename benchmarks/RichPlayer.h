#pragma once
#include "src/account/PlayerAccount.h"

/// What a login brings somebody who has everything.
inline Json everything() {
    Json heroes = Json::array(), team = Json::array(), bag = Json::array(), levels = Json::array();
    for (int type = 1; type <= 15; ++type) {
        Json worn = Json::array();
        for (int slot = 1; slot <= 3; ++slot)
            worn.push_back({{text(type, 'w', slot), {equipID(type, slot, 10, 1), 496100}}});
        heroes.push_back({{"id", text(type)}, {"no", towerID(type, 10)}, {"lvl", 60}, {"equipment", worn}});
        if (type <= 5) team.push_back({{"pos", type}, {"id", text(type)}});
    }
    for (const EquipRow& row : tables().EquipCsv) bag.push_back({{"bag" + row.ID, {row.ID, 5000}}});
    for (const TollgateRow& row : tables().TollgateScv)
        if (row.ID > 0 && !isEndlessLevel(row.ID) && !isEventLevel(row.ID))
            levels.push_back({{text(row.ID), {123456, 3, {0, 0, 0}, {0, 0, 0}, 3, 0}}});

    std::map<std::string, int> tools, pieces, materials;
    for (const ToolRow& row : tables().ToolCsv) tools[row.toolID] = 99;
    for (const TowerPieceRow& row : tables().TowerPieces) pieces[row.ID] = 99;
    for (const MaterialRow& row : tables().Material) materials[row.ID] = 99;
    Json tasks = Json::array(), bonds = Json::array();
    std::map<int, Json> groups;
    for (const TaskRow& row : tables().TaskCsv)
        tasks.push_back({{text(row.TaskID), {1, row.TaskSystem, 2, 1}}});
    for (const FateRow& row : tables().fateCsv) bonds.push_back(row.ID);
    for (const AchievementRow& row : tables().AchievementCsv) {
        groups[row.GroupID]["group_id"] = row.GroupID;
        groups[row.GroupID][text(row.Level)][row.AchievementID] = {9, 9, 9, 2};
    }
    Json achievements = Json::array();
    for (const auto& [id, group] : groups) achievements.push_back(group);

    return {{"tower", {{"hero", heroes}, {"select", team}}},
            {"backpack",
             {{"property", tools}, {"tower_piece", pieces}, {"material", materials}, {"equipment", bag}}},
            {"stage",
             {{"base_tollgate", levels},
              {"activity_tollgate", Json::array()},
              {"endless_tollgate", {{"max_score", 1}}}}},
            {"mission", {{"mission_list", tasks}}},
            {"achievement", achievements},
            {"fate", bonds}};
}
