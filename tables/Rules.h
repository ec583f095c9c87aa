#pragma once
#include "tables/MetaTables.h"

/// Rules that game and server share. Texts have %d where they tell one, and getMessage() fills it in.

/// Hours, by the local clock, at which things begin anew: the tries of levels, daily tasks and packs; the
/// limited shop; the merit shop, when the ranks of legions are paid.
inline constexpr int MORNING = 3, MIDNIGHT = 0, EVENING = 20;

/// Stamina comes back point by point while there is less than that, and is sold while there is less than
/// those.
inline constexpr int FULL_STAMINA = 100, STAMINA_SECONDS = 300, MOST_STAMINA = 800;
/// Hours from and to which a gift of it can be claimed.
inline constexpr std::array STAMINA_GIFTS{std::pair(12, 14), std::pair(18, 20), std::pair(21, 23)};

inline constexpr int TRIES_PRICE = 30; ///< diamonds for new tries of a level
/// Goods of the shop: what a touch on the player's gold offers.
inline constexpr const char* QUICK_GOLD = "Gold_201";

inline constexpr size_t LONGEST_NAME = 8; ///< letters
inline constexpr int PORTRAITS = 14;      ///< to choose from
inline constexpr size_t SUGGESTED_NAMES = 10;

inline constexpr size_t MOST_MAILS = 30;
inline constexpr int MAIL_DAYS = 7; ///< until a mail is thrown away

/// Score of a kill by a hero of this might. The factor grows with speed, defence and flight.
inline constexpr double MOST_KILL_FACTOR = 2;
inline double killScore(double hp, double factor, double might) {
    return std::min(factor, MOST_KILL_FACTOR) * hp * 0.1 * (1 + might / 2000);
}

/// In bytes: what players write to those who make the game.
inline constexpr size_t LONGEST_FEEDBACK = 120;

inline constexpr int LOGIN_WEEK = 7;    ///< rewards for logins that show at a time
inline constexpr int ENDLESS_BEST = 20; ///< players that the endless ranking shows

/// Of a task, a chest or an achievement.
enum class RewardState { InProgress = 1, Claimable, Claimed };

/// What any of the shops sells under this id; null when none does.
const GoodsRow* findGoods(const std::string& id);
