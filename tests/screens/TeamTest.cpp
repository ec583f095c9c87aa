#include "src/account/GuildHelper.h"
#include "src/screens/AllScreens.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr;

/// Where the player chooses his team of five.
class TeamTest : public ScreenTest {
protected:
    static constexpr std::array IDS{"a", "b", "c", "d", "e", "f", "g"};

    /// So many heroes, the first five of whom are the team.
    static void own(size_t count) {
        Json heroes = Json::array(), team = Json::array();
        for (size_t i = 0; i < count; ++i) heroes.push_back(hero(IDS[i], text("T0", i + 1, "01")));
        for (size_t i = 0; i < 5; ++i) team.push_back({{"pos", i + 1}, {"id", IDS[i]}});
        account().apply({{"tower", {{"hero", heroes}, {"select", team}}}});
    }
    /// Touches a hero of the list.
    void choose(char id) {
        const size_t number = size_t(id - 'a');
        std::vector<Layout*> rows = all<Layout>(scene());
        std::erase_if(rows, [](const Layout* layout) { return !layout->find("ChooseTower1"); });
        touch(rows.at(number / 5)->get<Node>(text("ChooseTower", number % 5 + 1)));
        steps(1);
    }
    std::string might() const { return panel->get<Label>("PowerNumber").text(); }
};

TEST_F(TeamTest, TheFirstFreePlaceIsTaken) {
    own(7);
    open(makeChangeCharacterUI());
    const std::string before = might();
    choose('f'); // there is no place for him
    EXPECT_EQ(might(), before);
    EXPECT_THAT(texts(), Contains(getMessage("HintTeamFull")));
    for (const char id : {'b', 'd'}) choose(id); // they leave
    EXPECT_LT(std::stoi(might()), std::stoi(before));
    const Ref<Layout> editor = panel;
    touch(editor->get<Node>("CCNode2")); // is empty already
    tap({604, 832});
    EXPECT_THAT(texts(), Contains(getMessage("Characterchose")));
    press(ok());
    EXPECT_TRUE(sent.empty());

    choose('g');
    choose('d');
    tap({604, 832});
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("update_tower_team"));
    EXPECT_THAT(sent[0].body, HasSubstr(R"(["a","g","c","d","e"])"));
    sent[0].reply(refusal("HintNetError"));
    EXPECT_THAT(texts(), Contains(getMessage("HintNetError")));
    EXPECT_FALSE(editor->onStage());
    EXPECT_EQ(account().player.getMainTowerTeam()[1]->ID, "b");
}

TEST_F(TeamTest, ANewTeamLeadsBackToWhereThePlayerCameFrom) {
    for (const bool isInMenu : {true, false}) { // else it lies over the dialog of a level
        own(6);
        open(makeCharacterMainUI());
        if (const Ref<Node> mask = panel->parent(); isInMenu) {
            panel->moveTo(scene());
            mask->remove();
        }
        screens()["ChangeCharacterUI"] = makeChangeCharacterUI();
        touch(panel->get<Node>("ChangeCharacter"));
        steps(1);
        const Ref<Layout> editor = &layoutWith("TTFMyTeam");
        touch(editor->get<Node>("CCNode1"));
        choose('f');
        tap({604, 832});
        Json team = Json::array();
        for (const char* id : {"f", "b", "c", "d", "e"})
            team.push_back({{"pos", team.size() + 1}, {"id", id}});
        sent.back().reply(gameReply(Json{{"update_tower_team", team}}.dump()));
        steps(1);
        EXPECT_FALSE(editor->onStage());
        EXPECT_EQ(panel->onStage(), isInMenu);
        EXPECT_TRUE(!isInMenu || panel->get<Label>("TowerName").text() == getMessage("TowerName_T0601"));
        scene().removeChildren();
    }
}

TEST_F(TeamTest, ALessonIntroducesTheFifthHero) {
    own(5);
    winLevels(1, 3);
    account().apply({{"step_guide", {{{"key", "Tollgate1003"}, {"val", 1}}}}});
    ASSERT_TRUE(GuildHelper::needGuildChangeCharacter());
    open(makeCharacterMainUI());
    screens()["ChangeCharacterUI"] = makeChangeCharacterUI();
    EXPECT_FALSE(panel->get<Node>("TowerNode5").visible());
    tap({74, 790}); // the spotlight lets nothing else be touched
    touch(panel->get<Node>("ChangeCharacter"));
    steps(1);
    const Ref<Layout> editor = &layoutWith("TTFMyTeam");
    choose('a');
    EXPECT_TRUE(GuildHelper::needGuildChangeCharacter());
    choose('e');
    choose('e'); // a second tap does not take him out again
    sent.clear();
    tap({604, 832});
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_TRUE(GuildHelper::needGuildChangeCharacter());
    std::exchange(sent, {})[0].reply(gameReply("{}"));
    EXPECT_FALSE(GuildHelper::needGuildChangeCharacter());
}
