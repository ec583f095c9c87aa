#include "src/common/BackToLogin.h"
#include "src/screens/AllScreens.h"
#include "src/screens/EquipCombineUI.h"
#include "src/screens/HomeUI.h"
#include "src/screens/ItemView.h"
#include "src/screens/LevelStartUI.h"
#include "src/screens/MainUI.h"
#include "src/screens/OilDialog.h"
#include "src/screens/RaidUI.h"
#include "src/screens/WorldMap.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

/// A player who has something of everything.
class AnswersTest : public ScreenTest {
protected:
    static constexpr auto CLICK = "music/Common_S_Button.mp3";

    void SetUp() override {
        ScreenTest::SetUp();
        engine().files.addSearchPath("build/data"); // sounds
        createLoginScene = [] { return make<Node>(); };
        giveTowers({hero("a", "T0101", 2), hero("b", "T0201", 3)});
        winLevels(1, 6, 3);
        account().apply(
            {{"update_mission", {{"mission_list", {{"101", {7, 1, 1, 0}}, {"102", {100, 1, 2, 0}}}}}},
             {"update_backpack", {{"property", {{{"DJ013", 9}, {"DJ012", 5}}}}}}});
        screens() = {{"HomeUI", makeHomeUI()},
                     {"CharacterMainUI", makeCharacterMainUI()},
                     {"ItemView", makeItemView()},
                     {"MailUI", makeMailUI()},
                     {"ShopUI", makeShopUI()},
                     {"RewardUI", makeRewardUI()},
                     {"OptionUI", makeOptionUI()},
                     {"ChangeCharacterUI", makeChangeCharacterUI()},
                     {"EquipmentUI", makeEquipmentUI()},
                     {"DepotBagUI", makeDepotBagUI()},
                     {"EquipCombineUI", makeEquipCombineUI()}};
    }

    void TearDown() override {
        createLoginScene = nullptr;
        ScreenTest::TearDown();
    }

    void reopen(const std::function<void()>& open) {
        server().clearConnecting();
        engine().director.replace(make<Node>());
        steps(1);
        open();
        seconds(1);
    }
    /// The buttons that a finger can reach.
    static std::vector<Button*> liveButtons() {
        auto buttons = all<Button>(scene());
        std::erase_if(buttons, [](Button* button) {
            return !button->enabled() || !button->shown() || !isInWindow(middleOf(*button));
        });
        return buttons;
    }
    static Point middleOf(const Node& node) {
        return node.toWindow({node.size().width / 2, node.size().height / 2});
    }
    static bool isInWindow(Point at) {
        const Size window = engine().window();
        return at.x > 0 && at.y > 0 && at.x < window.width && at.y < window.height;
    }
    /// All that a player could notice.
    auto impression() { return std::tuple(texts(), sent.size(), all<Node>(scene()).size(), &scene()); }
    /// Sounds are numbered in the order in which they play.
    static int soundNumber() { return engine().audio.playEffect(CLICK); }

    bool answers(Point at) {
        const auto before = impression();
        const int sounds = soundNumber();
        tap(at);
        seconds(0.5);
        return soundNumber() > sounds + 1 || impression() != before;
    }
};

TEST_F(AnswersTest, NoTouchOnSomethingAliveIsInVain) {
    const auto screen = [](const char* name, const Json& argument = {}) {
        return [=] { openScreen(name, argument); };
    };
    const std::map<std::string, std::function<void()>> openings{
        {"heroes", screen("CharacterMainUI")},
        {"a hero's card", screen("ItemView", "T0101")},
        {"a piece's card", screen("ItemView", "1B1S1T1")},
        {"a tool's card", screen("ItemView", "DJ003")},
        {"a shard's sources", screen("ItemView", "1B1S3T1_pi")},
        {"the team", screen("ChangeCharacterUI")},
        {"pieces to wear", screen("EquipmentUI", {{"hero", "a"}, {"slot", 1}})},
        {"the forge", screen("EquipCombineUI", {{"hero", "a"}, {"slot", 1}})},
        {"the bag", screen("DepotBagUI")},
        {"mail", screen("MailUI")},
        {"offers", screen("ShopUI", ShopTab::Offers)},
        {"tools", screen("ShopUI", ShopTab::Tools)},
        {"gold", screen("ShopUI", ShopTab::Gold)},
        {"tasks", screen("RewardUI", RewardTab::Daily)},
        {"activity", screen("RewardUI", RewardTab::Activity)},
        {"achievements", screen("RewardUI", RewardTab::Achievements)},
        {"logins", screen("RewardUI", RewardTab::Login)},
        {"settings", screen("OptionUI")},
        {"oil", [] { showOils(*account().player.getTowerDetail("T0201"), 1); }},
        {"a level", [] { LevelStartUI::show(2); }},
        {"sweeping",
         [] {
             account().tollgate.setTollgate(2);
             RaidUI::show();
         }},
        {"the menu", [] { MainUI::show(); }},
        {"the map", [] { WorldMap::show(); }},
    };
    for (const auto& [name, open] : openings) {
        reopen(open);
        const size_t count = liveButtons().size();
        EXPECT_GT(count, 0u) << name;
        for (size_t i = 0; i < count; ++i) {
            if (i) reopen(open);
            const auto buttons = liveButtons();
            if (i >= buttons.size()) break;
            const Point at = middleOf(*buttons[i]);
            const auto captions = all<Label>(*buttons[i]);
            EXPECT_TRUE(answers(at)) << name << ", at " << at.x << ' ' << at.y << ' '
                                     << (captions.empty() ? "" : captions.back()->text());
        }
    }
}
