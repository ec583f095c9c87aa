#include "src/battle/monsters/NormalDrop.h"

#include "engine/Sprite.h"
#include "src/battle/Battle.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/common/Effects.h"

namespace {
Ref<Armature> closedBox() {
    const auto box = loadArmature("Eff/UI/eff_box_prompt/eff_box_prompt.ExportJson");
    box->play(0);
    box->setScale(0.75f);
    return box;
}
}

NormalDrop::NormalDrop(Battle& battle) : mBattle(battle), mOwed(std::max(battle.entry.cnt, 0)) {}

void NormalDrop::addDrop(Loot loot, MapPoint place) {
    ++mOwed;
    drop(loot, place);
}

void NormalDrop::dropBox(MapPoint place, std::function<void()> done) {
    if (mOwed == 0) return done();
    mDone = std::move(done);
    for (int i = 0; i < mBattle.entry.cnt; ++i) drop(Loot::Box, place);
}

void NormalDrop::showChest(MapPoint place) {
    const auto chest = closedBox();
    chest->onMovement(removeAtEnd);
    chest->setPosition(place.inMapLayer());
    mBattle.monsters->mLayer->add(chest);
    ++mCollected;
}

void NormalDrop::drop(Loot loot, MapPoint place) {
    Ref<Node> treasure;
    if (loot == Loot::Coin || loot == Loot::Gem) {
        engine().frames.load("ui/Nshop.plist");
        treasure = make<Sprite>(loot == Loot::Coin ? "shopIconGold_L.png" : "shopIconDiamond_N.png");
        treasure->setScale(0.6f);
    } else {
        treasure = closedBox();
    }
    const auto aside = [] { return float(engine().looks.range(-int(CELL / 2), int(CELL / 2))); };
    treasure->setPosition(place.inMapLayer() + Point{aside(), aside()});
    treasure->run(sequence(delay(1), call([this, node = treasure.get()] { getDrop(*node); })));
    mBattle.monsters->mLayer->add(treasure);
    mTreasures.push_back(treasure);
}

bool NormalDrop::collect(MapPoint touched) {
    const std::vector<Ref<Node>> treasures = mTreasures;
    for (const Ref<Node>& treasure : treasures) {
        const Size size = treasure->size();
        const Point away = touched.inMapLayer() - treasure->position();
        if (std::abs(away.x) <= size.width / 2 && std::abs(away.y) <= size.height / 2) getDrop(*treasure);
    }
    return !treasures.empty();
}

void NormalDrop::getDrop(Node& treasure) {
    treasure.stopActions();
    std::erase(mTreasures, &treasure);
    const Point counter = mCounter ? mCounter->windowPosition() : Point{engine().window().width, 0};
    treasure.run(sequence(moveTo(1, mBattle.monsters->mLayer->fromWindow(counter)), call([this] {
                              ++mCollected;
                              if (--mOwed == 0 && mDone) std::exchange(mDone, {})();
                          }),
                          removeNode()));
}
