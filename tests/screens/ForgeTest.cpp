#include "src/account/GuildHelper.h"
#include "src/screens/AllScreens.h"
#include "src/screens/EquipCombineUI.h"
#include "src/screens/ItemView.h"
#include "src/screens/MainUI.h"
#include "tables/Unlocks.h"
#include "tests/account/Levels.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::HasSubstr, testing::Not;

/// The forge of a hero with a sword at the fork of its chain.
class ForgeTest : public ScreenTest {
protected:
    void open(const char* worn) {
        giveTowers({hero("a", "T1001", 1, {{"worn", {worn, 0}}})});
        ScreenTest::open(makeEquipCombineUI(), {{"hero", "a"}, {"slot", 1}});
    }
    std::string reads(const char* label) const { return panel->get<Label>(label).text(); }
    bool shows(const char* member) const { return panel->get<Node>(member).shown(); }
    void touch(const char* member) {
        ScreenTest::touch(panel->get<Node>(member));
        seconds(0.5);
    }
    static std::string nameOf(const char* id) { return getMessage(text("EquipName_", id)); }
};

TEST_F(ForgeTest, AMissingInputCanBeMadeFirst) {
    open("10B1S2T1");
    EXPECT_EQ(reads("Tname"), nameOf("10B1S2T1_1"));
    EXPECT_EQ(reads("Ttiaojian4"), "0/1");
    touch("StartGame");
    EXPECT_TRUE(sent.empty());

    store({{"old", {"5B1S1T1", 500}}, {"new", {"5B1S1T1", 0}}, {"middle", {"5B1S1T1", 30}}});
    touch("Drop4"); // which is made of two of these
    EXPECT_EQ(reads("Tname"), nameOf("5B1S2T1"));
    EXPECT_EQ(reads("Ttiaojian5"), "1/1");
    EXPECT_EQ(reads("Ttiaojian3"), "2/1");
    touch("StartGame");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("advance_equipment"));
    for (const char* part : {"tower_id=&", "id=new&", "target=5B1S2T1", R"("equip":["middle"])"})
        EXPECT_THAT(sent[0].body, HasSubstr(part)) << "what knows least is used up";
    const Json made{{"add", {{{"new", {"5B1S2T1", 0}}}}}, {"del", {"middle"}}};
    sent[0].reply(gameReply(Json{{"update_backpack", {{"equipment", made}}}}.dump()));
    touch("Drop4"); // not before the work is done
    seconds(5);
    EXPECT_EQ(reads("Tname"), nameOf("10B1S2T1_1"));
    EXPECT_EQ(reads("Ttiaojian3"), "1/1");

    touch("StartGame");
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_THAT(sent[1].body, HasSubstr("tower_id=a&"));
    sent[1].reply(refusal("HintNetError"));
    press(ok());
    EXPECT_TRUE(panel->onStage());
    touch("StartGame");
    const Json worn = hero("a", "T1001", 1, {{"worn", {"10B1S2T1_1", 0}}});
    sent.at(2).reply(gameReply(Json{{"update_tower", {worn}}}.dump()));
    seconds(5);
    EXPECT_FALSE(panel->onStage());
}

TEST_F(ForgeTest, ItsLessonIsOverOnceSomethingIsMade) {
    winLevels(1, OPENS_FORGE - 1);
    store({{"input", {"5B1S2T1", 0}}});
    open("10B1S2T1");
    EXPECT_TRUE(GuildHelper::needGuildEquipCompose());
    touch("StartGame");
    EXPECT_FALSE(GuildHelper::needGuildEquipCompose());
}

TEST_F(ForgeTest, AForkOffersBothWays) {
    open("10B1S2T1_1");
    EXPECT_EQ(reads("Tname"), nameOf("10B1S3T1"));
    touch("ABox2");
    EXPECT_EQ(reads("Tname"), nameOf("10B1S3T2"));
    touch("ABox2");
    EXPECT_EQ(reads("Tname"), nameOf("10B1S3T1"));
    touch("Drop4"); // only levels give it
    EXPECT_NE(layoutWith("Size2").find("Nowhere"), nullptr);
}

TEST_F(ForgeTest, TheWayBackIsGoodWhileThePieceIsTheSame) {
    const std::vector<std::vector<std::string>> branches{{"10B1S2T1_1", "5B1S2T1"}};
    const Json left{{"hero", "a"}, {"slot", 1}, {"branch", 0}, {"branches", branches}};
    giveTowers({hero("a", "T1001", 1, {{"worn", {"10B1S2T1", 0}}})});
    ScreenTest::open(makeEquipCombineUI(), left);
    EXPECT_EQ(reads("Tname"), nameOf("5B1S2T1"));
    giveTowers({hero("a", "T1001", 1, {{"worn", {"10B1S1T1", 0}}})});
    ScreenTest::open(makeEquipCombineUI(), left);
    EXPECT_EQ(reads("Tname"), nameOf("10B1S2T1"));
}
