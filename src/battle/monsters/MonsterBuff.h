#pragma once
#include "src/battle/Status.h"
#include "tables/MonsterTables.h"

class Monster;
class MonsterDisplay;

/// What statuses change in a monster. All of it is computed afresh whenever one begins or ends.
struct MonsterStats {
    int mSpeedLv;
    double mCurrentSpeed = 0;        ///< points a second
    double mPDefenceLv, mMDefenceLv; ///< percent
    double mDodgeLv;
    FlightType mIsFlight;
    bool mIsHidden = false, mIsBurrowed = false;
    std::string mPHitEffect; ///< in place of the effect of a physical hit

    bool mForceCrit = false;  ///< every hit is critical
    double mRopedPercent = 1; ///< factor on hits of towers with ropes
    double mAddPower = 0;     ///< what each hit gives to the tower
    bool mSavingPot = false;  ///< its kill pays twice

    /// What its kill does to the monsters around it: a blast hurts them, and they use no skills for a time.
    struct Spread {
        double range = 0, amount = 0;
        std::string effect{};
    };
    Spread mDelayBoom{}, mNoSkill{};
};

/// The statuses of one monster. One is known by its kind and tag; the same again takes its place.
class MonsterBuff {
public:
    explicit MonsterBuff(Monster& monster) : mMonster(monster) {}

    void create(const Status& status);
    /// Ends all statuses of a kind.
    void clearBuff(StatusSet kinds);
    /// Ends what other monsters have given it.
    void clearBuff();
    /// Forgets them; nothing of their ends is seen.
    void discard() { mBuffs.clear(); }

    bool isExistBuff(StatusKind kind) const { return mBuffs.has(kind); }
    bool checkForbidMove() const { return mBuffs.hasAny(STOP_WALK); }
    bool checkForbidSkill() const { return mBuffs.hasAny(STOP_SKILLS); }
    bool checkForbidAnimation() const { return mBuffs.hasAny(STOP_ANIMATION); }
    /// Whether a boss breaks off what it does with an obstacle.
    bool checkBreakInteraction() const;

    void update(double seconds);
    /// The speed of the level is back, whatever slows or hastes the monster.
    void resetPace();
    /// Applies all of them, in the order in which they came.
    void change(MonsterStats& stats) const;

private:
    using enum StatusKind;
    static constexpr StatusSet STOP_WALK = NEW_BODY | StatusSet{Move, Freeze, Dizzy, Shield, Rope};
    static constexpr StatusSet STOP_SKILLS =
        NEW_BODY | StatusSet{Move, Freeze, Dizzy, NoSkill, NoSkillInfect, Rope, PDefence};
    static constexpr StatusSet STOP_BOSS = NEW_BODY | StatusSet{Freeze, Dizzy, NoSkill};
    static constexpr StatusSet STOP_ANIMATION{Freeze, Dizzy, Morph};

    struct Buff : HeldStatus {
        explicit Buff(const Status& given) : HeldStatus(given), next(toUnits(given.interval)) {}
        Units next;       ///< time until it acts again
        double speed = 1; ///< factor on the monster's speed
        int steps = 0;    ///< since it began
        std::function<void()> stopShake{};
    };
    struct Rule {
        void (*change)(MonsterStats& stats, const Status& status) = nullptr;
        /// When it begins and whenever it acts again; false ends it.
        bool (*start)(Monster& monster, Buff& buff) = nullptr;
        void (*end)(Monster& monster, Buff& buff) = nullptr;
        /// What is seen of it, from its start to its end.
        void (*show)(MonsterDisplay& display, const Status& status, bool on) = nullptr;
    };
    static const Rule* ruleOf(StatusKind kind);

    /// False if it has killed the monster, or has nothing to do.
    bool start(Buff& buff);
    void begin(Buff& buff);
    void act(Buff& buff, Units time);
    void end(Buff& buff);

    Monster& mMonster;
    StatusList<Buff> mBuffs;
};
