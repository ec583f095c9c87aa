#include "src/account/UnsentLevels.h"

#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/common/GameEvents.h"
#include "src/net/Reply.h"

void UnsentLevels::buy(const Owner& owner, int64_t cost) {
    takeOut();
    mOwner = owner;
    mSettling = false;
    ++mLevels;
    mCost += cost;
    putBack();
    engine().events.send(MSG_PLAYER);
}

void UnsentLevels::send(const Late<>& goOn) { request(goOn); }

void UnsentLevels::settle(const Late<const std::string&>& goOn) {
    mSettling = true;
    request(goOn);
}

void UnsentLevels::change(int sign) {
    if (!mLevels) return;
    mAccount.player.mGold -= sign * mCost;
    mOwner.raise(sign * mLevels);
}

void UnsentLevels::request(Late<const std::string&> done) {
    if (!mLevels || mSending) return done("");
    mSending = true;
    const auto hear = [this, player = Weak(&mAccount), levels = mLevels, cost = mCost,
                       done = std::move(done)](const Reply& reply) {
        if (!player) return;
        mSending = false;
        if (reply) {
            mLevels -= levels, mCost -= cost; // more may have come meanwhile
            player->apply(reply.data);
        } else if (mSettling) {
            takeOut();
            mLevels = 0, mCost = 0;
            engine().events.send(MSG_PLAYER);
        }
        done(mSettling ? reply.error : "");
    };
    mOwner.request(mLevels, {nobody, hear});
}
