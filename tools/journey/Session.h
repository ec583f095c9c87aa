#pragma once
#include "base/Random.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"
#include "tools/run/Network.h"
#include "tools/run/Run.h"

/// An account on servers of its own, played without a window: battles by touches, all else by the requests
/// that the game's screens make. Equal seeds play alike.
class Session {
public:
    /// Begins with a new account. The folder is emptied.
    Session(const std::filesystem::path& folder, uint64_t seed);

    /// Sends one of the game's requests and takes the reply:
    ///
    ///     if (session.ask(&Endpoints::Raid, 7, 3)) ...
    template <class Request, class... Fields> Reply ask(Request request, const Fields&... fields) {
        return await([&](const OnReply& done) { (server().*request)(fields..., done); });
    }

    struct Result {
        bool won;
        int lives, stars;
        int clock; ///< seconds left on it
    };
    /// Enters a level, which must be possible, and defends it to the end.
    Result play(int level);
    /// Lets the legion fight against that of another player.
    void fight(int64_t opponent, int rank);

    /// Logs in again at this time of the clock, if it is still to come.
    void comeBack(double time);
    double now() const { return mRun.clock.now(); }
    double played() const { return mPlayed; } ///< seconds in battles, and those since the last login
    double playedNow() const { return mPlayed - mPlayedBefore; }

    /// The step of all battles that took the processor longest.
    struct SlowStep {
        double milliseconds = 0;
        int level = 0;
        double seconds = 0; ///< since the battle began
    };
    const SlowStep& slowest() const { return mSlowest; }

private:
    Reply await(const std::function<void(const OnReply&)>& request);
    void logIn();
    void step();
    void act(double begin);
    void time(double begin);

    Random mRandom;
    Run mRun;
    Network mNetwork;
    double mPlayed = 0, mPlayedBefore = 0;
    SlowStep mSlowest;
};
