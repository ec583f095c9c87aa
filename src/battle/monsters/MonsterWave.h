#pragma once
#include "src/battle/monsters/StartSigns.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "tables/WaveTables.h"

/// The waves of most levels. They come one after another: the next one by itself when the field has been
/// empty for a while, or earlier, for gold, when the player calls it. Waves may overlap.
class MonsterWave : public WaveDelegate {
public:
    explicit MonsterWave(Battle& battle);

    int setNextWave() override;
    void update(double seconds) override;
    bool isEnd() const override { return mOldest >= mState.count; }
    NewMonsters getMonsterWavesInfo() const override;

private:
    struct Wave : TollgateWave {
        struct Entry {
            const WaveRow* row;
            double time; ///< on the clock of the wave
        };
        std::vector<Entry> entries{}; ///< for each monster
        size_t next = 0;              ///< the one that comes next
        double time = 0;
        double callTime = 1; ///< from which on the next wave can be called
        double endTime = 0;  ///< of the last monster; 0 where no wave follows
        bool done() const { return next == entries.size(); }
        /// When this monster comes, the next wave can be called.
        size_t middle() const { return (entries.size() - 1) / 2; }
    };
    double earlyShare() const;
    void skipDone();
    bool isDue(Wave& wave, double seconds);
    void spawn(Wave& wave);
    StartSigns mSigns{mBattle};
    std::vector<Wave> mWaves;
    int mOldest = 0; ///< the first one that still sends monsters, from 0 on
    double mEmptyTime = 0, mWarningTime = 0;
    bool mWarned = false; ///< of a boss who is about to come
};
