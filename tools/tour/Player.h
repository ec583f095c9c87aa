#pragma once
#include "engine/Window.h"
#include "tools/run/Run.h"

/// The way to play that lies in the middle of the main menu.
inline constexpr const char* ISLAND = "Size";

/// Somebody who plays the game without a window, and knows things by the names that layouts give them. What
/// does not come within a minute is an error.
class Player {
public:
    /// Pictures, of this size, and the state of the game go to this folder, which is emptied.
    Player(const std::filesystem::path& folder, int width, int height);

    /// Closes the game and starts it again; without an address it calls the servers inside itself.
    void restart(const std::string& serverAddress = "");
    /// Puts the game aside for a moment, as for a call.
    void lookAway();
    bool sees(const std::string& name) const;
    /// Waits until something of this name is there, and touches its middle.
    void tap(const std::string& name);
    /// Moves a finger over the screen, or just touches it.
    void swipe(Point from, Point to) { mRun.swipe(from, to); }
    void tap(Point place) { swipe(place, place); }
    /// Moves a finger over the middle of it to the left.
    void turnPage(const std::string& name);
    /// Presses the topmost button that leads back.
    void goBack();
    void pass(double seconds);
    /// Does what lessons ask for until they ask no more.
    void learn();
    /// Defends the running level by simple rules, for some time or to its end.
    void fight(double seconds = 600);
    /// Waits for it, and a moment more, and saves a picture of the screen, which must fill the window.
    /// Without a name only the moment passes.
    void see(const std::string& title, const std::string& name = "", double seconds = 1);
    /// Waits until the game is at rest and this is so. False when that takes too long.
    bool wait(const std::function<bool()>& moment = [] { return true; });
    /// What a label says.
    std::string read(const std::string& name);

private:
    Node& wait(const std::string& name);
    /// Does what a lesson asks for, if there is one, and saves a picture of it.
    bool answer();

    std::filesystem::path mFolder;
    Window mWindow;
    Run mRun;
    int mPictures = 0;
};
