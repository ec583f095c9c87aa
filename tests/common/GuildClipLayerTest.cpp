#include "src/common/GuildClipLayer.h"

#include "engine/Button.h"
#include "src/common/MessageBox.h"
#include "tests/common/Screens.h"

class GuildClipLayerTest : public Screens {
protected:
    Ref<GuildClipLayer> light;
    int touched = 0;

    void SetUp() override {
        Screens::SetUp();
        stage()->setTouch({.began = [this](const Touch&) {
            ++touched;
            return Claim::Take;
        }});
        light = make<GuildClipLayer>(0.6f);
        scene().add(light, 1001);
    }
    /// Whether a touch gets past the darkness.
    bool passes(Point at) {
        const int before = touched;
        tap(at);
        return touched > before;
    }
};

TEST_F(GuildClipLayerTest, TouchesGoThroughTheHoleOnly) {
    const auto control = make<Node>();
    control->setSize({100, 40});
    control->setAnchor({0.5f, 0.5f});
    control->setScale(1.5f);
    control->setPosition(200, 300);
    scene().add(control);
    light->setClipUI(*control);
    EXPECT_TRUE(passes({272, 300}));
    EXPECT_FALSE(passes({278, 300}));
    EXPECT_TRUE(passes({200, 328}));
    EXPECT_FALSE(passes({200, 332})) << "a neighbour may lie there";
    control->setAnchor({0.5f, 0}); // as figures, which stand on theirs
    steps(1);
    EXPECT_TRUE(passes({200, 358}));
    EXPECT_FALSE(passes({200, 290}));
    const auto place = make<Node>();
    const auto button = make<Button>("", Size{80, 60});
    place->setPosition(400, 500);
    place->add(button);
    scene().add(place);
    light->setClipUI(*place);
    bool pressed = false;
    button->onClick([&] { pressed = true; });
    tap({435, 525});
    EXPECT_TRUE(pressed) << "a place without a size stands for its button";
    light->setClipNil();
    EXPECT_FALSE(passes({200, 300}));
    light->setClipPosition({200, 300});
    EXPECT_TRUE(passes({200, 300}));
    light->setVisible(false);
    EXPECT_TRUE(passes({10, 10}));
}

TEST_F(GuildClipLayerTest, TheHoleFollowsWhatItFramesAndLetsGoWhenThatIsOutOfReach) {
    const auto menu = make<Node>(), control = make<Node>();
    control->setSize({100, 80});
    control->setAnchor({0.5f, 0.5f});
    menu->add(control);
    scene().add(menu);
    light->setClipUI(*control);
    menu->setPosition(200, 300);
    steps(1);
    EXPECT_TRUE(passes({240, 330}));
    EXPECT_FALSE(passes({40, 30}));
    menu->setVisible(false);
    EXPECT_TRUE(passes({40, 30}));
    EXPECT_FALSE(light->gesture());
    menu->setVisible(true);
    EXPECT_FALSE(passes({40, 30}));
    const auto card = make<Node>();
    card->setTouch({.covers = true});
    scene().add(card, 1000);
    EXPECT_FALSE(light->gesture());
    card->remove();
    EXPECT_TRUE(light->gesture());
    menu->remove();
    EXPECT_TRUE(passes({40, 30}));
}

TEST_F(GuildClipLayerTest, AMessageCanAlwaysBeAnswered) {
    bool answered = false;
    showMessageConfirm("Lost", {nobody, [&] { answered = true; }});
    press(ok());
    EXPECT_TRUE(answered);
    EXPECT_FALSE(passes({10, 10}));
}
