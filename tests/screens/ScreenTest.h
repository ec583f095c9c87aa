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

    static void touch(const Node& node) {
        tap(node.toWindow({node.size().width / 2, node.size().height / 2}));
    }
    /// The last layout on the screen that has this member.
    static Layout& layoutWith(const std::string& member) {
        const auto layouts = all<Layout>(scene());
        const auto found = std::find_if(layouts.rbegin(), layouts.rend(),
                                        [&](const Layout* one) { return one->find(member); });
        if (found == layouts.rend()) throw std::runtime_error("nothing has a " + member);
        return **found;
    }
    /// Puts pieces of equipment into the bag: {{"uuid", {"1B1S1T1", experience}}, ...}.
    static void store(const Json& pieces) {
        Json list = Json::array();
        for (const auto& [uuid, piece] : pieces.items()) list.push_back({{uuid, piece}});
        account().apply({{"update_backpack", {{"equipment", {{"add", list}, {"del", Json::array()}}}}}});
    }

    void open(const Screen& screen, const Json& argument = {}) {
        screens() = {{"Screen", screen}};
        panel = dynamic_cast<Layout*>(openScreen("Screen", argument).get());
        seconds(0.5);
    }
};
