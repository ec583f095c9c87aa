#pragma once
#include "tables/Lessons.h"

/// The lessons of the tutorial that the player has had, and those of the menus that are due. A lesson ends by
/// a call from the screen that it leads to.
struct GuildHelper {
    /// Notes that a lesson is over, here and on the server.
    static void setTollgateId(int id);
    /// The same for the first endless run.
    static void setGuildEndless();
    /// Whether a lesson is known, by whatever value. The other one asks for those that ended here.
    static bool isDone(int id);
    static bool getIsGuildById(int id);

    static bool needLevelUp();
    static bool needGuildTreasure();
    static bool needGuildChangeCharacter();
    static bool needGuildEquipCompose();
    static bool needGuildEquipAddExp();
    static bool needGuildInfinity(); ///< the endless mode
    static bool needGuildActivity();
    static bool needGuildPvpCorps();
    static bool needGuildPvpBattle();
    static bool needGuildEndless();
};
