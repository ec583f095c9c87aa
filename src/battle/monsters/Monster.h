#pragma once
#include "src/battle/Target.h"
#include "src/battle/monsters/BossBehaviour.h"
#include "src/battle/monsters/MonsterBuff.h"
#include "src/battle/monsters/MonsterDisplay.h"
#include "src/battle/monsters/MonsterSkill.h"
#include "tables/Species.h"

class Battle;

/// From birth to the end, never back.
enum class Life {
    Walking,
    Doomed, ///< it has no life left, but a skill or an obstacle holds it where it stands
    Dying,  ///< its death plays
    Gone,   ///< from the field
};

/// How strong a monster comes. Those that it calls, or that it turns into, come just as strong.
struct Vigour {
    int level;   ///< of its hit points and its dodging
    double rate; ///< factor of its hit points
};

/// A monster on its way to the goal. Only the MonsterManager makes them.
class Monster : public Target {
public:
    Monster(Battle& battle, const MonsterRow& row, int path, int point, const Vigour& vigour);

    Battle& battle;
    const MonsterRow& csv;
    const Species& species;
    const int UUID = ++sLastUUID; ///< grows from monster to monster
    const Vigour vigour;
    const double mMaxHp;

    /// One step of the battle.
    void update(double seconds);

    // --- Life ------------------------------------------------------------------------------------------

    /// Once it is not, nothing can hurt, change or move it any more.
    bool alive() const override { return mLife == Life::Walking; }
    Life life() const { return mLife; }
    /// The only way on. Stages that are left out are passed through.
    void enter(Life life);
    double getHp() const { return mHp; }
    const MonsterStats& stats() const { return mStats; }

    /// A hit by a tower: chance, defences, and what statuses make of it.
    Struck beAttacked(const Hit& hit) override;
    Struck beAttackByHurt(Attacker* attacker, AttackKind kind, double damage,
                          const std::string& effect) override;
    void heal(double percent, const std::string& effect);
    /// Gives or takes life without hit or kill; false if it dies of that.
    bool changeHp(double points);
    /// Plays its death, takes it off the field and pays; -1 or 1: it flies off to the left or right.
    void die(int killFly = 0);
    /// Takes it off the field at once. Kills are paid.
    void remove(bool killed = false);
    /// A trap throws it off the map. That pays its gold there, but gives no score.
    void throwOff(MapPoint trap);
    /// It has got through: the goal loses life.
    void leak();
    bool isGiveMoney = true; ///< false for one that an obstacle has swallowed

    // --- Statuses --------------------------------------------------------------------------------------

    /// Gives it a status. Bosses only take those of tower skills, tools and traps, AttackKind::Active.
    void propertyChange(const Status& status, AttackKind source) override;
    /// The status that a skill of monsters gives.
    void propertyChangeWithBuff(const std::string& tag, const MonsterSkillRow& skill);
    bool takesBuff(const TowerBuffRow& buff, AttackKind source, const Attacker&) const override {
        return !buff.helps() && (!isBoss() || source == AttackKind::Active);
    }
    bool buffExist(StatusKind kind) const override { return buffs.isExistBuff(kind); }
    void clearBuff(StatusSet kinds) override { buffs.clearBuff(kinds); }
    void clearBuff() override { buffs.clearBuff(); }
    int getSlowType() const override { return csv.JianSu; }
    bool getIsBurrowed() const override { return mStats.mIsBurrowed; }
    bool flies() const override { return mStats.mIsFlight == FlightType::Flying; }
    bool isBoss() const override { return csv.Type == MonsterType::Boss; }
    MonsterBuff buffs{*this};
    bool mBurrowed = false; ///< from its birth until it comes up for the first time
    /// Computes the stats afresh.
    void refreshStats();

    /// What its row gives it, before any status. Only the developers' console changes it.
    struct Birth {
        int speed;
        double pDefence, mDefence, dodge;
        int cost, gold; ///< life that the goal loses to it, and what its kill pays
    };
    Birth birth{.speed = csv.MoveSpeedLevel,
                .pDefence = double(csv.PDefLevel),
                .mDefence = double(csv.MDefLevel),
                .dodge = double(csv.dodge(vigour.level)),
                .cost = csv.Cost,
                .gold = csv.GetMoney};

    // --- Place and way ---------------------------------------------------------------------------------

    PathWalk way;
    MapPoint getPosition() const override { return way.mPos; }
    void setAllPosition(MapPoint place);
    /// Far outside once it is gone.
    MapPoint getDisplayPosition() const override;
    Rect getRect() const override;
    /// Where it looks.
    Direction getMoveDirection() const;

    void moveForward(double distance);
    void moveBack(double distance);
    /// A push back, which also breaks off what a boss is doing.
    void pushBack(double distance) override;
    void pushAwayFrom(MapPoint place, double distance) override;
    void pushAlong(float angle, double distance) override;
    void pullTowards(MapPoint place, double distance) override;
    /// Puts it on a point of its path.
    void standOn(int point);
    /// Whether it walks towards this cell.
    bool isNextGrid(int cell) const;

    /// Stands until each stop has been followed by a continueMoving(), which plays this animation or the
    /// walk.
    void stopMoving() override { ++mStopMove; }
    void continueMoving(const std::string& animation);
    void continueMoving() override { continueMoving(""); }
    /// Whether neither a stop nor its animation nor a status holds it. A boss allows the stop that it has
    /// made itself.
    bool canMove(int allowedStops) const;
    bool canMove() const override { return canMove(0); }

    /// It runs to and fro around the place where it is, so many points away at most, until it is calm.
    void frighten(double range) { mWander = {.range = range}; }
    void calm();
    bool isAfraid() const { return mWander || buffExist(StatusKind::FearBack); }

    void bounce(float height, AttackKind source) override; ///< bosses only by a trigger skill
    void moveup(double hold, float height, bool flip = false) override;
    bool isBouncing() const override { return mIsBouncing; }

    // --- Skills ----------------------------------------------------------------------------------------

    bool canUseSkill() const;
    std::vector<SkillSlot> mSkills;
    Ref<MonsterSkill> mSkill; ///< in progress, or null
    /// Breaks it off.
    void exeBreakFunc();
    /// Whether its body plays the cast of a skill.
    bool isCaster() const { return mSkill && mSkill->isCasting(); }

    Ref<BossBehaviour> mBoss; ///< null for most
    /// Speed levels that it gains meanwhile. Any change ends what slows or hastes it.
    void setHaste(int levels);

    // --- Look ------------------------------------------------------------------------------------------

    const Ref<MonsterDisplay> mDisplay;
    std::string mMoveAnim = "Move";
    void beSkillSelected() override { mDisplay->changeColor({255, 48, 48, 128}); }
    void resetColor() override { mDisplay->resetColor(); }
    void showEffect(const std::string& effect) override;
    Ref<Armature> stillFigure() const override;

private:
    /// In fear.
    struct Wander {
        double range;      ///< points that it gets away at most
        double centre = 0; ///< how far it is ahead of the place where it was frightened when it turns next
        double left = 0;   ///< points until then
        bool forward = true;
    };
    void walk(double seconds);
    void wander(double distance);
    /// Shows the walk towards where it goes now.
    void showWalk() { mDisplay->playAnimation("", getMoveDirection()); }
    bool useSkill(size_t slot, const std::function<void()>& done = {});
    bool useSkills(SkillTrigger trigger, const std::function<void()>& done = {});
    bool takeOff();
    void land();
    /// May change the factor of the damage.
    HitResult rollHit(const Hit& hit, double& factor);
    double damageOf(const Hit& hit, Attack attack, HitResult roll, double factor) const;
    void showHit(const Hit& hit, Attack attack, HitResult roll, double damage);
    void survived(const Hit& hit);
    void killed(AttackKind kind, Attacker* attacker);
    void playDeath();
    void pay();
    void payGold(MapPoint place);
    void showHp() const { mDisplay->setHp(mHp / mMaxHp); }

    static inline int sLastUUID = 0;
    MonsterStats mStats;
    double mHp;
    Life mLife = Life::Walking;
    int mStopMove = 0, mHaste = 0;
    std::optional<Wander> mWander;
    bool mIsBouncing = false;
    double mNotAttackedTime = 0; ///< seconds since the last hit that it survived
    double mKillerMight = 0;
    bool mSerialKillFlag = false; ///< the streak has counted it
};
