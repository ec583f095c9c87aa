#pragma once
#include "engine/Layout.h"
#include "src/battle/pvp/PVPControl.h"

/// What is seen of a battle of legions besides the fighters: whose they are, how much life each side has left
/// and which lords have fallen. The player can let it run at double speed.
class PVPGameUI {
public:
    explicit PVPGameUI(const PVPControl& battle);

    const Ref<Layout> layer;
    /// Where the lord of an army begins.
    MapPoint place(PvpSide side, int army) const;

private:
    void showSide(const PVPPlayerMng& side);
    void setSpeed(int speed);

    const PVPControl& mBattle;
};
