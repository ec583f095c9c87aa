#include "src/battle/extras/BulletLayer.h"

#include "base/Require.h"
#include "src/battle/Aim.h"
#include "src/battle/Points.h"
#include "src/frame/Effects.h"

void BulletLayer::fly(const Ref<Node>& thing, Point to, double secondsPerCell,
                      std::function<void()> arrived) {
    layer->add(thing);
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
