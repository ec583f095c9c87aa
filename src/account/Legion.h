#pragma once
#include "src/account/LordRecord.h"

/// A player as the ladder shows one.
struct PvpUserRecord {
    int64_t uin = field("uin", int64_t(0));
    int rank = field("rank", 0);
    int pvp_atk = field("pvp_atk", 0); ///< battle power
    std::string dis_name = field("dis_name", "");
    int icon = field("icon", 1);
    std::string avtar = field("avtar", ""); ///< address of a picture
    std::vector<LordRecord> formation = field("formation", std::vector<LordRecord>()); ///< who fights
    // These are known of the player alone:
    int merit_point = field("merit_point", 0);
    int daily_times = field("daily_times", 0); ///< challenges left today
    bool is_reward_ready = field("is_reward_ready", false);
};

/// The player's armies and place on the ladder.
struct Legion {
    PvpUserRecord mPvpPlayerData = read<PvpUserRecord>(noFields());
    int mDaily_pvp_rank = 0;                   ///< that the daily reward is paid for
    std::map<int, PvpUserRecord> mPvpTop3Data; ///< by rank
    std::vector<PvpUserRecord> mPvpEnemyData;  ///< who can be challenged
    std::vector<LordRecord> mLordTeam;         ///< by position
    std::map<std::string, LordRecord> lords;   ///< all, by id

    /// The id of a lord whose army can rise a level now; empty when there is none.
    std::string getPvpLvlIndex() const;

    // --- Sections of replies ---------------------------------------------------------------------------

    /// The whole reply about the ladder.
    void initPvpPlayerData(const Json& reply);
    void initPvpTop3Data(const Json& list);
    void initPvpEnemyData(const Json& list);
    void initPvpEnemyInfo(const Json& section);
    void updateLords(const Json& list);
    void updateLordStatus(const Json& levels);

private:
    /// An army of the team, known before the ladder has been asked for.
    struct CorpsInfo {
        std::string id = field("id"), no = field("no");
        int lvl = field("lvl");
    };
    std::vector<CorpsInfo> mPvpEnemyInfo;
};
