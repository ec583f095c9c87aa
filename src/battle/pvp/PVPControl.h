#pragma once
#include "base/Random.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/pvp/PVPData.h"
#include "src/battle/pvp/PVPPlayerMng.h"

/// One battle of two legions. It owns both, and all that they fight with. Once it has begun it runs by itself
/// until one side has fallen.
class PVPControl : public Object {
public:
    explicit PVPControl(const PVPData& data);

    const PVPData data;
    Random random; ///< for all rules

    // --- Layers, from below; they hang in `field`, in map points --------------------------------------

    const Ref<Node> field = make<Node>();
    const Ref<Node> ground = make<Node>(); ///< under all who walk
    BulletLayer bullets;
    const Ref<Node> effects = make<Node>(); ///< of those who have fallen

    // ---------------------------------------------------------------------------------------------------

    PVPPlayerMng player{*this, PvpSide::Player, data.self}, enemy{*this, PvpSide::Enemy, data.enemy};

    void start();
    /// Units that strike in the same step do so in an order that is drawn each time, so that neither side is
    /// always first.
    void wantsTurn(PVPPlayer& unit) { mWaiting.emplace_back(&unit); }
    bool isStart() const { return mStarted; }
    /// A side has fallen. For a while what still flies may turn a victory into a defeat.
    void result(bool win);
    /// Told once, some seconds later.
    std::function<void(bool win)> onEnd;

private:
    ~PVPControl() override;

    void takeTurns();

    std::vector<Ref<PVPPlayer>> mWaiting;
    bool mStarted = false, mEnded = false;
};
