#pragma once
#include "engine/Layout.h"
#include "src/battle/Battle.h"

/// The ground under everything. It hears of touches that nobody has taken, and answers them with a sign that
/// nothing can be done there.
class BackgroundLayer {
public:
    explicit BackgroundLayer(Battle& battle);
    /// The file with the ground of a world.
    static std::string picture(const std::string& mapId) {
        return text("level", mapId, "/bg/Level", mapId, "_T_Scene.png");
    }

    /// In window points. The tiles of the map lie in it.
    const Ref<Node> layer = makeLayer();

private:
    void forbid(Point touched);

    Battle& mBattle;
    Ref<Layout> mForbidden; ///< made when it is first needed
};
