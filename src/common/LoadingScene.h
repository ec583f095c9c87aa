#pragma once
#include "engine/Node.h"

#include <set>

/// The way into the main menu, the world map and every battle. Whoever leads there first queues what the next
/// scene needs; while that is loaded, a bear keeps the player company:
///
///     LoadingScene::loadPlist("ui/LevelMap.plist");
///     LoadingScene::start(map, [=] { map->show(); });
struct LoadingScene {
    /// Queues what most screens need, once at the start of the program. It stays loaded.
    static void loadShared();
    static void loadPlist(const std::string& atlas);
    /// Queues an armature file.
    static void loadCCS(const std::string& file);
    /// Queues a step that builds the next scene. They are taken one by one when all files are there, so that
    /// the bear keeps moving.
    static void addFunc(std::function<void()> step);
    /// Queues the art of a world unless the device has it. Worlds are named in their order, from 1 on.
    static void downLoad(int world);

    enum class Target { Screen, Battle }; ///< touches ripple on screens only
    /// Fades over to a scene that is not running yet: at once if nothing is queued. onShown is called when
    /// the fade has begun, with the old scene still on stage.
    static void start(const Ref<Node>& target, std::function<void()> onShown = {},
                      Target kind = Target::Screen);

    /// Names the atlases that stay loaded because the battle team wears what is in them. Whoever knows the
    /// team sets this.
    static inline std::function<std::set<std::string>()> teamAtlases = [] { return std::set<std::string>(); };
};
