#include "src/common/BackKey.h"

#include "engine/Button.h"
#include "src/common/MaskLayer.h"
#include "tests/common/Screens.h"

using BackKeyTest = Screens;

TEST_F(BackKeyTest, EscapePressesOnlyWhatAFingerCouldPress) {
    std::string pressed;
    const auto addButton = [&](Node& parent, float x, const std::string& name) {
        const auto button = make<Button>("", Size{80, 80});
        button->leadsBack = true;
        button->setPosition(x, 300);
        button->onClick([&pressed, name] { pressed += name; });
        parent.add(button);
    };
    const auto escape = [&] {
        pressed.clear();
        engine().keyReleased(BACK_KEY);
        return pressed;
    };
    scene().onKey(goBackByKey);
    EXPECT_EQ(escape(), "");
    addButton(scene(), 100, "screen");
    const auto mask = make<MaskLayer>();
    scene().add(mask, 1000);
    EXPECT_EQ(escape(), "") << "something without a way back lies over it";
    addButton(*mask, 400, "box");
    EXPECT_EQ(escape(), "box");
    mask->setVisible(false);
    EXPECT_EQ(escape(), "screen");
}
