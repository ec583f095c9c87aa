#pragma once
#include "src/battle/obstacles/Fortress.h"

class Monster;

/// What players may know of a wave.
struct TollgateWave {
    std::vector<const MonsterRow*> monsters{}; ///< in the order in which they come, one entry for each
    bool mHasBoss = false;
};

/// Where the waves stand, for the heads-up display.
struct WaveState {
    int current = 0, count = 0;         ///< count is 0 where waves never end
    const TollgateWave* next = nullptr; ///< null when none follows
    bool canCall = false;               ///< the next one can be called now
    double share = 0;                   ///< of the gold for that, still to be had
    int callGold() const { return int(200 * share); }
    int bossWarnings = 0; ///< so far; a boss comes a moment after each
};

/// Sends the monsters of a battle. Each type of level has a driver of its own.
class WaveDelegate {
public:
    /// The driver of the battle's level.
    static std::unique_ptr<WaveDelegate> create(Battle& battle);
    explicit WaveDelegate(Battle& battle) : mBattle(battle) {}
    virtual ~WaveDelegate() = default;

    /// Starts the next wave: the first one when the battle starts, a later one when the player calls it. The
    /// answer is the gold that the call has earned.
    virtual int setNextWave() = 0;
    virtual void update(double seconds) = 0;
    /// Whether no more monsters will come.
    virtual bool isEnd() const = 0;
    /// Told of every monster that leaves the field, while it still counts.
    virtual void onMonsterDie(Monster&) {}

    const WaveState& state() const { return mState; }

    /// Level of the obstacles and fortresses.
    virtual int getBlockLevel() const;

    /// Puts a fortress up where a path begins.
    void createFortress(int path);
    /// Of all paths, or none; fallen ones too.
    std::vector<Ref<Fortress>> fortresses;

    /// Monsters that the player has not met on earlier levels.
    struct NewMonsters {
        std::vector<const MonsterRow*> first; ///< those at the very beginning, without bosses
        std::vector<const MonsterRow*> all;   ///< of the whole level
        std::vector<const MonsterRow*> bosses;
    };
    virtual NewMonsters getMonsterWavesInfo() const { return {}; }

protected:
    Battle& mBattle;
    WaveState mState;
};
