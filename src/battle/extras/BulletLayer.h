#pragma once
#include "engine/Node.h"

/// What flies or flashes over the field for a moment: projectiles, beams, hit effects.
class BulletLayer {
public:
    const Ref<Node> layer = make<Node>(); ///< in window points

    /// Holds all that is there now; later arrivals move.
    void pause() { layer->pauseTree(); }
    void resume() { layer->resumeTree(); }

    /// Adds something where it stands, and moves it to a place. There it goes, and calls back.
    void fly(const Ref<Node>& thing, Point to, double secondsPerCell, std::function<void()> arrived);
    /// The same with an effect, which may turn towards the place.
    void createBulletToPointWithName(const std::string& effect, Point from, Point to, double secondsPerCell,
                                     bool rotate, std::function<void()> arrived);
    /// A beam, which is drawn a cell long, leads from one point to another. After so many seconds, or at the
    /// end of its animation, it goes and calls back.
    void drawLine(const std::string& effect, Point from, Point to, std::optional<double> seconds,
                  std::function<void()> arrived);
};
