#include "base/Log.h"
#include "engine/Label.h"
#include "engine/Shapes.h"
#include "engine/Sprite.h"
#include "engine/Window.h"
#include "tests/engine/Headless.h"

/// Draws in memory and looks at telling pixels; a point is a pixel. All tests share the window, which is slow
/// to open.
class DrawTest : public Headless {
    static inline std::unique_ptr<Window> opened;

protected:
    Window& window = *opened;
    Picture picture;

    static void SetUpTestSuite() {
        opened = std::make_unique<Window>(Window::Options{.width = 640, .height = 960, .offscreen = true});
    }
    static void TearDownTestSuite() { opened.reset(); }

    Color at(int x, int y) const {
        const uint8_t* pixel = &picture.pixels[(size_t(959 - y) * 640 + size_t(x)) * 4];
        return {pixel[0], pixel[1], pixel[2]};
    }
    void draw() { picture = window.picture(); }

    /// A frame of one colour, or with a clear ring around its middle half.
    Ref<Frame> frame(Color color, int size = 40, bool ring = false) {
        const int from = ring ? size / 4 : 0, to = size - from;
        Picture pixels{size, size, std::vector<uint8_t>(size_t(size * size) * 4)};
        std::vector<uint8_t> line;
        for (int x = from; x < to; ++x) line.insert(line.end(), {color.r, color.g, color.b, color.a});
        for (int y = from; y < to; ++y) std::ranges::copy(line, &pixels.pixels[size_t(y * size + from) * 4]);
        auto made = make<Frame>();
        made->texture = make<Texture>(std::move(pixels));
        made->size = {float(size), float(size)};
        made->trimmed = {0, 0, float(size), float(size)};
        return made;
    }
    Ref<Sprite> sprite(Color color, Point place, int size = 40) {
        auto made = make<Sprite>(frame(color, size));
        made->setPosition(place);
        engine().director.scene().add(made);
        return made;
    }
};

namespace {
constexpr Color RED{255, 0, 0}, GREEN{0, 255, 0}, BLUE{0, 0, 255};
void expectNear(Color a, Color b) {
    EXPECT_NEAR(a.r, b.r, 3);
    EXPECT_NEAR(a.g, b.g, 3);
    EXPECT_NEAR(a.b, b.b, 3);
}
}

TEST_F(DrawTest, HigherNodesCoverLowerOnesInOneCall) {
    auto low = sprite(RED, {100, 100}), high = sprite(GREEN, {110, 100});
    auto behind = make<Sprite>(frame(BLUE, 60));
    behind->setPosition(20, 20);
    low->add(behind, -1);
    low->setZ(-0.5);
    draw();
    expectNear(at(110, 100), GREEN);
    expectNear(at(85, 100), RED);
    expectNear(at(75, 100), BLUE);
    expectNear(at(10, 10), BLACK);
    EXPECT_EQ(window.renderer().draws(), 1);
}

TEST_F(DrawTest, PicturesOfAnyNumberOfPagesGoIntoOneCall) {
    for (int i = 0; i < 100; ++i)
        sprite({uint8_t(i * 2), 0, 0}, {float(i % 10 * 60 + 30), float(i / 10 * 60 + 30)});
    auto large = sprite(BLUE, {320, 800}, 1600); // larger than half a page
    large->setScale(0.1f);
    large->setShade(Shade::Grey);
    draw();
    EXPECT_EQ(window.renderer().draws(), 1);
    for (int i = 0; i < 100; ++i) expectNear(at(i % 10 * 60 + 30, i / 10 * 60 + 30), {uint8_t(i * 2), 0, 0});
    expectNear(at(320, 800), {28, 28, 28});
}

TEST_F(DrawTest, APictureMayShowMoreThanThePagesHold) {
    std::vector<Ref<Sprite>> all;
    for (int i = 0; i < 8; ++i) {
        all.push_back(sprite({uint8_t(i * 20), 0, 0}, {float(i * 50 + 30), 100}, 2000));
        all.back()->setScale(0.02f);
    }
    for (int turn = 0; turn < 2; ++turn) {
        draw();
        for (int i = 0; i < 8; ++i) expectNear(at(i * 50 + 30, 100), {uint8_t(i * 20), 0, 0});
    }
    // What is gone leaves its room to others.
    for (int i = 1; i < 8; ++i) all[size_t(i)]->remove();
    draw();
    draw();
    EXPECT_EQ(window.renderer().draws(), 1);
}

TEST_F(DrawTest, WhatIsOnTheScreenStaysOnThePagesWhileOthersCanGo) {
    // Each fills a page, and there are six.
    const auto show = [&](int place) {
        auto made = sprite({uint8_t(place * 20), 0, 0}, {float(place * 50 + 30), 100}, 2000);
        made->setScale(0.02f);
        return made;
    };
    for (int i = 0; i < 3; ++i) show(i);
    const int before = window.renderer().uploads();
    for (int i = 3; i < 8; ++i) {
        auto passing = show(i);
        draw();
        for (int k = 0; k < 3; ++k) expectNear(at(k * 50 + 30, 100), {uint8_t(k * 20), 0, 0});
        expectNear(at(i * 50 + 30, 100), {uint8_t(i * 20), 0, 0});
        passing->setVisible(false);
    }
    EXPECT_EQ(window.renderer().uploads() - before, 8);

    // One that needs nearly all of them comes too.
    auto giant = sprite(BLUE, {320, 500}, 4090);
    giant->setScale(0.02f);
    draw();
    expectNear(at(320, 500), BLUE);
    expectNear(at(30, 100), BLACK);
    expectNear(at(80, 100), {20, 0, 0});
}

TEST_F(DrawTest, LargePicturesHaveNoSeams) {
    constexpr int SIDE = 1100; // three pieces across
    Picture ramp{SIDE, SIDE, std::vector<uint8_t>(SIDE * SIDE * 4)};
    uint8_t* pixel = ramp.pixels.data();
    for (int y = 0; y < SIDE; ++y)
        for (int x = 0; x < SIDE; ++x, pixel += 4)
            pixel[0] = uint8_t(x / 5), pixel[1] = uint8_t(y / 5), pixel[3] = 255;
    auto made = frame(RED, SIDE);
    made->texture = make<Texture>(std::move(ramp));
    auto shown = make<Sprite>(made);
    shown->setPosition(320, 480);
    engine().director.scene().add(shown);
    for (const float scale : {1.f, 0.5f, 0.27f}) {
        shown->setScale(scale);
        draw();
        const int reach = std::min(int(float(SIDE / 2) * scale) - 2, 318);
        for (int i = -reach; i <= reach; ++i) {
            const auto value = [&](int step) { return uint8_t((SIDE / 2 + float(step) / scale) / 5); };
            expectNear(at(320 + i, 480 + i), {value(i), value(-i), 0});
        }
    }
}

TEST_F(DrawTest, SamplingIsSmoothOrNearest) {
    const std::vector<uint8_t> halves{255, 0, 0, 255, 0, 255, 0, 255};
    for (const bool smooth : {true, false}) {
        SCOPED_TRACE(smooth);
        auto both = frame(RED, 2);
        both->texture = make<Texture>(Picture{2, 1, halves});
        both->texture->setSmooth(smooth);
        auto shown = make<Sprite>(both);
        shown->setScale(50);
        shown->setPosition(320, 480);
        engine().director.scene().add(shown);
        draw();
        const Color middle = at(315, 480); // one twentieth left of where the colours meet
        EXPECT_EQ(middle.g < 5, !smooth);
        expectNear(at(275, 480), RED); // no neighbour shines in at the edge
        shown->remove();
    }
}

TEST_F(DrawTest, OpacityPassesThroughContainersOnly) {
    auto group = stage();
    auto sheet = make<Sprite>(frame(WHITE)), inner = make<Sprite>(frame(WHITE, 10));
    group->add(sheet);
    sheet->add(inner);
    group->setPosition(100, 100);
    inner->setPosition(20, 20);
    sheet->setOpacity(0);
    draw();
    expectNear(at(100, 100), WHITE);
    expectNear(at(90, 90), BLACK);
    group->setOpacity(128);
    draw();
    expectNear(at(100, 100), {128, 128, 128});
}

TEST_F(DrawTest, Shades) {
    auto one = sprite({200, 100, 0}, {100, 100});
    one->setShade(Shade::Grey);
    auto two = sprite({0, 0, 0}, {200, 100});
    two->setShade(Shade::Overlay);
    two->setColor({200, 0, 100});
    draw();
    expectNear(at(100, 100), {119, 119, 119});
    expectNear(at(200, 100), {100, 0, 50});
}

TEST_F(DrawTest, BlendPairs) {
    sprite({200, 100, 50}, {100, 100});
    auto layer = make<ColorLayer>(Color{128, 128, 128, 255}, Size{640, 960});
    layer->setBlend(Blend::Multiply);
    engine().director.scene().add(layer);
    auto unseen = make<ColorLayer>(RED, Size{640, 960});
    unseen->setBlend(Blend::Nothing);
    engine().director.scene().add(unseen);
    draw();
    expectNear(at(100, 100), {100, 50, 25});
}

TEST_F(DrawTest, ClipsFollowThePixelsOfTheirStencil) {
    struct Case {
        const char* name;
        bool inverted, hidden;
        Color middle, ring;
    };
    for (const Case& one : {Case{"normal", false, false, RED, BLACK},
                            {"inverted", true, false, BLACK, RED},
                            {"hidden inverted", true, true, RED, RED}}) {
        SCOPED_TRACE(one.name);
        auto stencil = make<Sprite>(frame(WHITE, 80, true));
        stencil->setPosition(100, 100);
        stencil->setOpacity(0);
        stencil->setVisible(!one.hidden);
        auto clip = make<ClipNode>(stencil, one.inverted);
        engine().director.scene().add(clip);
        auto content = make<ColorLayer>(RED, Size{640, 960});
        clip->add(content);
        draw();
        expectNear(at(100, 100), one.middle);
        expectNear(at(65, 100), one.ring);
        clip->remove();
    }
}

TEST_F(DrawTest, ClipsNest) {
    const auto box = [](float x, float y, float width, float height, Color color = {0, 0, 0, 0}) {
        auto made = make<ColorLayer>(color, Size{width, height});
        made->setPosition(x, y);
        return made;
    };
    auto outer = make<ClipNode>(box(100, 100, 100, 100), true); // a clear layer still cuts as a whole
    auto inner = make<ClipNode>(box(150, 50, 100, 100));
    auto innermost = make<ClipNode>(box(210, 60, 10, 10), true);
    engine().director.scene().add(outer);
    outer->add(inner);
    inner->add(innermost);
    innermost->add(box(0, 0, 640, 960, RED));
    inner->add(box(0, 70, 640, 10, BLUE));
    outer->add(box(0, 300, 640, 10, GREEN));
    outer->add(box(0, 110, 640, 10, GREEN));
    draw();
    expectNear(at(170, 130), BLACK); // cut by the outer one
    expectNear(at(220, 130), RED);
    expectNear(at(220, 170), BLACK); // cut by the inner one
    expectNear(at(215, 65), BLACK);  // cut by the innermost one
    expectNear(at(215, 75), BLUE);
    expectNear(at(260, 75), BLACK);
    expectNear(at(300, 305), GREEN); // clips that have ended leave nothing behind
    expectNear(at(215, 115), GREEN);
    expectNear(at(150, 115), BLACK);
}

TEST_F(DrawTest, ClippedTouchesDoNotReachWhatIsHidden) {
    auto clip = make<ClipNode>(make<ColorLayer>(RED, Size{100, 100}));
    engine().director.scene().add(clip);
    auto button = make<Node>();
    int touches = 0;
    button->setTouch({.began = [&](const Touch&) { return ++touches, Claim::Take; }});
    clip->add(button);
    engine().touches.began(0, {50, 50});
    engine().touches.ended(0, {50, 50});
    engine().touches.began(0, {150, 50});
    EXPECT_EQ(touches, 1);
}

TEST_F(DrawTest, ScenesFadeAsWholePictures) {
    sprite(RED, {320, 480}, 600);
    auto next = makeLayer();
    next->add(make<ColorLayer>(GREEN));
    next->add(make<ColorLayer>(BLUE, Size{640, 480}));
    engine().director.replace(next, 0.5);
    steps(16); // half of the fade
    draw();
    expectNear(at(320, 240), {128, 0, 128}); // no green shines through the blue
    expectNear(at(320, 900), {0, 128, 0});
    steps(16);
    draw();
    expectNear(at(320, 240), BLUE);
}

TEST_F(DrawTest, AFadeBeginsWhenLargePicturesAreThere) {
    sprite(RED, {320, 480}, 600);
    sprite(GREEN, {100, 700}, 50);
    std::promise<void> disk;
    const auto large = make<Frame>();
    large->texture = make<Texture>(300, 300, [here = disk.get_future().share()] {
        here.wait();
        return Picture{300, 300, std::vector<uint8_t>(300 * 300 * 4, 255)};
    });
    large->size = {300, 300};
    large->trimmed = {0, 0, 300, 300};
    engine().frames.add("large.png", large);
    engine().frames.readAhead = true;
    const auto next = makeLayer();
    next->add(make<Sprite>("large.png"));
    next->children().front()->setPosition(320, 480);
    engine().director.replace(next, 0.5);
    for (int i = 0; i < 40; ++i) steps(1), draw();
    expectNear(at(320, 480), RED); // and nothing has stood still for it
    expectNear(at(100, 700), GREEN);
    disk.set_value();
    EXPECT_TRUE(wait([&] { return draw(), !engine().director.fading(); }));
    draw();
    expectNear(at(320, 480), WHITE);
}

TEST_F(DrawTest, NineSlicesKeepTheirCorners) {
    Picture pixels{30, 30, {}};
    for (int y = 0; y < 30; ++y)
        for (int x = 0; x < 30; ++x) {
            const bool corner = (x < 10 || x >= 20) && (y < 10 || y >= 20);
            const Color c = corner ? RED : GREEN;
            pixels.pixels.insert(pixels.pixels.end(), {c.r, c.g, c.b, 255});
        }
    auto made = frame(RED, 30);
    made->texture = make<Texture>(std::move(pixels));
    engine().frames.add("panel.png", made);
    auto panel = make<NineSlice>("panel.png");
    panel->setSize({200, 100});
    panel->setPosition(200, 200);
    engine().director.scene().add(panel);
    draw();
    expectNear(at(105, 155), RED);
    expectNear(at(130, 155), GREEN);
    expectNear(at(294, 244), RED);
    expectNear(at(200, 200), GREEN);
}

TEST_F(DrawTest, ProgressTimersShowTheirShare) {
    engine().frames.add("disc.png", frame(RED, 100));
    struct Case {
        ProgressTimer::Kind kind;
        std::vector<Point> shown, hidden;
    };
    using enum ProgressTimer::Kind;
    for (const auto& [kind, shown, hidden] :
         {Case{FromLeft, {{70, 100}}, {{80, 100}}}, Case{FromTop, {{100, 130}}, {{100, 120}}},
          Case{FromBottom, {{100, 70}}, {{100, 80}}},
          Case{Radial, {{110, 140}, {140, 110}}, {{140, 90}, {90, 140}}}}) {
        auto timer = make<ProgressTimer>("disc.png", kind);
        timer->setPercentage(25);
        timer->setPosition(100, 100);
        engine().director.scene().add(timer);
        draw();
        for (const Point p : shown) expectNear(at(int(p.x), int(p.y)), RED);
        for (const Point p : hidden) expectNear(at(int(p.x), int(p.y)), BLACK);
        timer->remove();
    }
}

TEST_F(DrawTest, LinesAndPolygonsHaveSmoothEdges) {
    auto shapes = make<DrawNode>([](Renderer& renderer, const Transform& world) {
        renderer.line(world, {0, 50.5f}, {640, 50.5f}, 4, WHITE);
        // Concave: the upper corner is drawn in, below the middle of the lower edge's ends.
        const Point corners[] = {{100, 100}, {200, 100}, {200, 200}, {150, 130}, {100, 200}};
        renderer.polygon(world, {150, 110}, corners, WHITE);
    });
    engine().director.scene().add(shapes);
    draw();
    expectNear(at(320, 50), WHITE);
    expectNear(at(320, 48), {128, 128, 128});
    expectNear(at(320, 46), BLACK);
    expectNear(at(150, 120), WHITE);
    expectNear(at(110, 150), WHITE);
    expectNear(at(150, 160), BLACK);
}

TEST_F(DrawTest, TextIsMeasuredAtOnceAndBreaksWhereItMay) {
    Label label("洋葱洋葱洋葱", 20);
    const float line = label.size().height;
    EXPECT_NEAR(label.size().width, 120, 1);
    label.setMaxWidth(50);
    EXPECT_EQ(label.size(), (Size{40, line * 3}));
    label.setText("洋葱。洋葱（洋葱）"); // no mark begins or ends a line that it does not belong to
    EXPECT_EQ(label.size(), (Size{40, line * 5}));
    label.setMaxWidth(201);
    label.setText("洋葱洋葱洋葱洋葱洋葱洋"); // the last character is not left alone
    EXPECT_EQ(label.size(), (Size{140, line * 2}));
    label.setText("a\nb\n");
    EXPECT_NEAR(label.size().height, line * 3, 0.1);
    label.setMaxWidth(Label("abcdefg", 20).size().width + 1);
    label.setText("ab abcdefg");
    const float two = label.size().height; // the word moves down as a whole
    EXPECT_NEAR(two, line * 2, 0.1);
    label.setMaxWidth(Label("abcdefg a", 20).size().width);
    label.setText("abcdefg ab"); // the blank between them counts to neither line
    EXPECT_NEAR(label.size().width, Label("abcdefg", 20).size().width, 0.1);
}

TEST_F(DrawTest, LargeTextShrinksUntilItsWordsFitIntoTheBox) {
    const auto heightAt = [](float size) { return Label("Whirlwind", size).size().height; };
    const auto widthAt = [](float size) { return Label("Whirlwind", size).size().width; };
    for (const auto& [font, room, height] : {std::tuple{30.f, widthAt(30) + 1, heightAt(30)},
                                             {30.f, widthAt(25) + 0.1f, heightAt(25)},
                                             {30.f, widthAt(18), heightAt(20) * 2}, // never smaller than 20
                                             {16.f, widthAt(18), heightAt(16)}}) {
        Label label("Whirlwind", font);
        label.setMaxWidth(room);
        label.setBox({room, 0});
        EXPECT_NEAR(label.size().height, height, 0.1) << font << " in " << room;
    }
}

TEST_F(DrawTest, AnyOtherNameMeansTheFontOfTheSystem) {
    const auto root = engine().files.createFolder("art");
    engine().files.addSearchPath(root);
    writeFile(root / "broken.ttf", "no font");
    const Size size = Label("洋葱 Onion", 20, "Helvetica").size();
    EXPECT_GT(size.width, 80);
    const auto before = redirectLog([](std::string_view) {});
    EXPECT_EQ(Label("洋葱 Onion", 20, "broken.ttf").size(), size);
    redirectLog(before);
}

TEST_F(DrawTest, TextHasInkAndOutline) {
    auto label = make<Label>("一", 80);
    label->setColor(RED);
    label->setOutline(GREEN, 4);
    label->setPosition(320, 480);
    engine().director.scene().add(label);
    draw();
    int red = 0, green = 0;
    for (int y = 440; y < 520; ++y) red += at(320, y) == RED, green += at(320, y) == GREEN;
    EXPECT_GT(red, 3);
    EXPECT_GE(green, 6);
}

TEST_F(DrawTest, MissingArtIsALogLineAndAnEmptyPicture) {
    const auto root = engine().files.createFolder("art");
    engine().files.addSearchPath(root);
    writeFile(root / "broken.png", encodePng({4, 4, std::vector<uint8_t>(64, 255)}).substr(0, 50));
    std::vector<std::string> lines;
    const auto before = redirectLog([&](std::string_view line) { lines.emplace_back(line); });
    auto nothing = make<Sprite>("nothing.png");
    make<Sprite>("nothing.png");
    EXPECT_EQ(nothing->size(), Size{});
    EXPECT_FALSE(engine().frames.exists("nothing.png"));
    EXPECT_FALSE(engine().frames.load("nothing.plist"));
    engine().director.scene().add(make<Sprite>("broken.png"));
    draw();
    redirectLog(before);
    EXPECT_THAT(lines,
                testing::ElementsAre(testing::HasSubstr("nothing.png"), testing::HasSubstr("nothing.plist"),
                                     testing::HasSubstr("broken.png")));

    writeFile(root / "nothing.png", encodePng({4, 4, std::vector<uint8_t>(64, 255)}));
    EXPECT_EQ(make<Sprite>("nothing.png")->size(), (Size{2, 2})); // it has come with an update
}

TEST_F(DrawTest, AtlasesAreFoundByFrameNameAndComeBackAfterAPurge) {
    const auto root = engine().files.createFolder("art");
    engine().files.addSearchPath(root);
    const auto solid = [](int width, int height, uint8_t value) {
        return encodePng({width, height, std::vector<uint8_t>(size_t(width * height * 4), value)});
    };
    const std::string first = solid(3, 3, 128), second = solid(8, 6, 255);
    writeFile(root / "a.pngs", first + second);
    const auto withPicture = [&](const char* place) {
        return text(R"({"pictures":"a.pngs","density":2,"frames":{"x.png":[)", first.size(), ',',
                    second.size(), ',', place, "]}}");
    };
    writeFile(root / "a.plist", withPicture("8,6,0,2,8,8"));
    writeFile(root / "broken.plist", "{\"density\": 2,\n \"frames\":,}");
    writeFile(root / "wrong.plist", R"({"pictures":"a.pngs","density":2,"frames":{"y.png":[4,4]}})");
    engine().frames.readAhead = true;
    int answers = 0;
    for (int i = 0; i < 2; ++i) engine().frames.loadLater("a.plist", [&](bool loaded) { answers += loaded; });
    engine().frames.loadLater("broken.plist", [&](bool loaded) { answers += loaded ? 0 : 10; });
    EXPECT_EQ(answers, 0);
    EXPECT_TRUE(wait([&] { return answers == 12; }));
    EXPECT_EQ(engine().frames.find("x.png")->size, (Size{4, 4}));
    EXPECT_EQ(engine().frames.find("x.png")->trimmed, (Rect{0, 1, 4, 3}));
    engine().frames.purge();
    auto again = make<Sprite>("x.png");
    again->setPosition(100, 100);
    engine().director.scene().add(again);
    draw();
    expectNear(at(100, 100), WHITE);
    expectNear(at(100, 97), BLACK);

    // An update has brought another picture of this name, while the old one is still shown.
    writeFile(root / "a.plist", withPicture("8,6,0,2,80,80"));
    engine().frames.purge();
    again = make<Sprite>("x.png");
    EXPECT_EQ(again->size(), (Size{40, 40}));
    const auto before = redirectLog([](std::string_view) {});
    writeFile(root / "a.plist", "{");
    engine().frames.purge();
    redirectLog(before);
    EXPECT_EQ(engine().frames.find("x.png")->size, (Size{40, 40})) << "a broken update changes nothing";

    const auto errorOf = [](const std::string& atlas) -> std::string {
        try {
            engine().frames.load(atlas);
        } catch (const std::exception& error) { return error.what(); }
        return "none";
    };
    EXPECT_THAT(errorOf("broken.plist"),
                testing::AllOf(testing::HasSubstr("broken.plist"), testing::HasSubstr("line 2")));
    EXPECT_THAT(errorOf("wrong.plist"),
                testing::AllOf(testing::HasSubstr("wrong.plist"), testing::HasSubstr("y.png")));
}
