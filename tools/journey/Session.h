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
    };
    /// Enters a level, which must be possible, and defends it to the end.
    Result play(int level);

    /// Logs in again at this time of the clock, if it is still to come.
    void comeBack(double time);
    double now() const { return mRun.clock.now(); }

private:
    Reply await(const std::function<void(const OnReply&)>& request);
    void logIn();
    void step();
    void act();

    Random mRandom;
    Run mRun;
    Network mNetwork;
};
