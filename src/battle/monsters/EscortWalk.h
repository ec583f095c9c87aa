#pragma once
#include "engine/Armature.h"
#include "src/battle/monsters/PathWalk.h"

class Battle;
class TerminalMng;

/// On escort levels the goal walks along path 1, in little bursts, and the battle is won when she arrives.
/// She appears after a moment, has a head start, and rests beside the fortresses on her way. Monsters that
/// she runs into have got through.
class EscortWalk {
public:
    EscortWalk(Battle& battle, TerminalMng& goal);

    /// Whether she still has her head start: nothing but her moves then.
    bool monsterLimit();
    void moveAct(double seconds);

    /// A fortress on her way. It wakes when she has rested beside it and gone on a little; the first one,
    /// where she comes from, after the head start.
    struct Stop {
        int cell;
        std::function<void()> playSpawn;
        bool visited = false;
    };
    std::vector<Stop> stops;

    /// Where someone appears.
    static Ref<Armature> spawnFlash(MapPoint place);

private:
    enum class Step { Arrive, Rest, Gather, Leave };
    void appear();
    void place();
    void catchMonsters();
    void visit(double seconds);
    void walk(double distance);

    Battle& mBattle;
    TerminalMng& mGoal;
    PathWalk mWay;
    double mSpeed; ///< points a second; everyone she has met slows her down
    double mPassed = 0;
    Ref<Armature> mFlash; ///< around her while she appears
    bool mHeadStart = true;
    int mReached = 0; ///< points of the path, since she last set out
    double mBurst = 0;
    bool mShortBurst = true; ///< the last one

    Stop* mStop = nullptr; ///< the stop that she visits, from its cell until it wakes
    Step mStep = Step::Arrive;
    double mStepTime = 0;
};
