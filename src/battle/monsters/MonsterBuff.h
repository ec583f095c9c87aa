#pragma once
#include "engine/Ref.h"
#include "src/tables/MonsterTables.h"

class Monster;

/// A timed change to a monster: a slow, a stun, a burn ...
struct Status {
    std::string property; ///< "Dizzy", "SlowByPercent" ...
    double value = 0;     ///< shares are parts of 1, negative for less
    double duration = 0;  ///< seconds
    /// Of whoever gives it: a new status takes the place of one of equal property and tag.
    std::string tag = {};
    std::string effect = {}; ///< shown while it lasts; the figure of those that change the body
    double interval = 0;     ///< seconds after which it acts again, or 0
    std::string intervalEffect = {};
    /// Animations of the body: before it begins, while it lasts, and after it.
    std::string startAnimation = {}, animation = {}, endAnimation = {};
    bool endsEffect = true; ///< the effect goes with the status; otherwise it plays to its own end
    bool stacks = false;    ///< on towers: the same again adds to it, up to three times
};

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
    double mAddPower = 0;     ///< that each hit gives to the tower
    bool mSavingPot = false;  ///< its kill pays twice

    /// What its kill does to the monsters around it: a blast hurts them, and they use no skills for a time.
    struct Spread {
        double range = 0, amount = 0;
        std::string effect{};
    };
    Spread mDelayBoom{}, mNoSkill{};
};

/// The statuses of one monster.
class MonsterBuff {
public:
    explicit MonsterBuff(Monster& monster) : mMonster(monster) {}

    void create(const Status& status);
    /// Ends all statuses of a property.
    void clearBuff(std::string_view property);
    /// Ends what other monsters have given it.
    void clearBuff();
    /// Forgets them; nothing of their ends is seen.
    void discard() {
        mBuffs.clear();
        mFlags = 0;
    }

    bool isExistBuff(std::string_view property) const;
    bool checkForbidMove() const { return mFlags & STOPS_WALK; }
    bool checkForbidSkill() const { return mFlags & STOPS_SKILLS; }
    bool checkForbidAnimation() const { return mFlags & STOPS_ANIMATION; }
    /// Whether a boss breaks off what it does with an obstacle.
    bool checkBreakInteraction() const;

    void update(double seconds);
    /// The speed of the level is back, whatever slows or hastes the monster.
    void resetPace();
    /// Applies all of them, in the order in which they came.
    void change(MonsterStats& stats) const;

private:
    enum : unsigned {
        STOPS_WALK = 1,
        STOPS_SKILLS = 2,
        STOPS_ANIMATION = 4,
        STOPS_BOSS = 8,
        NOT_BURROWED = 16, ///< has no power over who is under the ground
        NEW_BODY = 32,
    };
    struct Buff;
    struct Property {
        unsigned flags = 0;
        void (*change)(MonsterStats& stats, const Status& status) = nullptr;
        /// When it begins and whenever it acts again; false ends it.
        bool (*start)(Monster& monster, Buff& buff) = nullptr;
        void (*end)(Monster& monster, Buff& buff) = nullptr;
    };
    struct Buff : Object {
        Buff(const Status& given, const Property& itsProperty)
            : status(given), property(itsProperty), left(given.duration), next(given.interval) {}
        const Status status;
        const Property& property;
        double left, next; ///< seconds until it ends, and until it acts again
        double speed = 1;  ///< factor on the monster's speed
        std::function<void()> stopShake{};
        bool ended = false;
    };
    static const std::map<std::string_view, Property>& properties();

    void begin(Buff& buff);
    void act(Buff& buff, double seconds);
    void end(Buff& buff);
    void refresh();

    Monster& mMonster;
    std::vector<Ref<Buff>> mBuffs; ///< ended ones until the next update
    unsigned mFlags = 0;           ///< of all that hold
};
