#include "src/battle/pvp/PVPControl.h"

namespace {
constexpr int END = 1;
constexpr double SECONDS_TO_END = 3;
}

PVPControl::PVPControl(const PVPData& from) : data(from), random(from.seed) {
    field->setPosition(MapPoint::mapOrigin());
    bullets.layer->setPosition(Point{} - MapPoint::mapOrigin());
    field->add(ground, -1);
    field->add(bullets.layer, 2000); // units lie between them, the lowest on the screen in front
    field->add(effects, 2001);
    field->onUpdate([this](double) { takeTurns(); });
}

PVPControl::~PVPControl() { field->remove(); }

void PVPControl::start() {
    mStarted = true;
    for (const PVPPlayerMng* side : {&enemy, &player}) side->each([](PVPPlayer& unit) { unit.beginFight(); });
}

void PVPControl::takeTurns() {
    for (std::vector<Ref<PVPPlayer>> left = std::exchange(mWaiting, {}); !left.empty(); left.pop_back()) {
        std::swap(left.back(), left[size_t(random.range(0, int64_t(left.size()) - 1))]);
        left.back()->takeTurn();
    }
}

void PVPControl::result(bool win) {
    if (mEnded) return;
    mStarted = false;
    field->stopAction(END);
    field->run(sequence(delay(SECONDS_TO_END), call([this, win] {
                            mEnded = true;
                            if (onEnd) onEnd(win);
                        })),
               END);
    for (const PVPPlayerMng* side : {&player, &enemy}) side->each([](PVPPlayer& unit) { unit.endFight(); });
}
