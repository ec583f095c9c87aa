#include "src/screens/AllScreens.h"
#include "tests/screens/ScreenTest.h"

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Not;

/// The mail screen over an empty scene, with whatever the server has for it.
class MailTest : public ScreenTest {
protected:
    static Json mail(const std::string& title, int64_t age, int type = 0, int count = 0,
                     const std::string& id = "") {
        return {{"mail_id", title},
                {"title", title},
                {"content", "about " + title},
                {"mail_time", engine().clock.seconds() - age},
                {"attach_type", type},
                {"attach_count", count},
                {"attach_id", id}};
    }
    void answer(const std::vector<Json>& system, const std::vector<Json>& notices = {}) {
        ASSERT_EQ(sent.size(), 1u);
        EXPECT_THAT(sent[0].address, HasSubstr("get_mail"));
        std::exchange(sent, {})[0].reply(gameReply(
            Json{{"friend_mail", Json::array()}, {"system_mail", system}, {"notice_mail", notices}}.dump()));
        steps(2);
    }
    void open(const std::vector<Json>& system, const std::vector<Json>& notices = {}) {
        const Screen screen = makeMailUI();
        const auto show = [&] {
            panel = dynamic_cast<Layout*>(screen.show({}).get());
            panel->setPosition(320, 480);
            scene().add(panel);
        };
        screen.beforeShowUI({nobody, show});
        EXPECT_FALSE(panel) << "it waits for the mails";
        answer(system, notices);
        ASSERT_TRUE(panel);
    }
    /// The titles from the top.
    std::vector<std::string> titles() {
        std::vector<std::string> found;
        for (const Layout* cell : all<Layout>(panel->get<Node>("List")))
            if (const Node* title = cell->find("text"))
                found.push_back(dynamic_cast<const Label&>(*title).text());
        return found;
    }
};

TEST_F(MailTest, WhatAMailBringsIsClaimedAndTheListFetchedAnew) {
    open({mail("old", 7200, 1, 50), mail("new", 10, 2, 5)});
    EXPECT_THAT(titles(), ElementsAre("new", "old"));
    EXPECT_THAT(texts(), Contains("x50"));
    EXPECT_EQ(panel->get<Label>("TabText1").text(), "2");

    press("Claim"); // the lower one
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("get_mail_attach"));
    EXPECT_THAT(sent[0].body, HasSubstr("mail_id=old"));
    std::exchange(sent, {})[0].reply(refusal("HintMailNotExist"));
    EXPECT_THAT(texts(), Contains(getMessage("HintMailNotExist")));
    EXPECT_THAT(texts(), Not(Contains("+50")));
    seconds(0.5);
    press(ok());

    press("Claim");
    std::exchange(sent, {})[0].reply(gameReply(player({{"gold", 1050}}).dump()));
    EXPECT_EQ(account().player.mGold, 1050);
    EXPECT_THAT(texts(), Contains("+50"));
    answer({mail("new", 10, 2, 5)});
    EXPECT_THAT(titles(), ElementsAre("new"));
    EXPECT_THAT(texts(), Contains("+50")) << "it outlives its row";
}

TEST_F(MailTest, AllMailsAreClaimedAtOnce) {
    open({mail("words", 5), mail("gold", 10, 1, 50)});
    press("Claim all");
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_THAT(sent[0].address, HasSubstr("get_mass_attach_mail"));
    EXPECT_THAT(sent[0].body, HasSubstr("type=2"));
    std::exchange(sent, {})[0].reply(gameReply("{}"));
    EXPECT_THAT(texts(), Contains("50"));
    answer({});
    EXPECT_THAT(texts(), Contains(getMessage("MailNoReceived")));
    seconds(0.5);
    press(ok());
    press("Claim all");
    EXPECT_TRUE(sent.empty()) << "there is nothing left";
    press("News");
    EXPECT_THAT(texts(), Contains(getMessage("MailNoNews")));
}

TEST_F(MailTest, ATitleStaysInItsRow) {
    std::string story;
    for (int i = 0; i < 30; ++i) story += "a long 故事 ";
    open({mail("short", 5), mail(story, 10)});
    const std::string shown = titles().at(1);
    EXPECT_THAT(titles(), ElementsAre("short", testing::EndsWith("…")));
    EXPECT_GT(shown.size(), 30u);
    EXPECT_TRUE(story.starts_with(shown.substr(0, shown.size() - std::string("…").size())));
}

TEST_F(MailTest, ANoticeIsNewUntilItIsRead) {
    open({}, {mail("first", 20), mail("second", 10)});
    press("News");
    steps(1);
    EXPECT_THAT(texts(), Not(Contains("Claim all")));
    for (int time = 0; time < 2; ++time) {
        press("Read");
        EXPECT_THAT(texts(), Contains("about first"));
        seconds(0.5);
        press(ok());
        steps(1);
        EXPECT_EQ(panel->get<Label>("TabText2").text(), "1");
    }
    EXPECT_TRUE(account().mail.isMailRead("first"));
}

TEST_F(MailTest, AnAnswerAfterClosingIsNoMatter) {
    open({mail("gold", 10, 1, 50)});
    press("Claim");
    panel->remove();
    panel = nullptr;
    std::exchange(sent, {})[0].reply(gameReply(player().dump()));
    answer({});
}
