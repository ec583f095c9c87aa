#pragma once
#include "src/tables/MonsterTables.h"
#include "src/tables/SkillTables.h"

class Monster;

/// A status for a monster: a slow, a stun, a shield ...
struct Status {
    std::string property; ///< "Dizzy", "SlowByPercent" ...
    double value = 0;
    double duration = 0;
    std::string tag = {};    ///< statuses of one property and tag replace each other
    std::string effect = {}; ///< shown while it lasts
    double interval = 0;     ///< seconds after which it acts again
    std::string intervalEffect = {};
    /// Animations of the body: before it begins, while it lasts, and after it.
    std::string startAnimation = {}, animation = {}, endAnimation = {};
    /// Whether the effect goes with the status; otherwise it plays to its own end.
    bool endsEffect = true;
};

/// What statuses change in a monster. It is computed afresh from all of them whenever one begins or ends.
struct MonsterStats {
    int mSpeedLv;
    double mCurrentSpeed; ///< points a second
    double mPDefenceLv, mMDefenceLv, mDodgeLv;
    FlightType mIsFlight;
    bool mIsHidden = false, mIsBurrowed = false;
    bool mForceCrit = false;   ///< every hit on it is critical
    bool mSavingPot = false;   ///< it pays double gold
    double mRopedPercent = 1;  ///< factor on hits of towers with ropes
    double mAddPower = 0;      ///< that each hit gives to the tower
    std::string mPHitEffect{}; ///< in place of the effect of physical hits
    struct Blast {
        double hurt = 0, range = 0;
        std::string effect{};
    } mDelayBoom{}; ///< hurts its neighbours when it is killed
    struct Infection {
        double range = 0, time = 0;
        std::string effect{};
    } mNoSkill{}; ///< silences its neighbours when it is killed
};

/// All statuses of one monster.
class MonsterBuff {
public:
    explicit MonsterBuff(Monster& monster) : mMonster(monster) {}

    void create(const Status& status);
    void clearBuff(std::string_view property);
    /// Ends what other monsters have given it.
    void clearMonsterBuffs();
    void update(double seconds);
    /// Forgets all at once, without their ends.
    void discard();

    bool isExistBuff(std::string_view property) const;
    bool checkForbidSkill() const;
    bool checkForbidMove() const;
    bool checkForbidAnimation() const;
    /// Whether a boss breaks off what it does with an obstacle.
    bool checkBreakInteraction() const;

private:
    Monster& mMonster;
};
