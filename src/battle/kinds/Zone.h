#pragma once
#include "src/battle/Grip.h"
#include "src/battle/towers/TowerHost.h"
#include "src/common/Effects.h"

/// A piece of the field where something goes on for a while: who is there is hurt, held, frightened or drawn
/// in. It rests whenever the battle does. It lives in its figure, and ends with it.
class Zone : public Object {
public:
    /// Lasts so many seconds. A hit is due at once, and then every so many seconds.
    Zone(const Arena& arena, MapPoint place, double life, double hitEvery);

    /// Lays it down, in front of all who are there or on the ground. It acts every `tick` seconds.
    void lay(const Ref<EffectArmature>& figure, bool inFront, double tick = 0.1);
    /// Takes it away before its time. Whom it holds walks on.
    virtual void clear();

protected:
    virtual void act(bool hitIsDue) = 0;
    /// Its time is up.
    virtual void end() { clear(); }
    virtual bool rests() const { return !mArena.isPlaying(); }

    /// Seconds until it ends.
    double left() const { return toSeconds(mLeft); }
    void endNow();

    const Arena mArena;
    const MapPoint mPlace;
    Weak<EffectArmature> mFigure;
    Grip mGrip;

private:
    void update(Units time);

    Units mLeft, mNext = 0;
    const Units mHitEvery;
};
