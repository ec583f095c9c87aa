#pragma once
#include "base/Std.h"

#include <filesystem>

/// Brings the game's data in.
struct Module {
    /// Once, before the first scene: drops the update of an earlier version of the app, says where files are
    /// searched and reads the data. The root folder holds "res" and "build/data".
    ///
    /// Nobody can try all that an update brings. So after a run that failed the next one does without it.
    static void start(const std::filesystem::path& root);
    /// The game comes back to the screen. If it crashes there, the run has failed.
    static void enter();
    /// It leaves the screen or ends. From there the system may end it at any time.
    static void leave();
    /// This run counts as failed, as one that halts does.
    static void doubtUpdate();

    /// Reads settings and tables and forgets art that nothing uses; again after an update, so that it counts
    /// at once.
    static void readData(bool withUpdate = true);
};
