#pragma once
#include "engine/Engine.h"
#include "src/screens/Game.h"

/// The topmost of all that layouts give this name and the player can see; null when there is none.
Node* findShown(Node& below, const std::string& name);

/// The game as tools run it: without a window, stepped by hand, on a clock that follows the steps.
class Run {
public:
    /// The state of the game lies in this folder.
    Run(std::filesystem::path folder, Size window, double time);

    /// Closes the game, if it runs, and starts it. Throws when something of the old one is left.
    void start(Connection::Transport transport = {});
    /// One sixtieth of a second. Throws what halts the game.
    void step();
    /// Moves a finger over the screen, or just touches it.
    void swipe(Point from, Point to);

    Size window; ///< of the next start
    ManualClock clock;

private:
    std::filesystem::path mFolder;
    std::unique_ptr<Engine> mEngine;
    std::optional<Game> mGame;
};
