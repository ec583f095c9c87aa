#pragma once
#include "base/Record.h"
#include "tables/MonsterTables.h"

/// How a battle ended.
enum class BattleEnd { Lost = -1, Finished, Quit, Restarted };

/// So many of a thing.
struct IdCount {
    std::string id;
    int num;
};

/// What the towers of one number did in a battle.
struct TowerStatistics {
    std::string tower_id;
    int use_skill = 0, build_count = 0, kill_obstacle = 0;
    std::array<int, 3> levels{}; ///< how many stood at each build level in the end
    std::vector<IdCount> normal_monster = {}, elite_monster = {}, boss_monster = {}; ///< kills
};

/// What is reported of the battle that was entered last. It stays until the next one, so that a report that
/// failed can be sent again.
struct GameData {
    /// Begins the record of a new battle.
    void init(int level, int64_t dropSeed);

    BattleEnd success = BattleEnd::Finished;
    int tollgate_id = 0;
    int64_t germ = 0;            ///< seed of the drops
    int gain_gold = 1;           ///< money of the level, once it is won
    int remain_hp = 0;           ///< life of the goal
    int remain_ts = 0;           ///< seconds on the clock
    int jelly_remain = 0;        ///< battle gold in hand,
    int jelly_consume_count = 0; ///< and spent on towers
    int obstacle_clear = 0;      ///< percent of the obstacles
    int fever_use = 0;
    int next_wave = 0;                 ///< waves called early for gold
    int con_kill = 0;                  ///< longest kill streak
    std::vector<std::string> miss_mon; ///< monsters that reached the goal
    std::vector<IdCount> use_props;    ///< tools
    std::vector<TowerStatistics> data_statistics;
    /// Flags of the three stars and bonus objectives; 0 is earned. The others are reported only when they are
    /// known.
    std::vector<int> gain_star, addition;
    std::optional<int> gain_score, enddless_tollgate_count; ///< the last is the endless wave that was reached
    std::string bear;       ///< the bonus monster that a kill streak has called,
    std::optional<int> ckp; ///< and how long the streak was

    void addUseProp(const std::string& tool);
    /// The entry of a tower number: tower("T0101").build_count++.
    TowerStatistics& tower(const std::string& number);
    /// The number is "ZD" for bombs and for what lasts on monsters. It is empty for tools, whose kills go to
    /// the first tower.
    void addKillMonster(const std::string& towerNumber, const MonsterRow& monster);

    /// All of it, for Endpoints::gameEnd.
    Json report() const;

    /// The best players of the level, from the reply to the report.
    struct RankEntry {
        std::string dis_name = field("dis_name");
        int score = field("score");
        std::string avtar = field("avtar", "");
        int icon = field("icon", 1);
        int64_t uin = field("uin", int64_t(0));
    };
    std::vector<RankEntry> tollgateRank;
    void setTollgateRank(const Json& list);
};
