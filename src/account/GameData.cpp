#include "src/account/GameData.h"

#include "base/Json.h"

namespace {
/// Says how many there are now.
int count(std::vector<IdCount>& list, const std::string& id) {
    const auto known = std::ranges::find(list, id, &IdCount::id);
    return ++(known == list.end() ? list.emplace_back(id, 0) : *known).num;
}

Json listOf(const std::vector<IdCount>& counts) {
    Json list = Json::array();
    for (const IdCount& each : counts) list.push_back({{"id", each.id}, {"num", each.num}});
    return list;
}
}

void GameData::init(int level, int64_t dropSeed) {
    *this = {};
    tollgate_id = level;
    germ = dropSeed;
}

void GameData::addUseProp(const std::string& tool) {
    if (count(use_props, tool) == 1) logLine(text("Use Prop:", tool));
}

TowerStatistics& GameData::tower(const std::string& number) {
    const auto known = std::ranges::find(data_statistics, number, &TowerStatistics::tower_id);
    return known != data_statistics.end() ? *known : data_statistics.emplace_back(TowerStatistics{number});
}

void GameData::addKillMonster(const std::string& towerNumber, const MonsterRow& monster) {
    const bool toFirst = towerNumber.empty() && !data_statistics.empty();
    TowerStatistics& killer = toFirst ? data_statistics[0] : tower(towerNumber.empty() ? "ZD" : towerNumber);
    count(monster.Type == MonsterType::Boss    ? killer.boss_monster
          : monster.Type == MonsterType::Elite ? killer.elite_monster
                                               : killer.normal_monster,
          monster.ID);
}

Json GameData::report() const {
    Json towers = Json::array();
    for (const TowerStatistics& each : data_statistics)
        towers.push_back({{"tower_id", each.tower_id},
                          {"use_skill", each.use_skill},
                          {"build_count", each.build_count},
                          {"sell_count", 0},
                          {"kill_obstacle", each.kill_obstacle},
                          {"lvl1", each.levels[0]},
                          {"lvl2", each.levels[1]},
                          {"lvl3", each.levels[2]},
                          {"normal_monster", listOf(each.normal_monster)},
                          {"elite_monster", listOf(each.elite_monster)},
                          {"boss_monster", listOf(each.boss_monster)}});
    Json data{{"tollgate_id", tollgate_id},
              {"germ", germ},
              {"gain_gold", gain_gold},
              {"remain_hp", remain_hp},
              {"remain_ts", remain_ts},
              {"jelly_remain", jelly_remain},
              {"jelly_consume_count", jelly_consume_count},
              {"obstacle_clear", obstacle_clear},
              {"fever_use", fever_use},
              {"next_wave", next_wave},
              {"con_kill", con_kill},
              {"miss_mon", miss_mon},
              {"use_props", listOf(use_props)},
              {"data_statistics", towers}};
    if (!gain_star.empty()) data["gain_star"] = gain_star;
    if (!addition.empty()) data["addition"] = addition;
    if (gain_score) data["gain_score"] = *gain_score;
    if (enddless_tollgate_count) data["enddless_tollgate_count"] = *enddless_tollgate_count;
    if (!bear.empty()) data["bear"] = bear;
    if (ckp) data["ckp"] = *ckp;
    return {{"success", success}, {"data", data}};
}

void GameData::setTollgateRank(const Json& list) { tollgateRank = read<std::vector<RankEntry>>(list); }
