#pragma once
#include "src/screens/Screens.h"
#include "tests/account/Player.h"

/// A player who has logged in and looks at one screen over an empty scene.
class ScreenTest : public AccountTest {
protected:
    Ref<Layout> panel;

    void SetUp() override {
        AccountTest::SetUp();
        server().Session = "1";
        addArt();
        for (const char* atlas : {"CommonButton", "CommonIcon"})
            engine().frames.load(text("ui/", atlas, ".plist"));
        account().apply(player());
        engine().director.replace(make<Node>());
        steps(1);
    }
    void TearDown() override {
        panel = nullptr;
        screens().clear();
        AccountTest::TearDown();
    }

    void open(const Screen& screen, const Json& argument = {}) {
        screens() = {{"Screen", screen}};
        panel = dynamic_cast<Layout*>(openScreen("Screen", argument).get());
        seconds(0.5);
    }
};
