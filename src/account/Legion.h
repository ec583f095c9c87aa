#pragma once
#include "src/account/LordRecord.h"

/// A player as the ladder shows one.
struct PvpUserRecord {
    int64_t uin = field("uin", int64_t(0));
    int rank = field("rank", 0);
    int pvp_atk = field("pvp_atk", 0); ///< might
    std::string dis_name = field("dis_name", "");
    int icon = field("icon", 1);
    std::string avtar = field("avtar", ""); ///< address of a picture
    std::vector<LordRecord> formation = readLords(field("formation", Json::array())); ///< who fights
    // These are known of the player alone:
    int merit_point = field("merit_point", 0);
    int daily_times = field("daily_times", 0); ///< challenges left today
    bool is_reward_ready = field("is_reward_ready", false);
};

/// Something that merit buys.
struct MeritOffer {
    std::string type_id = field("type_id"); ///< by which it is bought
    std::string id = field("id");
    int price = field("price");
    int count = field("count"); ///< 0 once it is sold
};

/// The player's armies and place on the ladder.
struct Legion {
    PvpUserRecord mPvpPlayerData = read<PvpUserRecord>(noFields());
    int mDaily_pvp_rank = 0;                   ///< the place that the daily reward is paid for
    std::map<int, PvpUserRecord> mPvpTop3Data; ///< by rank
    std::vector<PvpUserRecord> mPvpEnemyData;  ///< who can be challenged
    std::map<std::string, LordRecord> lords;   ///< all, by id
    /// Whether the ladder has to be asked for anew, since something may have changed there.
    bool mUpdateFlag = true;

    /// The five who fight, by position.
    std::vector<const LordRecord*> getMainLordTeam() const;
    /// An army, by the lord who leads it.
    struct CorpsInfo {
        std::string id = field("id"), no = field("no");
        Level lvl = field("lvl");
    };
    /// The armies of the five, also before the ladder has been asked for.
    std::vector<CorpsInfo> getMainCorps() const;

    std::vector<MeritOffer> mMeritOffers;
    /// Whether there are none, or new ones have come since.
    bool areOffersOld() const;

    // --- Sections of replies ---------------------------------------------------------------------------

    /// The whole reply about the ladder.
    void initPvpPlayerData(const Json& reply);
    void initPvpTop3Data(const Json& list);
    void initPvpEnemyData(const Json& list);
    void initPvpEnemyInfo(const Json& section);
    void updateLords(const Json& list);
    void updateLordStatus(const Json& levels);
    void updateCorpsShop(const Json& list);
    /// How many are left today. They come when the ladder has something new, too.
    void updateChallenges(const Json& left);

private:
    std::vector<std::string> mLordTeam;   ///< ids
    std::vector<CorpsInfo> mPvpEnemyInfo; ///< the team's, until the ladder has told more
    int64_t mOffersEnd = 0;               ///< when new ones come
};

/// From 1 on. In the evening ranks are paid, and the merit shop has new offers.
int secondsToEvening();
