#pragma once
#include "tables/MetaTables.h"

/// Rules that game and server share.

/// Stamina comes back point by point while there is less than that, and is sold while there is less than
/// those.
inline constexpr int FULL_STAMINA = 100, STAMINA_SECONDS = 300, MOST_STAMINA = 800;

/// In bytes: what players write to those who make the game.
inline constexpr size_t LONGEST_FEEDBACK = 120;

/// Of a task, a chest or an achievement.
enum class RewardState { InProgress = 1, Claimable, Claimed };

/// What any of the shops sells under this id; null when none does.
const GoodsRow* findGoods(const std::string& id);
