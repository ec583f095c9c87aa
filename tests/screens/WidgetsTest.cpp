#include "src/screens/Widgets.h"

#include "tests/common/Screens.h"

using testing::ElementsAre;

using WidgetsTest = Screens;

TEST_F(WidgetsTest, EntriesAreCutIntoPages) {
    Pager pager(23, 10);
    EXPECT_FALSE(pager.turn(-1));
    EXPECT_TRUE(pager.turn(1) && pager.turn(1));
    EXPECT_FALSE(pager.turn(1));
    EXPECT_EQ(pager.first(), 20);
    EXPECT_EQ(pager.last(), 23);
    EXPECT_EQ(Pager(0, 10).pages(), 1);
    EXPECT_EQ(Pager(20, 10).pages(), 2);
}

TEST_F(WidgetsTest, AHeldButtonActsAgainAndAgain) {
    const auto button = make<Button>("", Size{100, 50});
    scene().add(button);
    int steps = 0, ends = 0, most = 100;
    repeatWhileHeld(
        *button, 0.25, [&] { return ++steps < most; }, [&] { ++ends; });
    engine().touches.began(0, {10, 10});
    EXPECT_EQ(steps, 1);
    seconds(0.6);
    EXPECT_EQ(steps, 3);
    engine().touches.ended(0, {10, 10});
    seconds(1);
    EXPECT_EQ(steps, 3);
    EXPECT_EQ(ends, 1);

    most = 5;
    engine().touches.began(0, {10, 10});
    seconds(2);
    engine().touches.ended(0, {10, 10});
    EXPECT_EQ(steps, 5);
    EXPECT_EQ(ends, 2);
}

TEST_F(WidgetsTest, AListAsksItsEntries) {
    const auto place = stage({200, 100});
    std::vector<int> touched;
    std::vector<ListEntry> entries;
    for (int i = 0; i < 3; ++i)
        entries.push_back(
            {60, [i] { return make<Label>(text("row ", i)); }, [&touched, i] { touched.push_back(i); }});
    fillList(*place, entries);
    EXPECT_THAT(texts(), ElementsAre("row 0", "row 1"));
    tap({100, 20});
    EXPECT_THAT(touched, ElementsAre(1));
}
