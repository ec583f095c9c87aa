/*
 * Checks that a Late callback runs only while its owner is on the running scene, not before the
 * owner is added, after it is removed or once its scene is being replaced.
 */
#include "engine/Late.h"
#include "tests/engine/Headless.h"

TEST_F(Headless, WhatIsLateMissesWhoeverHasLeft) {
    int heard = 0;
    const auto hears = [&](const Ref<Node>& owner) {
        heard = 0;
        Late<int>{*owner, [&](int value) { heard += value; }}(1);
        return heard == 1;
    };
    const auto screen = stage(), part = make<Node>();
    EXPECT_FALSE(hears(part));
    screen->add(part);
    EXPECT_TRUE(hears(part));

    std::optional<Ref<Node>> gone = make<Node>();
    screen->add(*gone);
    const Late<> late{**gone, [&] { ++heard; }};
    late();
    EXPECT_EQ(heard, 2);
    (*gone)->remove();
    // With the scene's hold gone as well, this drops the last reference, so late outlives its
    // owner.
    gone.reset();
    steps(1);
    late();
    EXPECT_EQ(heard, 2);

    engine().director.replace(makeLayer(), 0.5);
    EXPECT_FALSE(hears(part)) << "the old scene only fades";
}
