#pragma once
#include "src/net/Connection.h"

/// Levels of a hero or a corps that gold has bought and the server has not confirmed. They are sent together.
/// Until then they count in everything that the player sees, whatever else the server says of gold and
/// levels.
class UnsentLevels {
public:
    explicit UnsentLevels(struct PlayerAccount& account) : mAccount(account) {}

    /// The one whose levels they are.
    struct Owner {
        std::function<void(int levels)> raise;                        ///< changes what the account knows
        std::function<void(int levels, const OnReply& done)> request; ///< asks the server for so many
    };
    /// Buys one more. Those of another owner have to be settled before.
    void buy(const Owner& owner, int64_t cost);

    /// Sends them and goes on, whatever comes of it. After a refusal they wait for the next try.
    void send(const Late<>& goOn = {});
    /// The same when the player turns away from their owner. After a refusal levels and gold are given back;
    /// what follows hears why, or else an empty text.
    void settle(const Late<const std::string&>& goOn);

    /// Takes them out of the account while a reply is applied to it, and puts them back.
    void takeOut() { change(-1); }
    void putBack() { change(1); }

private:
    void change(int sign);
    void request(Late<const std::string&> done);

    PlayerAccount& mAccount; ///< in which they count
    Owner mOwner;
    int mLevels = 0;
    int64_t mCost = 0;
    bool mSending = false;
    bool mSettling = false; ///< the player has turned away
};
