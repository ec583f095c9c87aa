#include "base/Text.h"
#include "engine/Button.h"
#include "engine/EditBox.h"
#include "engine/ListView.h"
#include "tests/engine/Headless.h"

using testing::ElementsAre;

class ControlTest : public Headless {
protected:
    std::vector<std::string> heard;

    Ref<Button> button(Node& parent, Point at = {100, 100}, Size size = {100, 50}) {
        auto made = make<Button>("", size);
        made->setPosition(at);
        made->onEvent(TOUCH_DOWN | RELEASE_INSIDE | RELEASE_OUTSIDE | TOUCH_CANCEL,
                      [this](Button&, ControlEvent event) { heard.push_back(text(int(event))); });
        parent.add(made);
        return made;
    }
    Node& scene() { return engine().director.scene(); }
    /// A finger that goes down, moves and leaves; a step passes between its places.
    void drag(std::initializer_list<Point> places, bool lift = true) {
        engine().touches.began(0, *places.begin());
        for (const Point place : places) {
            engine().touches.moved(0, place);
            steps(1);
        }
        if (lift) engine().touches.ended(0, *(places.end() - 1));
    }
    void tap(Point at) { drag({at}); }
};

TEST_F(ControlTest, AButtonTellsHowATouchEnds) {
    auto one = button(scene());
    const Point inside{100, 100}, outside{300, 300};
    drag({inside, outside, inside});
    drag({inside, outside});
    drag({inside}, false);
    one->remove();
    engine().touches.ended(0, inside);
    EXPECT_THAT(heard, ElementsAre("1", "32", "1", "64", "1", "128"));
}

TEST_F(ControlTest, ADisabledButtonIsSilentButTakesTheTouch) {
    int below = 0;
    scene().setTouch({.began = [&](const Touch&) { return ++below, Claim::Take; }});
    auto one = button(scene());
    one->setEnabled(false);
    tap({100, 100});
    EXPECT_THAT(heard, ElementsAre());
    one->setEnabled(true);
    drag({{100, 100}}, false);
    one->setEnabled(false); // whoever repeats while it is held must hear of the end
    engine().touches.ended(0, {100, 100});
    EXPECT_THAT(heard, ElementsAre("1", "128"));
    EXPECT_EQ(below, 0);
}

TEST_F(ControlTest, ADragScrollsAwayFromAButton) {
    auto view = make<ScrollView>(Size{200, 200});
    view->setContentSize({200, 1000});
    scene().add(view);
    button(view->content(), {100, 900});
    int scrolls = 0;
    view->onScroll([&] { ++scrolls; });
    EXPECT_EQ(view->offset(), (Point{0, -800})); // the top shows
    EXPECT_EQ(view->smallestOffset(), (Point{0, -800}));

    drag({{100, 100}, {115, 105}}); // across, and not far
    EXPECT_THAT(heard, ElementsAre("1", "32"));
    heard.clear();
    drag({{100, 100}, {100, 115}, {100, 155}}, false);
    EXPECT_THAT(heard, ElementsAre("1", "128"));
    EXPECT_EQ(view->offset().y, -760);
    EXPECT_GT(scrolls, 0);

    engine().touches.moved(0, {100, 2000}); // far beyond the end, and back
    engine().touches.ended(0, {100, 2000});
    seconds(2);
    EXPECT_EQ(view->offset().y, 0);
    tap({100, 250}); // what is out of view cannot be pressed
    EXPECT_THAT(heard, ElementsAre("1", "128"));
}

TEST_F(ControlTest, WhatWasPushedGlidesOnAndStops) {
    auto view = make<ScrollView>(Size{200, 200});
    view->setContentSize({200, 5000});
    scene().add(view);
    drag({{100, 50}, {100, 70}, {100, 100}, {100, 130}});
    const float left = view->offset().y;
    seconds(3);
    const float end = view->offset().y;
    EXPECT_GT(end, left + 30);
    seconds(1);
    EXPECT_EQ(view->offset().y, end);
}

TEST_F(ControlTest, TheInnermostScrollViewThatCanMoveDoes) {
    auto outer = make<ScrollView>(Size{200, 200}), inner = make<ScrollView>(Size{200, 200});
    outer->setContentSize({200, 1000});
    inner->setContentSize({200, 500});
    inner->setPosition(0, 800);
    outer->content().add(inner);
    scene().add(outer);
    drag({{100, 50}, {100, 65}, {100, 95}, {100, 55}});
    EXPECT_EQ(outer->offset().y, -800);
    EXPECT_NE(inner->offset().y, -300);

    inner->setScrollEnabled(false);
    drag({{100, 50}, {100, 65}, {100, 95}}, false);
    EXPECT_EQ(outer->offset().y, -770);
}

class ListTest : public ControlTest {
protected:
    int count = 10;
    std::vector<int> touched;
    Ref<ListView> list = make<ListView>(
        Size{200, 200},
        ListView::Source{
            .count = [this] { return count; },
            .height = [](int row) { return row == 0 ? 300.f : 50.f; }, // the first is taller than the view
            .cell =
                [](int row) {
                    auto cell = make<Node>();
                    cell->setTag(row);
                    return cell;
                },
            .touched = [this](int row) { touched.push_back(row); }});

    void SetUp() override { scene().add(list); }
    std::vector<int> shown() const {
        std::vector<int> rows;
        for (int row = 0; row < count; ++row)
            if (const Node* cell = list->cell(row)) rows.push_back(cell->tag());
        return rows;
    }
};

TEST_F(ListTest, CellsExistOnlyInView) {
    list->reload();
    EXPECT_THAT(shown(), ElementsAre(0)); // at once
    EXPECT_EQ(list->cell(0)->toWindow({}).y, -100);
    list->scrollToEnd();
    EXPECT_THAT(shown(), ElementsAre(6, 7, 8, 9));
    EXPECT_EQ(list->cell(9)->toWindow({}).y, 0);
    list->setOffset(list->smallestOffset());
    EXPECT_THAT(shown(), ElementsAre(0));
}

TEST_F(ListTest, ReloadKeepsTheDistanceFromTheTop) {
    list->reload();
    list->setOffset({0, list->smallestOffset().y + 320});
    EXPECT_THAT(shown(), ElementsAre(1, 2, 3, 4, 5));
    count = 20;
    list->reload();
    EXPECT_THAT(shown(), ElementsAre(1, 2, 3, 4, 5));
    count = 3; // the end is as far as it goes
    list->reload();
    EXPECT_THAT(shown(), ElementsAre(0, 1, 2));
    count = 1;
    list->setSize({200, 400});
    list->reload();
    EXPECT_EQ(list->cell(0)->toWindow({}).y, 100); // filled from the top
}

TEST_F(ListTest, RowsAndButtonsAreTouchedApart) {
    list->reload();
    list->setOffset({0, list->smallestOffset().y + 300});
    // A layer above that only looks where touches begin leaves the list alone.
    auto layer = stage();
    layer->setTouch({.began = [](const Touch&) { return Claim::Ignore; }});
    button(*list->cell(1), {20, 25}, {40, 50});
    tap({150, 175});
    tap({20, 175});
    EXPECT_THAT(touched, ElementsAre(1));
    EXPECT_THAT(heard, ElementsAre("1", "32"));
}

TEST_F(ListTest, AFingerThatSlipsAwayTouchesNothing) {
    count = 1; // fills the view and cannot scroll
    list->setSize({200, 300});
    list->reload();
    drag({{100, 100}, {100, 130}});
    drag({{100, 295}, {100, 304}});
    EXPECT_THAT(touched, ElementsAre());
    drag({{100, 100}, {130, 104}}); // across, and still on the row
    EXPECT_THAT(touched, ElementsAre(0));
}

TEST_F(ListTest, MayReloadInItsOwnCallback) {
    list->setSource({.count = [] { return 2; },
                     .height = [](int) { return 100.f; },
                     .cell = [](int) { return make<Node>(); },
                     .touched = [this](int row) { touched.push_back(row), list->reload(); }});
    list->reload();
    tap({100, 150});
    tap({100, 50});
    EXPECT_THAT(touched, ElementsAre(0, 1));
}

class EditTest : public ControlTest {
protected:
    Ref<EditBox> box = make<EditBox>(Size{200, 40});
    void SetUp() override {
        box->setPosition(100, 100);
        scene().add(box);
        box->onEvent([this](EditBox& edited, EditBox::Event event) {
            heard.push_back(text("bce"[int(event)], edited.text()));
        });
    }
};

TEST_F(EditTest, TakesComposedTextUpToItsLength) {
    box->setMaxLength(3);
    box->setOpacity(1);
    EXPECT_EQ(engine().textInput(), nullptr);
    tap({100, 100});
    const TextInput* keyboard = engine().textInput();
    ASSERT_TRUE(keyboard);
    keyboard->composed("cong"); // not chosen yet
    EXPECT_EQ(box->text(), "");
    keyboard->typed("葱");
    keyboard->typed("娘ab");
    keyboard->typed("c"); // full
    keyboard->erased();
    keyboard->erased();
    keyboard->done();
    EXPECT_THAT(heard, ElementsAre("b", "c葱", "c葱娘a", "c葱娘", "c葱", "e葱"));
    EXPECT_EQ(engine().textInput(), nullptr);
}

TEST_F(EditTest, SelectedTextIsTypedOverOrErased) {
    tap({100, 100});
    const TextInput* keyboard = engine().textInput();
    keyboard->typed("old");
    keyboard->selected();
    keyboard->typed("葱");
    keyboard->typed("娘");
    EXPECT_EQ(box->text(), "葱娘");
    keyboard->selected();
    keyboard->erased();
    EXPECT_EQ(box->text(), "");
}

TEST_F(EditTest, ATouchElsewhereEndsIt) {
    auto other = button(scene(), {300, 300});
    tap({100, 100});
    tap({100, 100});
    box->setText("x");
    tap({300, 300}); // and does what it is meant to do
    EXPECT_THAT(heard, ElementsAre("b", "ex", "1", "32"));

    heard.clear();
    tap({100, 100});
    box->remove();
    EXPECT_EQ(engine().textInput(), nullptr);
    EXPECT_THAT(heard, ElementsAre("bx"));
}
