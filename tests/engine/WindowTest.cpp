#include "engine/Window.h"
#include "engine/ScrollView.h"
#include "engine/Shapes.h"
#include "tests/engine/Headless.h"

#include <SDL.h>

/// A window of 1280 x 1440 pixels for 640 x 960 points: three pixels for two points, and bars at the sides.
class WindowTest : public Headless {
protected:
    Window window{{.width = 640, .height = 960, .offscreen = true}};
    std::vector<std::string> heard;

    void SetUp() override {
        SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 1280, 1440);
        const auto hear = [this](const char* what) {
            return [this, what](const Touch& touch) {
                heard.push_back(text(what, ' ', touch.finger, ": ", std::lround(touch.at.x), ' ',
                                     std::lround(touch.at.y)));
            };
        };
        engine().director.scene().setTouch(
            {.began = [=](const Touch& touch) { return hear("began")(touch), Claim::Take; },
             .moved = hear("moved"),
             .ended = hear("ended"),
             .cancelled = hear("cancelled")});
    }

    /// An event as the system would send it; `fill` says what matters of it.
    void send(
        Uint32 type, const std::function<void(SDL_Event&)>& fill = [](SDL_Event&) {}) {
        SDL_Event event{};
        event.type = type;
        fill(event);
        SDL_PushEvent(&event);
        window.frame();
    }
    void mouse(Uint32 type, int x, int y, Uint8 button = SDL_BUTTON_LEFT) {
        send(type, [=](SDL_Event& event) {
            if (type == SDL_MOUSEMOTION)
                event.motion.x = x, event.motion.y = y;
            else
                event.button.x = x, event.button.y = y, event.button.button = button;
        });
    }
    void finger(Uint32 type, float x, float y) {
        send(type,
             [=](SDL_Event& event) { event.tfinger.fingerId = 7, event.tfinger.x = x, event.tfinger.y = y; });
    }
    void press(SDL_Keycode key) {
        for (const Uint32 type : {SDL_KEYDOWN, SDL_KEYUP})
            send(type, [=](SDL_Event& event) { event.key.keysym.sym = key; });
    }
};

TEST_F(WindowTest, FingersAndTheMouseAreTouchesInPoints) {
    mouse(SDL_MOUSEBUTTONDOWN, 640, 720);
    finger(SDL_FINGERDOWN, 0.125f, 0);
    mouse(SDL_MOUSEBUTTONDOWN, 0, 0, SDL_BUTTON_RIGHT);
    mouse(SDL_MOUSEMOTION, 655, 720);
    finger(SDL_FINGERUP, 0.125f, 0);
    send(SDL_WINDOWEVENT, [](SDL_Event& event) { event.window.event = SDL_WINDOWEVENT_FOCUS_LOST; });
    mouse(SDL_MOUSEBUTTONUP, 655, 720);
    EXPECT_THAT(heard, testing::ElementsAre("began -1: 320 480", "began 7: 0 960", "moved -1: 330 480",
                                            "ended 7: 0 960", "cancelled -1: 330 480"));
}

TEST_F(WindowTest, TheWheelScrollsWhatAFingerCould) {
    SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 640, 960); // the pointer is in its upper left corner
    const auto view = make<ScrollView>(Size{640, 960});
    view->setContentSize({640, 2000});
    engine().director.scene().add(view);
    const auto scrolls = [&] {
        view->setOffset(view->smallestOffset());
        send(SDL_MOUSEWHEEL, [](SDL_Event& event) { event.wheel.y = -1; });
        steps(5);
        return view->offset().y > view->smallestOffset().y;
    };
    EXPECT_TRUE(scrolls());
    view->setScrollEnabled(false);
    EXPECT_FALSE(scrolls());
    view->setScrollEnabled(true);
    const auto dialog = stage();
    dialog->setTouch({.covers = true});
    EXPECT_FALSE(scrolls());
}

TEST_F(WindowTest, WhoLooksAtAnotherProgramHasLeft) {
    const auto note = [this](const char* what) { return [this, what] { heard.push_back(what); }; };
    engine().device.register_msg_handler(note("left"), note("back"), {}, {});
    for (const int what : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_RESTORED,
                           SDL_WINDOWEVENT_FOCUS_GAINED, SDL_WINDOWEVENT_FOCUS_GAINED})
        send(SDL_WINDOWEVENT, [=](SDL_Event& event) { event.window.event = Uint8(what); });
    steps(1);
    EXPECT_THAT(heard, testing::ElementsAre("left", "back"));
}

TEST_F(WindowTest, KeysGoToWhoeverIsTypedInto) {
    engine().director.scene().onKey([this](int code) { heard.push_back(text("key ", code)); });
    press(SDLK_BACKQUOTE);
    const TextInput input{.typed = [this](const std::string& what) { heard.push_back(what); },
                          .composed = [this](const std::string& what) { heard.push_back(what + "..."); },
                          .erased = [this] { heard.push_back("erased"); },
                          .done = [this] { heard.push_back("done"); }};
    engine().setTextInput(&input);
    press(SDLK_BACKQUOTE);
    send(SDL_TEXTEDITING, [](SDL_Event& event) { strcpy(event.edit.text, "yang"); });
    send(SDL_TEXTINPUT, [](SDL_Event& event) { strcpy(event.text.text, "洋葱"); });
    press(SDLK_BACKSPACE);
    press(SDLK_RETURN);
    press(SDLK_KP_ENTER);
    engine().setTextInput(nullptr);
    EXPECT_THAT(heard, testing::ElementsAre("key 96", "yang...", "洋葱", "erased", "done", "done"));
}

TEST_F(WindowTest, TimeBecomesStepsAndTheRestIsDropped) {
    const uint64_t before = engine().scheduler.steps();
    EXPECT_TRUE(window.frame());
    EXPECT_EQ(engine().scheduler.steps(), before + 1);
    SDL_Delay(200); // twelve steps
    window.frame();
    EXPECT_EQ(engine().scheduler.steps(), before + 7);
    SDL_Event quit{.type = SDL_QUIT};
    SDL_PushEvent(&quit);
    EXPECT_FALSE(window.frame());
}

TEST_F(Headless, APictureAndItsSurroundingsDoNotMix) {
    Window window{{.width = 960, .height = 960, .offscreen = true}}; // the picture is 720 wide
    constexpr Color RED{255, 0, 0}, GREEN{0, 255, 0};
    engine().director.setSurround([=](Renderer& renderer, const Rect& whole) {
        renderer.box({}, whole, {RED, RED, RED, RED});
    });
    const auto wide = make<ColorLayer>(GREEN, Size{2000, 480}); // the lower half of the picture
    wide->setPosition(-500, 0);
    engine().director.scene().add(wide);
    const Picture picture = window.picture();
    const auto at = [&](int x, int y) {
        const uint8_t* pixel = &picture.pixels[size_t(y * picture.width + x) * 4];
        return Color{pixel[0], pixel[1], pixel[2]};
    };
    for (const int beside : {0, 119, 840, 959}) EXPECT_EQ(at(beside, 700), RED) << beside;
    for (const int inside : {120, 839}) {
        EXPECT_EQ(at(inside, 200), BLACK) << inside;
        EXPECT_EQ(at(inside, 700), GREEN) << inside;
    }
}
