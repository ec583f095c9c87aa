#include "engine/Button.h"
#include "tests/engine/Headless.h"

using testing::ElementsAre;

class TouchTest : public Headless {
protected:
    std::vector<std::string> heard;

    /// A node that writes down what it hears and answers `claim`.
    Ref<Node> listener(const std::string& name, Claim claim, Node* parent = nullptr, double z = 0) {
        auto node = make<Node>();
        const auto note = [this, name](const char* what) {
            return [this, name, what](const Touch&) { heard.push_back(name + what); };
        };
        node->setTouch({.began = [=, this](const Touch&) { return heard.push_back(name), claim; },
                        .moved = note(" moved"),
                        .ended = note(" ended"),
                        .cancelled = note(" cancelled")});
        (parent ? *parent : engine().director.scene()).add(node, z);
        return node;
    }
    std::vector<std::string> tap() {
        heard.clear();
        engine().touches.began(0, {10, 10});
        engine().touches.ended(0, {10, 10});
        return heard;
    }
};

TEST_F(TouchTest, TopmostIsAskedFirst) {
    auto low = listener("low", Claim::Ignore);
    auto high = listener("high", Claim::Ignore, nullptr, 5);
    listener("child", Claim::Ignore, high.get());
    listener("behind", Claim::Ignore, high.get(), -1);
    EXPECT_THAT(tap(), ElementsAre("child", "high", "behind", "low"));
    high->setVisible(false);
    EXPECT_THAT(tap(), ElementsAre("low"));
}

TEST_F(TouchTest, TakersKeepFollowersShare) {
    listener("never", Claim::Take);
    auto taker = listener("taker", Claim::Take);
    auto ripple = listener("ripple", Claim::Follow);
    engine().touches.began(0, {10, 10});
    taker->setTouchEnabled(false); // concerns new touches only
    listener("mask", Claim::Take);
    engine().touches.moved(0, {20, 10});
    engine().touches.ended(0, {20, 10});
    EXPECT_THAT(heard,
                ElementsAre("ripple", "taker", "ripple moved", "taker moved", "ripple ended", "taker ended"));
}

TEST_F(TouchTest, WhatHasBeenCoveredIsCancelledWhenTheFingerLifts) {
    const auto dialog = listener("dialog", Claim::Ignore);
    const auto button = listener("button", Claim::Take, dialog.get());
    const auto ground = make<Node>();
    engine().touches.began(0, {10, 10});
    ground->setTouch({.covers = true});
    engine().director.scene().add(ground);
    EXPECT_FALSE(button->reachable());
    engine().touches.ended(0, {10, 10});
    EXPECT_THAT(heard, ElementsAre("button", "button cancelled"));
    EXPECT_THAT(tap(), ElementsAre());

    const auto answer = listener("answer", Claim::Take, ground.get());
    EXPECT_TRUE(answer->reachable());
    EXPECT_THAT(tap(), ElementsAre("answer", "answer ended"));
    ground->setVisible(false);
    EXPECT_TRUE(button->reachable());
}

TEST_F(TouchTest, WhenAButtonActsTheOthersAreLetGo) {
    const auto button = [&](const std::string& name, float x) {
        const auto made = make<Button>("", Size{20, 20});
        made->setPosition(x, 100);
        made->onClick([this, name] { heard.push_back(name); });
        engine().director.scene().add(made);
    };
    button("stay", 100);
    button("leave", 200);
    const auto hold = [](int finger, float x) { engine().touches.began(finger, {x, 100}); };
    hold(0, 100);
    hold(1, 200);
    engine().touches.ended(1, {300, 100}); // it has slipped off
    hold(1, 200);
    engine().touches.ended(0, {100, 100});
    engine().touches.ended(1, {200, 100});
    EXPECT_THAT(heard, ElementsAre("stay"));
    hold(0, 200);
    engine().touches.ended(0, {200, 100});
    EXPECT_THAT(heard, ElementsAre("stay", "leave"));
}

/// Else who taps a picture twice buys what its card offers.
TEST_F(TouchTest, TheSecondHalfOfADoubleTapIsNotForWhatTheFirstHasBroughtUp) {
    const auto opener = listener("opener", Claim::Take);
    const auto ripple = listener("ripple", Claim::Follow, nullptr, 9);
    const auto card = make<Node>();
    card->setTouch({.covers = true});
    listener("buy", Claim::Take, card.get());
    struct Case {
        int steps;
        Point second;
        bool counts;
    };
    for (const auto& [later, second, counts] :
         {Case{6, {20, 10}, false}, {17, {10, 10}, false}, {18, {10, 10}, true}, {6, {10, 60}, true}}) {
        tap();
        engine().director.scene().add(card, 1);
        steps(later);
        heard.clear();
        engine().touches.began(1, second);
        engine().touches.ended(1, second);
        EXPECT_THAT(heard,
                    ElementsAre("ripple", "buy", "ripple ended", counts ? "buy ended" : "buy cancelled"))
            << later;
        card->remove();
        seconds(1);
    }
    tap();
    engine().director.scene().add(card, 1);
    card->remove(); // as what waits for a quick server does
    EXPECT_THAT(tap(), ElementsAre("ripple", "opener", "ripple ended", "opener ended")) << "nothing is there";
}

TEST_F(TouchTest, WhatClosesLetsGoOfTheFingersAndTakesNoMore) {
    listener("below", Claim::Take);
    const auto screen = stage();
    const auto button = listener("button", Claim::Take, screen.get());
    engine().touches.began(0, {10, 10});
    screen->setTouchable(false);
    EXPECT_FALSE(button->reachable());
    engine().touches.ended(0, {10, 10});
    EXPECT_THAT(heard, ElementsAre("button", "button cancelled"));
    EXPECT_THAT(tap(), ElementsAre("below", "below ended"));

    screen->setTouchable(false);
    EXPECT_THAT(tap(), ElementsAre("below", "below cancelled")) << "the second half of a double tap";
}

TEST_F(TouchTest, ATakerThatLeavesIsCancelledOnce) {
    auto taker = listener("taker", Claim::Take);
    engine().touches.began(0, {10, 10});
    taker->remove();
    engine().director.scene().add(taker);
    engine().touches.moved(0, {20, 10});
    engine().touches.ended(0, {20, 10});
    EXPECT_THAT(heard, ElementsAre("taker", "taker cancelled"));
}

TEST_F(TouchTest, AParentMayStealADrag) {
    auto list = stage(), button = listener("button", Claim::Take, list.get());
    list->setTouch({.began = [](const Touch&) { return Claim::Ignore; },
                    .moved = [&](const Touch&) { heard.push_back("list moved"); },
                    .ended = [&](const Touch&) { heard.push_back("list ended"); },
                    .steal = [](const Touch& touch) { return distance(touch.start, touch.at) > 10; }});
    engine().touches.began(0, {10, 10});
    engine().touches.moved(0, {10, 15});
    engine().touches.moved(0, {10, 25});
    engine().touches.moved(0, {10, 30});
    engine().touches.ended(0, {10, 30});
    EXPECT_THAT(heard, ElementsAre("button", "button moved", "button cancelled", "list moved", "list ended"));
}

TEST_F(TouchTest, AHandlerMayRemoveItsOwnLayer) {
    listener("below", Claim::Ignore);
    auto layer = stage();
    layer->setTouch({.began = [&](const Touch&) { return layer->remove(), Claim::Take; }});
    engine().touches.began(0, {1, 1}); // taken all the same
    EXPECT_THAT(heard, ElementsAre());
    engine().touches.began(0, {1, 1});
    EXPECT_THAT(heard, ElementsAre("below"));
}
