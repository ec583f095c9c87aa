#include "src/battle/monsters/BossBehaviour.h"

#include "src/battle/monsters/Monster.h"

Ref<BossBehaviour> BossBehaviour::create(Monster& monster) {
    switch (monster.species.boss) {
    case BossKind::Bear: return createBear(monster);
    case BossKind::Centipede: return createCentipede(monster);
    case BossKind::Pharaoh: return createPharaoh(monster);
    case BossKind::SnowDespot: return make<BossBehaviour>(monster);
    case BossKind::None: break;
    }
    return nullptr;
}

void BossBehaviour::play(const std::string& animation, Direction direction, std::function<void()> onEnd,
                         std::function<void()> onEffect) {
    // It may die meanwhile, and its behaviour with it.
    const auto ifAlive = [this](std::function<void()> call) {
        return [self = Ref(this), call = std::move(call)] {
            if (call && self->mBoss.alive()) call();
        };
    };
    mBoss.mDisplay->playAnimation(animation, direction, ifAlive(std::move(onEnd)),
                                  ifAlive(std::move(onEffect)));
    mAnimation = mBoss.mDisplay->animation();
}

bool BossBehaviour::isDisturbed() const { return mBoss.mDisplay->animation() != mAnimation; }

void BossBehaviour::approach(MapPoint place, double seconds) {
    if (!mBoss.canMove(1)) return;
    const auto step = float(mBoss.stats().mCurrentSpeed * seconds);
    const auto nearer = [step](float from, float to) { return from + std::clamp(to - from, -step, step); };
    const MapPoint from = mBoss.getPosition();
    mBoss.setAllPosition({nearer(from.x, place.x), nearer(from.y, place.y)});
}

Direction BossBehaviour::towards(MapPoint place) const {
    return place.x > mBoss.getPosition().x ? Direction::Right : Direction::Left;
}
