#include "src/common/MessageBox.h"
#include "engine/Window.h"
#include "src/common/BackToLogin.h"
#include "src/common/MaskLayer.h"
#include "src/common/RewardBox.h"
#include "tests/LoadedTables.h"
#include "tests/common/Screens.h"

using testing::ElementsAre;

TEST_F(Screens, AQuestionHearsOneAnswerAndGoes) {
    std::vector<std::string> answers;
    for (const std::string& button : {ok(), std::string("Cancel")}) {
        showMessageConfirmCancel("Really?", {nobody, [&] { answers.push_back("yes"); }},
                                 {nobody, [&] { answers.push_back("no"); }});
        EXPECT_THAT(texts(), ElementsAre("Notice", "Really?", "Cancel", ok()));
        press(button);
        EXPECT_THAT(texts(), ElementsAre());
    }
    EXPECT_THAT(answers, ElementsAre("yes", "no"));
}

TEST_F(Screens, NotesShowTheTextOfAKeyAndTheirLines) {
    showMessageConfirm("HintReLogin");
    EXPECT_THAT(texts(), ElementsAre("Notice", "Network error, please re-login", ok()));
    press(ok());

    int retries = 0;
    showMessageRetry("a finished text", {nobody, [&] { ++retries; }});
    EXPECT_THAT(texts(), ElementsAre("Notice", "a finished text", "Retry"));
    press("Retry");
    EXPECT_EQ(retries, 1);

    showMessageWithMultiLine({"one", "two", "", "four", "five"});
    EXPECT_THAT(texts(), ElementsAre("Notice", "one", "two", "four", ok()));
}

TEST_F(Screens, ACallbackMayOpenTheNextBoxOrChangeTheScene) {
    const auto third = [] {
        engine().director.replace(makeLayer(), 0.5);
        showMessageConfirm("third");
    };
    showMessageConfirm("first", {nobody, [=] { showMessageConfirm("second", third); }});
    press(ok());
    EXPECT_THAT(texts(), ElementsAre("Notice", "second", ok()));
    press(ok());
    steps(1);
    EXPECT_THAT(texts(), ElementsAre("Notice", "third", ok()));
}

TEST_F(Screens, ALostSessionLeadsBackToTheLogin) {
    const auto login = makeLayer();
    createLoginScene = [&] { return login; };
    backToLogin();
    EXPECT_THAT(texts(), ElementsAre("Notice", "Network error, please re-login", ok()));
    steps(1);
    EXPECT_FALSE(login->onStage());
    press(ok());
    steps(1);
    EXPECT_TRUE(login->onStage());
    createLoginScene = nullptr;
}

TEST_F(Screens, PrizesFillPagesOfNine) {
    Prizes prizes{{"gold", 500}, {"unknown"}, {"1B1S1T1L9"}};
    for (int i = 4; i <= 12; ++i) prizes.push_back({"DJ002", i});
    showPrizes(prizes);
    EXPECT_THAT(texts(), testing::IsSupersetOf({"500", "1", "4", "10"}));
    EXPECT_EQ(texts().size(), 2 + 2 * 9u); // title and button; a mark and a number each
    press(ok());
    EXPECT_THAT(texts(), ElementsAre(testing::_, "x", "11", "x", "12", ok()));
    press(ok());
    EXPECT_THAT(texts(), ElementsAre());

    showPrizes({});
    EXPECT_EQ(texts().size(), 2u);
    press(ok());
    EXPECT_THAT(texts(), ElementsAre());
}

TEST_F(Screens, AMaskKeepsTouchesOffWhileItIsVisible) {
    int heard = 0;
    stage()->setTouch({.began = [&](const Touch&) {
        ++heard;
        return Claim::Take;
    }});
    auto mask = make<MaskLayer>();
    scene().add(mask);
    tap({100, 100});
    EXPECT_EQ(heard, 0);
    mask->setVisible(false);
    tap({100, 100});
    EXPECT_EQ(heard, 1);
}

TEST_F(Screens, OnlyTheMaskThatCameLastDarkens) {
    Window window({.width = 64, .height = 96, .offscreen = true});
    scene().add(make<ColorLayer>(Color{200, 200, 200}), -1);
    const auto brightness = [&] { return int(window.picture().pixels[0]); };
    auto low = make<MaskLayer>(), high = make<MaskLayer>();
    scene().add(high, 2);
    scene().add(low, 1);
    EXPECT_NEAR(brightness(), 100, 2);
    low->setVisible(false);
    EXPECT_NEAR(brightness(), 200, 2);
    low->remove();
    EXPECT_NEAR(brightness(), 100, 2);
}
