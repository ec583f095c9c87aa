/*
 * Shows short-lived things on one layer node. Moving things go through fly(), which adds them,
 * moves them at an even pace and, on arrival, removes them before it calls back. drawLine()
 * instead stretches an effect between two points, waits and folds it up. The callback comes after
 * the removal in both, so it may start the next effect at once.
 */
#include "src/battle/extras/BulletLayer.h"

#include "base/Require.h"
#include "src/battle/Aim.h"
#include "src/battle/Points.h"
#include "src/common/Effects.h"

void BulletLayer::fly(const Ref<Node>& thing, Point to, double secondsPerCell,
                      std::function<void()> arrived) {
    layer->add(thing);
    // The time grows with the way: three cells at 0.2 seconds per cell take 0.6 seconds.
    thing->run(sequence(moveTo(distance(thing->position(), to) / CELL * secondsPerCell, to),
                        call([thing = thing.get(), arrived = std::move(arrived)] {
                            thing->remove();
                            arrived();
                        })));
}

void BulletLayer::createBulletToPointWithName(const std::string& effect, Point from, Point to,
                                              double secondsPerCell, bool rotate,
                                              std::function<void()> arrived) {
    const auto bullet = createCCSEffect(effect);
    require(bullet.get(), "eff is nil");
    bullet->setPosition(from);
    if (rotate) bullet->setRotation(countAngleForUp(from, to));
    fly(bullet, to, secondsPerCell, std::move(arrived));
}

void BulletLayer::drawLine(const std::string& effect, Point from, Point to, std::optional<double> seconds,
                           std::function<void()> arrived) {
    constexpr double THINNING = 0.1;
    const auto line = createCCSEffect(effect);
    require(line.get(), "eff is nil");
    // The effect is one cell long at scale 1, so its length in cells serves as the scale.
    const float length = distance(from, to) / CELL;
    const double whole = seconds.value_or(line->duration(line->current()));
    line->setAnchor({0.5f, 0});
    line->setPosition(from);
    line->setRotation(countAngleForUp(from, to));
    line->setScale(1, length);
    // The beam narrows to nothing in its last 0.1 seconds. With 0.5 in all it stands for 0.4
    // first; with 0.06 it has no delay and narrows over the whole 0.06.
    line->run(sequence(delay(std::max(whole - THINNING, 0.0)), scaleTo(std::min(whole, THINNING), 0, length),
                       call([line = line.get(), arrived = std::move(arrived)] {
                           line->remove();
                           arrived();
                       })));
    layer->add(line);
}
