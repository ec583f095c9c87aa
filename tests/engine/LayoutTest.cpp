/*
 * Checks how XML layouts become nodes, from reading the file to buttons and timelines that call
 * back. Each test writes its XML into the temporary folder, loads it through the engine and looks
 * up the members by name. Callbacks and log lines are collected in two lists, which are compared
 * as a whole, so an extra entry fails a test just as a missing one does. Touches and automatic
 * timelines need the layout on the running scene first.
 */
#include "engine/Layout.h"
#include "base/Log.h"
#include "tests/engine/Headless.h"

using testing::ElementsAre;
using testing::HasSubstr;

class LayoutTest : public Headless {
protected:
    std::vector<std::string> heard, logged;
    int files = 0;
    // Swaps the log's sink for one that fills the list and keeps the former one. TearDown must put
    // it back, since the new sink points into this test object.
    std::function<void(std::string_view)> console =
        redirectLog([this](std::string_view line) { logged.emplace_back(line); });

    void SetUp() override {
        std::filesystem::create_directories(folder / "ccbUI");
        engine().files.addSearchPath(folder);
        // Must be there before a layout uses its names. The panel is as wide as its parent and 20
        // less high: 400 by 280 in a layout of 400 by 300.
        write("ccbUI/kit.xml", R"(<kit>
            <ink name="white" color="#ffffff" edge="#4a2a0c"/>
            <panel is="slice" picture="panel.png" size="100% 100%-20"/>
        </kit>)");
    }
    void TearDown() override {
        redirectLog(console);
        Headless::TearDown();
    }
    void write(const std::string& name, const std::string& xml) { writeFile(folder / name, xml); }

    /// A layout of these elements, in a file of its own.
    template <class T = Layout> Ref<T> made(const std::string& elements, const Callbacks& callbacks = {}) {
        // A new number for each call keeps layouts of one test apart: ccbUI/1test, ccbUI/2test and
        // so on.
        const std::string name = text("ccbUI/", ++files, "test");
        write(name + ".ccbi", "<layout size=\"400 300\">" + elements + "</layout>");
        return load<T>(name, callbacks);
    }
    Callback note(const std::string& what) {
        return [this, what] { heard.push_back(what); };
    }
    // Presses and lifts at the node's middle without a step between. The touch goes in by window
    // position, so the node must be where touches can find it.
    void tap(const Node& node) {
        const Point middle = node.toWindow({node.size().width / 2, node.size().height / 2});
        engine().touches.began(0, middle);
        engine().touches.ended(0, middle);
    }
};

// The references are bound by name while the object is constructed, so a member that is missing or
// of another kind makes loading throw.
struct Box : Layout {
    Label& Title = member("1Title");
    Button& Yes = member("Yes");
};

/// Members may be asked for long after the layout was loaded.
TEST_F(LayoutTest, AnUpdateLacksNothingOfThePackagedLayout) {
    // The test folder was added as a search path first, so its x.ccbi stands for the update and
    // comes before this one.
    const auto packaged = engine().files.createFolder("packaged");
    engine().files.addSearchPath(packaged);
    writeFile(packaged / "x.ccbi", R"(<layout><node name="Late"/></layout>)");
    write("x.ccbi", R"(<layout><node name="New"/></layout>)");
    // The update has no Late, yet the loaded layout must find it, as the packaged one has it.
    EXPECT_TRUE(load("x")->find("Late"));
    write("x.ccbi", R"(<layout><node name="New"/><node name="Late"/></layout>)");
    // Makes the engine look for the file afresh after it was rewritten. The New found next exists
    // in the update alone.
    engine().files.forgetFound();
    EXPECT_TRUE(load("x")->find("New"));
}

TEST_F(LayoutTest, AScreenNamesItsMembersOnce) {
    auto box = made<Box>(R"(<label name="1Title" text="Hi"/><button name="Yes" size="100 50"/>)");
    EXPECT_EQ(box->Title.text(), "Hi");
    EXPECT_EQ(box->find("No"), nullptr);
    box->Title.remove(); // the layout still holds it
    steps(1);
    EXPECT_EQ(box->Title.text(), "Hi");

    // First Yes is missing, then it is there but a plain node instead of a button.
    for (const char* wrong : {"<label name=\"1Title\"/>", "<label name=\"1Title\"/><node name=\"Yes\"/>"}) {
        try {
            made<Box>(wrong);
            ADD_FAILURE() << wrong;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), HasSubstr("test.ccbi"));
            EXPECT_THAT(error.what(), HasSubstr("Yes"));
        }
    }
}

TEST_F(LayoutTest, ErrorsNameFileAndLine) {
    for (const char* wrong : {
             "<label text=\"a\"",                                 // not closed
             "<lable/>",                                          // neither kind nor look
             "<label txt=\"a\"/>",                                // no such attribute
             "<node at=\"10\"/>",                                 // no place
             "<node at=\"9 9\"><panel/></node>",                  // as large as a point
             "<node visible=\"true\"/>",                          // yes or no
             "<label text-EN=\"Hi\"/>",                           // not in the language in use
             "<node name=\"a\"/><node name=\"a\"/>",              // two of a name
             "<button click=\"a\" events=\"2\"/>",                // no such event
             "<timeline><key node=\"b\" scale=\"2\"/></timeline>" // no such node
         }) {
        try {
            made(std::string("\n\n") + wrong);
            ADD_FAILURE() << wrong;
        } catch (const std::runtime_error& error) {
            EXPECT_THAT(error.what(), HasSubstr("test.ccbi:3: ")) << wrong;
        }
    }
    EXPECT_THROW(load("ccbUI/none"), std::runtime_error);
    // A file that includes itself must end in an error instead of loading without end.
    write("ccbUI/ring.ccbi", "<layout><layout file=\"ccbUI/ring\"/></layout>");
    EXPECT_THROW(load("ccbUI/ring"), std::runtime_error);
}

TEST_F(LayoutTest, PlacesCountFromTheParent) {
    auto layout = made(R"(
        <node name="cover"/>
        <node name="point" at="50% 100%-40"/>
        <panel name="panel"><label name="inside" anchor="top left" at="0 100%"/></panel>
        <grid count="5" columns="3" cell="50 40" at="0 0" anchor="bottom left">
            <node name="Cell{n}" size="10 10"/>
            <grid as="m" count="2" cell="10 10"><node name="{m}Drop{n}"/></grid>
        </grid>)");
    // Brings positions from different parents into the layout's own coordinates, so that they can
    // be compared.
    const auto place = [&](const char* name) {
        const Node& node = layout->get<Node>(name);
        return layout->fromWindow(node.windowPosition());
    };
    // Without a size or place, a node covers its parent.
    EXPECT_EQ(layout->get<Node>("cover").bounds(), (Rect{0, 0, 400, 300}));
    EXPECT_EQ(place("point"), (Point{200, 260}));
    EXPECT_EQ(layout->get<Node>("panel").size(), (Size{400, 280}));
    // The panel is centred, so its lower edge is at (300 - 280) / 2 = 10 and its top at 10 + 280 =
    // 290.
    EXPECT_EQ(place("inside"), (Point{0, 290}));
    // Five cells in three columns make two rows, filled from the top: the first middle is at x =
    // 25 and y = 40 + 20.
    EXPECT_EQ(place("Cell1"), (Point{25, 60}));
    EXPECT_EQ(place("Cell5"), (Point{75, 20}));
    // The inner pair is 20 wide and centred in the fifth cell at x = 75, so its second drop sits
    // at 65 + 15 = 80.
    EXPECT_EQ(place("2Drop5"), (Point{80, 20}));
}

TEST_F(LayoutTest, CaptionsFollowTheLanguage) {
    const char* caption = R"(<button name="a" size="9 9" text-CN="是" text-EN="Yes"/>)";
    EXPECT_EQ(made(caption)->get<Button>("a").caption().text(), "是");
    engine().language = "EN";
    EXPECT_EQ(made(caption)->get<Button>("a").caption().text(), "Yes");
}

TEST_F(LayoutTest, NestedFilesGiveTheirMembersAndButtons) {
    write("ccbUI/inner.ccbi", R"(<layout size="100 100">
        <label name="a" text="inner"/><label name="b" text="inner"/>
        <button name="press" size="100 100" click="onClick"/>
    </layout>)");
    auto layout = made(R"(<label name="a" text="outer"/><layout file="ccbUI/inner.ccbi" name="part"/>)",
                       {{"onClick", note("click")}});
    // The outer layout's own member wins over a nested one of the same name. A name that only the
    // nested file has is found from outside as well.
    EXPECT_EQ(layout->get<Label>("a").text(), "outer");
    EXPECT_EQ(layout->get<Label>("b").text(), "inner");
    EXPECT_EQ(layout->get<Layout>("part").get<Label>("a").text(), "inner");
    engine().director.scene().add(layout);
    // The callback was handed to the outer layout alone, yet it must reach the button of the
    // nested file.
    tap(layout->get<Node>("press"));
    EXPECT_THAT(heard, ElementsAre("click"));
}

TEST_F(LayoutTest, ButtonsCallBackForTheirEvents) {
    const std::string buttons = R"(<button name="a" size="50 50" at="100 100" click="onA"/>
                                   <button name="b" size="50 50" at="200 100" click="onB" events="1 32"/>)";
    const auto event = [&](Button&, ControlEvent what) { heard.push_back(text(int(what))); };
    auto layout = made(buttons, {{"onA", event}, {"other", note("other")}});
    // The button whose callback is missing is logged; the callback that no button asks for is not.
    EXPECT_THAT(logged, ElementsAre(HasSubstr("onB")));
    engine().director.scene().add(layout);
    const auto tapBoth = [&] {
        heard.clear();
        tap(layout->get<Node>("a"));
        tap(layout->get<Node>("b"));
        return heard;
    };
    EXPECT_THAT(tapBoth(), ElementsAre("32"));
    layout->setCallbacks({{"onB", event}});
    // Giving onB afterwards leaves onA in place. Button a names no events and reports 32, while b
    // reports both of its own, in the order of the touch.
    EXPECT_THAT(tapBoth(), ElementsAre("32", "1", "32"));
    logged.clear();
    made(buttons); // a backdrop: no callbacks at all are no fault
    EXPECT_THAT(logged, ElementsAre());
}

TEST_F(LayoutTest, TimelinesLeadNodesThroughTheirKeys) {
    auto layout = made(R"(<node name="a" scale="2"/><timeline name="play">
        <key time="0"   node="a" at="0 0"   scale="0"/>
        <key time="0.5" node="a" at="100 0" visible="no"/>
        <key time="1"   node="a" at="100 50%" scale="1" ease="out"/>
    </timeline>)");
    const Node& node = layout->get<Node>("a");
    engine().director.scene().add(layout);
    seconds(1);
    EXPECT_EQ(node.position(), (Point{200, 150})); // as laid out
    layout->playAnimation("play");
    // The keys at time 0 apply at once, without a step.
    EXPECT_EQ(node.position(), (Point{0, 0}));
    // The first key that speaks of visibility is at 0.5, and its value holds from the start.
    EXPECT_FALSE(node.visible());
    seconds(0.25);
    EXPECT_NEAR(node.position().x, 50, 1e-3);
    seconds(0.25);
    // The key at 0.5 has no scale, so the scale runs from 0 to 1 over the whole second. Easing out
    // makes it 0.75 at half time, and 0.75 * 2 = 1.5.
    EXPECT_NEAR(node.scaleX(), 1.5, 1e-3); // of the 2 that it was laid out with
    seconds(3);
    // Long past the end the last key still holds: x is 100 and y is 50% of 300.
    EXPECT_EQ(node.position(), (Point{100, 150}));
    EXPECT_EQ(node.scaleX(), 2);
}

TEST_F(LayoutTest, KeyframesCallBackOncePerPass) {
    const std::string timeline = R"(<timeline auto="yes" loop="yes">
        <key time="0" call="1:begin"/><key time="0.1" call="2:sound"/><key time="0.1" call="1:end"/>
    </timeline>)";
    auto layout = made(timeline, {{"begin", note("begin")}, {"end", note("end")}, {"sound", note("sound")}});
    seconds(1); // waits for the stage
    EXPECT_THAT(heard, ElementsAre());
    engine().director.scene().add(layout);
    // Two passes of 0.1 seconds. The sound call stays unheard although a callback of that name was
    // given, and two calls at the same time do not disturb each other.
    seconds(0.2);
    EXPECT_THAT(heard, ElementsAre("begin", "end", "begin", "end"));

    layout->setCallbacks({{"end", note("new")}}); // keyframes keep theirs
    heard.clear();
    seconds(0.1);
    EXPECT_THAT(heard, ElementsAre("begin", "end"));
}

TEST_F(LayoutTest, AKeyframeMayRemoveOrReplayTheLayout) {
    const char* timeline = R"(<timeline auto="yes"><key time="0.1" call="1:onComplete"/></timeline>)";
    int calls = 0;
    // Replays from within its own keyframe after the first and second call, which makes three in
    // all. The timeline has no name in the XML and is played by the default one.
    auto again = made(timeline, {{"onComplete", [&](Layout& layout) {
                                      if (++calls < 3) layout.playAnimation("Default Timeline");
                                  }}});
    auto passing = made(timeline, {{"onComplete", [](Layout& layout) { layout.remove(); }}});
    engine().director.scene().add(again);
    engine().director.scene().add(passing);
    // Gives up the test's own reference, so the scene alone keeps the layout alive and removing it
    // in the callback lets it go while its timeline is running.
    const Weak<Layout> gone = std::exchange(passing, nullptr);
    seconds(1);
    EXPECT_EQ(calls, 3);
    EXPECT_FALSE(gone);
}
