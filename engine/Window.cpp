/*
 * Runs the engine in an SDL window with an OpenGL ES context. Calling frame() over and over keeps
 * it going: waiting events become touches, typed text and app events, the passed time becomes
 * steps of a sixtieth of a second, and after the steps the scene is drawn once. Input comes in
 * window units with y pointing down, while the engine works in design points with y pointing up;
 * both directions of that conversion use the same scale and centre.
 */
#include "engine/Window.h"

#include "base/Log.h"
#include "engine/Engine.h"
#include "engine/ScrollView.h"

#include <SDL.h>

namespace {
/// Time that the machine could not keep up with is dropped beyond this.
constexpr double MOST_DUE = 6;
/// A single step may come so much of its length early or late. So a display that shows about sixty pictures a
/// second gets one step for each, and motion is even.
constexpr double SLACK = 0.8;
constexpr int MOUSE = -1;

constexpr float WHEEL_POINTS = 90; ///< that a notch of the wheel scrolls

/// The topmost that a finger could scroll at this place.
ScrollView* scrollViewAt(const Node& below, Point place) {
    if (!below.visible()) return nullptr;
    const auto& children = below.children();
    // Later children and deeper descendants are asked first, so an inner scroll view wins over the
    // one that holds it.
    for (size_t i = children.size(); i-- > 0;) {
        if (ScrollView* const found = scrollViewAt(*children[i], place)) return found;
        auto* const view = dynamic_cast<ScrollView*>(children[i].get());
        if (view && view->scrollEnabled() && view->reachable() && view->containsWindow(place)) return view;
    }
    return nullptr;
}

// 1080 x 1920 has shape 1.78 and gives 640 x 1138; 1024 x 768 has 0.75, and 960 / 0.75 = 1280 is
// cut to 720, so 720 x 960. At 1.5 both branches agree on 640 x 960.
Size pointsFor(float width, float height) {
    const float shape = height / width;
    if (shape >= 1.5f) return {640, std::min(640 * shape, 1496.f)};
    return {std::min(960 / shape, 720.f), 960};
}
}

Window::Window(const Options& options) {
    if (options.offscreen) SDL_setenv("SDL_VIDEODRIVER", "offscreen", true);
    // Otherwise SDL would make mouse events from touches as well, and one finger would count
    // twice.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO))
        throw std::runtime_error(std::string("no window: ") + SDL_GetError());
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    float fit = 1; // into the screen, with room for a title bar
    if (SDL_Rect screen; std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen"
                         && SDL_GetDisplayUsableBounds(0, &screen) == 0)
        fit =
            std::min(float(screen.w) / float(options.width), 0.95f * float(screen.h) / float(options.height));
    mWindow = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                               int(float(options.width) * fit), int(float(options.height) * fit),
                               SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    mContext = mWindow ? SDL_GL_CreateContext(mWindow) : nullptr;
    if (!mContext) throw std::runtime_error(std::string("no window: ") + SDL_GetError());
    SDL_GL_SetSwapInterval(1);
    SDL_StopTextInput();
    mPoints = pointsFor(float(options.width), float(options.height));
    mRenderer = std::make_unique<Renderer>();
}

Window::~Window() {
    // Member destructors run only after this body, when the context would be gone, so the renderer
    // goes first.
    mRenderer.reset();
    SDL_GL_DeleteContext(mContext);
    SDL_DestroyWindow(mWindow);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Point Window::toPoints(float x, float y) const {
    int width, height;
    SDL_GetWindowSize(mWindow, &width, &height);
    // The smaller scale fits the whole picture in and leaves margins, where points fall outside
    // mPoints. At 1280 x 1920 for 640 x 960 the scale is 2, and the window position (640, 0)
    // becomes (320, 960), the middle of the top edge.
    const float scale = std::min(float(width) / mPoints.width, float(height) / mPoints.height);
    return {(x - float(width) / 2) / scale + mPoints.width / 2,
            (float(height) / 2 - y) / scale + mPoints.height / 2};
}

void Window::handle(const SDL_Event& event) {
    Touches& touches = engine().touches;
    const auto finger = [&](auto call) {
        // SDL gives fingers as fractions of the window, from 0 to 1.
        int width, height;
        SDL_GetWindowSize(mWindow, &width, &height);
        (touches.*call)(int(event.tfinger.fingerId),
                        toPoints(event.tfinger.x * float(width), event.tfinger.y * float(height)));
    };
    const TextInput* input = engine().textInput();
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT)
            touches.began(MOUSE, toPoints(float(event.button.x), float(event.button.y)));
        break;
    case SDL_MOUSEMOTION: touches.moved(MOUSE, toPoints(float(event.motion.x), float(event.motion.y))); break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT)
            touches.ended(MOUSE, toPoints(float(event.button.x), float(event.button.y)));
        break;
    case SDL_MOUSEWHEEL: {
        int x, y;
        SDL_GetMouseState(&x, &y);
        const float way = WHEEL_POINTS * float(event.wheel.y);
        if (ScrollView* const view = scrollViewAt(engine().director.scene(), toPoints(float(x), float(y))))
            view->setOffset(view->offset() + Point{way, -way}, true);
        break;
    }
    case SDL_FINGERDOWN: finger(&Touches::began); break;
    case SDL_FINGERMOTION: finger(&Touches::moved); break;
    case SDL_FINGERUP: finger(&Touches::ended); break;
    case SDL_WINDOWEVENT:
        switch (event.window.event) {
        case SDL_WINDOWEVENT_FOCUS_LOST:
        case SDL_WINDOWEVENT_MINIMIZED: setAway(true); break;
        case SDL_WINDOWEVENT_FOCUS_GAINED: setAway(false); break;
        default: break;
        }
        break;
    case SDL_APP_LOWMEMORY: engine().device.raise(AppEvent::MemoryWarning); break;
    case SDL_TEXTINPUT:
        if (input) input->typed(event.text.text);
        break;
    case SDL_TEXTEDITING:
        if (input) input->composed(event.edit.text);
        break;
    case SDL_KEYDOWN:
        // A return that ends a composed word is only heard when it is let go; it must not end the text.
        if (input && event.key.keysym.sym == SDLK_BACKSPACE) input->erased();
        // selected may be empty and is tested before the call; typed, composed, erased and done
        // are called untested, so whoever takes input must set them.
        if (input && input->selected && event.key.keysym.sym == SDLK_a && event.key.keysym.mod & KMOD_CTRL)
            input->selected();
        if (input && (event.key.keysym.sym == SDLK_RETURN || event.key.keysym.sym == SDLK_KP_ENTER))
            input->done();
        break;
    case SDL_KEYUP:
        if (!input) engine().keyReleased(int(event.key.keysym.sym));
        break;
    default: break;
    }
}

/// Who looks at another program has left the game, whether he still sees it or not.
void Window::setAway(bool away) {
    // Minimizing may bring a lost focus as well; only the first of the two raises Background.
    if (std::exchange(mAway, away) == away) return;
    if (away) engine().touches.cancelAll();
    engine().device.raise(away ? AppEvent::Background : AppEvent::Foreground);
    if (!away) engine().device.raise(AppEvent::Active);
}

/// While somebody is typed into. What an input method offers stands below the text.
void Window::showKeyboard() {
    const TextInput* input = engine().textInput();
    if (!input) return SDL_StopTextInput();
    int width, height;
    SDL_GetWindowSize(mWindow, &width, &height);
    const float scale = std::min(float(width) / mPoints.width, float(height) / mPoints.height);
    const Rect typed = input->place ? input->place() : Rect{};
    // The reverse of toPoints(), taken from the top edge because SDL counts downwards. With scale
    // 2 in a 1280 x 1920 window, a text at x 100 with its top at 440 lands at (200, 1040).
    const SDL_Rect place{int(float(width) / 2 + (typed.x - mPoints.width / 2) * scale),
                         int(float(height) / 2 - (typed.top() - mPoints.height / 2) * scale),
                         int(typed.width * scale), int(typed.height * scale)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
}

void Window::draw() {
    int width, height;
    SDL_GL_GetDrawableSize(mWindow, &width, &height);
    mRenderer->begin(mPoints, width, height);
    engine().draw(*mRenderer);
    mRenderer->end();
}

bool Window::frame() {
    if (bool(engine().textInput()) != bool(SDL_IsTextInputActive())) showKeyboard();
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT) mOpen = false;
        engine().guard([&] { handle(event); });
    }

    const double now = double(SDL_GetPerformanceCounter()) / double(SDL_GetPerformanceFrequency());
    // The first frame has no past: no time is added, and mDue, which starts at 1, gives one step.
    if (mLast == 0) mLast = now;
    mDue = std::min(mDue + (now - std::exchange(mLast, now)) * 60, MOST_DUE);
    // Anything between 0.2 and 1.8 counts as one step, and the rest is carried on, even below
    // zero: 0.5 due leaves -0.5. 2.7 gives two and leaves 0.7; less than 0.2 gives none.
    const int steps = std::abs(mDue - 1) < SLACK ? 1 : int(std::max(mDue, 0.));
    if (steps == 0) {
        // Sleeps until 0.2 of a step is due. At -0.3 half a step is missing, 8.3 ms, cut to 8 and
        // made 9 by the added one.
        SDL_Delay(Uint32((1 - SLACK - mDue) * 1000 / 60) + 1);
        return mOpen;
    }
    mDue -= steps;
    for (int i = 0; i < steps; ++i) engine().tick();

    // The engine goes on while minimized; without a swap to wait for, the delay above keeps the
    // loop from spinning.
    if (SDL_GetWindowFlags(mWindow) & SDL_WINDOW_MINIMIZED) return mOpen;
    draw();
    SDL_GL_SwapWindow(mWindow);
    if (!std::exchange(mShown, true)) logLine("the first picture is on the screen");
    return mOpen;
}

Picture Window::picture() {
    // Drawn anew, as a swap leaves the contents of the back buffer undefined.
    draw();
    return mRenderer->read();
}
