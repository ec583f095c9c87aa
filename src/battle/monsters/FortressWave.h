#pragma once
#include "src/battle/monsters/WaveDelegate.h"
#include "tables/WaveTables.h"

class Fortress;

/// The waves of castle and escort levels. All monsters of the level stand in one line, and whenever some are
/// due, each fortress that is awake lets out the next one. The line begins anew until the first fortress of
/// the castle has fallen, or the goal has arrived.
class FortressWave : public WaveDelegate {
public:
    explicit FortressWave(Battle& battle);

    int setNextWave() override;
    void update(double seconds) override;
    bool isEnd() const override;

private:
    /// False when no other fortress may follow now.
    bool send(Fortress& fortress);

    const std::vector<WaveMonster> mLine;
    size_t mNext = 0;
    double mTime = 0;     ///< until the next one is due
    bool mWarned = false; ///< of the boss who is next

    // A castle takes a breath now and then.
    int mSent = 0; ///< since the last rest
    double mRest = 0;
};
