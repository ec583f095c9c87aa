#pragma once
#include "base/Random.h"
#include "src/battle/monsters/WaveDelegate.h"

/// The waves of an endless run, each stronger than the one before. Their monsters are drawn at random; now
/// and then a boss leads them. The fortresses wake by the clock, from the last path to the first, and the
/// more paths are open, the worse is what comes.
///
/// A wave has ended with the first death after its last monster has come. A chest may drop there.
class InfiniteWave : public WaveDelegate {
public:
    explicit InfiniteWave(Battle& battle);

    int setNextWave() override;
    void update(double seconds) override;
    bool isEnd() const override { return false; }
    void onMonsterDie(Monster& monster) override;
    int getBlockLevel() const override;

private:
    void openPath();
    void spawn(bool boss);
    void judgeDrop(MapPoint place);
    /// Grows from wave to wave, by one more each time.
    int growth() const { return mState.current * (mState.current - 1) / 2; }

    int mFirstPath;   ///< all from this one on are open
    int mPath = 0;    ///< of the next monster
    double mTime = 0; ///< seconds since the last monster or warning
    bool mWarned = false;
    int mSpawned = 0, mElites = 0; ///< of this wave

    SharedRandom mChances;
    int mChance; ///< of the next chest: the lower, the better
    int mChests = 0;
};
