#pragma once
#include "base/Random.h"
#include "base/Text.h"
#include "engine/Renderer.h"
#include "src/common/GuildClipLayer.h"
#include "tools/run/Network.h"
#include "tools/run/Run.h"

#include <atomic>

class Button;
struct PlayerAccount;

/// The buttons that the player can see.
std::vector<Button*> visibleButtons();
/// Whether the player is past the login.
bool isPlaying();
/// With which somebody presses it.
Gesture tap(const Node& node);

template <class T> const T& oneOf(Random& random, const std::vector<T>& all) {
    return all[size_t(random.range(0, int64_t(all.size()) - 1))];
}

/// Somebody who knows nothing of the game and tries everything: fingers on what can be touched and beside it,
/// several at once and in haste, keys, texts, calls that interrupt, a bad network. Equal seeds do the same.
class RandomPlayer {
public:
    /// Begins with a new account. The folder, which is emptied, keeps the game's state and its log.
    RandomPlayer(const std::filesystem::path& folder, uint64_t seed);
    ~RandomPlayer();

    /// Plays for so many seconds of the game's time. Throws what goes wrong.
    void play(double seconds);
    /// A year passes, and he comes back with heroes and levels.
    void returnLater();
    /// Begins anew with some levels and meets what the menus and the next level teach then, clumsily at
    /// first. Throws when he is caught: nothing that can be touched leads on.
    void learn();
    /// Looks for the next battle with a calm hand. Throws when no way leads there.
    void findLevel();
    /// Throws when the game shows something else than the next login would.
    void compare();
    /// Looks whether the game has come to rest, with a good network and no finger on it.
    void rest();

    /// The game's time so far.
    double seconds() const { return mSteps / 60.; }
    /// What was done last, line by line.
    std::string story() const;

private:
    std::atomic<int> mRefused = 0; ///< reports that the server did not believe
    bool mHasConsole = false;      ///< with which he can send for more monsters than a level has
    void step();
    void restart();
    void act();
    void touch();
    void move(const Gesture& gesture);
    Point place();
    Point beside(Point place, int most);
    void hurry();
    bool fight();
    bool enterLevel();
    void goBack();
    void type();
    void interrupt();
    void wait();
    void logIn();
    void settle();
    Ref<PlayerAccount> nextLogin();
    void blunder();
    void calmDown();
    void lookAround();
    void obey();
    template <class... Parts> void note(const Parts&... parts) {
        remember(text(seconds(), " s: ", parts...));
    }
    void remember(std::string deed);

    const std::filesystem::path mServers; ///< the folder of their accounts
    Random mRandom;
    Run mRun;
    Network mNetwork;
    Renderer mBare{true};
    int mSteps = 0;
    std::map<int, Point> mFingers; ///< on the screen
    std::deque<std::string> mStory;
};
