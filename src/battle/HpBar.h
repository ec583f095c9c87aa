#pragma once
#include "engine/Layout.h"

/// The small bar over a monster, an obstacle or a sealed tower: its life, with a yellow tail that shrinks
/// after a loss. It hides by itself some time after the last change, and at full life at once.
struct HpBar : Layout {
    /// 1 is full, 0 empty.
    void setHp(float fraction);
    double seconds = 3; ///< until it hides

private:
    friend Ref<HpBar> createBar();
    Node& GreenBar = member("GreenBar");
    Node& YellowBar = member("YellowBar");
    float mLast = 1;
    bool mPlain = false;
};

/// Hidden until the first loss.
Ref<HpBar> createHpBar();
/// For a road zone that runs out: without the tail, and hidden by nothing but a full bar.
Ref<HpBar> createBar();
