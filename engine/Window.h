#pragma once
#include "engine/Renderer.h"

struct SDL_Window;
class Node;

/// What a node that is typed into hears from the keyboard.
struct TextInput {
    std::function<void(const std::string& text)> typed;    ///< finished characters
    std::function<void(const std::string& text)> composed; ///< not finished yet; replaces what it said before
    std::function<void()> erased, done;                    ///< backspace; return
    std::function<void()> selected = {};                   ///< all of it, to be typed over or erased
    std::function<Rect()> place = {};                      ///< of the text, in the window
};

/// A window, or a picture in memory when there is no screen, and the loop that keeps the program going.
/// Make it before the engine and let it live longer.
class Window {
public:
    struct Options {
        std::string title = "";
        int width = 640, height = 960; ///< pixels; on a screen it opens as large as fits, in this shape
        bool offscreen = false;
    };
    explicit Window(const Options& options);
    ~Window();

    /// Design points for a window of this shape: 640 x 960, and more in one direction, up to 720 or 1496.
    Size points() const { return mPoints; }
    Renderer& renderer() { return *mRenderer; }

    /// Handles input, lets the time that has passed pass in the engine, and draws; waits a little when none
    /// has. False when the window closes.
    bool frame();
    /// Draws the engine's present picture without any time.
    Picture picture();

private:
    void handle(const union SDL_Event& event);
    void setAway(bool away);
    Point toPoints(float x, float y) const;
    void showKeyboard();
    void draw();

    SDL_Window* mWindow = nullptr;
    void* mContext = nullptr;
    Size mPoints;
    std::unique_ptr<Renderer> mRenderer;
    double mLast = 0, mDue = 1; ///< the time of the last frame; the steps that are due
    bool mOpen = true, mShown = false;
    bool mAway = false; ///< behind another program
};
