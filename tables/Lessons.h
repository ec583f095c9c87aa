#pragma once
#include "base/Text.h"

/// What the tutorial has taught. Game and server keep it for the player under the same keys, and either may
/// note a lesson as had: the game when a screen ends it, the server when the player does what it is about.
namespace Lessons {
/// Lessons of the menus; those of battles have the numbers of their levels.
enum Step {
    LevelUp = 1002,
    Treasure,
    ChangeCharacter,
    LoginReward,
    EquipCompose,
    EquipAddExp,
    Endless,
    Activity,
    PvpCorps,
    PvpBattle,
};
inline constexpr auto FIRST_ENDLESS_RUN = "Endless";
/// The server's mark that the player has won far enough for it, which is this level.
inline constexpr auto READY_FOR_ENDLESS = "mMainStage";
inline constexpr int READIES_FOR_ENDLESS = 4;

inline std::string keyOf(int lesson) { return text("Tollgate", lesson); }
/// Whether the game may note something under this key.
inline bool isKey(std::string_view key) { return key == FIRST_ENDLESS_RUN || key.starts_with("Tollgate"); }
}
