#pragma once
#include "src/account/TowerRecord.h"
#include "src/battle/Target.h"
#include "src/battle/kinds/TowerKind.h"
#include "src/battle/towers/TowerBuff.h"
#include "src/battle/towers/TowerDisplay.h"
#include "src/battle/towers/TowerSkill.h"

class BulletLayer;
class Grid;

/// What a character is busy with.
enum class SkillFlag { Idle, Active, Trigger, Basic };

/// What becomes of a character. It attacks only while it stands, and who is leaving never starts anything
/// again.
enum class TowerState { Standing, Rising, Casting, Cake, Leaving, Gone };

/// What a character fights.
enum class AttackFlag { None, Monster, Block, Tower, Unit };

/// Where characters fight, whether against monsters or against another legion.
struct Arena {
    Random& random; ///< for all rules
    BulletLayer& bullets;
    Node& ground;                    ///< in map points, under all who walk
    std::function<bool()> isPlaying; ///< false before the fight, in a pause and after the end
};

/// A character that fights with the three skills of its equipment: a tower, or a unit of a legion. Here is
/// all that the two have in common; the virtual functions are where they differ.
class TowerHost : public Attacker {
public:
    /// It stands nowhere until its node is added to a layer in map points.
    TowerHost(const Arena& arena, const TowerRecord& record, int level, float scale = 1);

    /// Has all that is seen of someone loaded before it is needed, armature files and atlases.
    using Load = std::function<void(const std::string& file)>;
    static void loadArt(const TowerRecord& who, const Load& armature, const Load& atlas);

    const Arena arena;
    const TowerRecord record; ///< who it is, and what it wears
    const TowerRow& csv() const override { return *record.csv; }
    static constexpr int LAST_LEVEL = 3;
    int getLevel() const { return mLevel; } ///< of the build, from 1
    /// Only then it has its active skill.
    bool isFullyRaised() const { return mLevel == LAST_LEVEL; }
    float getScaleFactor() const { return mScale; }

    const Ref<Node> node = make<Node>(); ///< its place; carries all that is seen of it

    // --- Skills ----------------------------------------------------------------------------------------

    /// The basic attack, the trigger skill or the active one.
    TowerSkill& skill(AttackKind number) { return mSkills.at(size_t(number) - 1); }
    const TowerSkill& skill(AttackKind number) const { return mSkills.at(size_t(number) - 1); }

    SkillFlag skillFlag = SkillFlag::Idle;
    /// From the beginning of a cast to its end.
    bool isCasting() const { return mState == TowerState::Casting; }
    /// Whether it is being sold, thrown or eaten, or has gone.
    bool isTaken() const { return mState >= TowerState::Leaving; }
    /// Plays the next pass of the active skill.
    void playTowerSkillAnimation();
    /// Ends a cast. The next basic attack may follow at once.
    void stopSkill();
    /// Whether a cast has struck that goes on until its zone on the ground ends, which calls
    /// endSustainedSkill().
    bool getSustainSing() const {
        return mSustained && skill(AttackKind::Active).csv.Casting == CastEnd::WithZone;
    }
    void sustainSkill() { mSustained = isCasting(); }
    void endSustainedSkill();
    /// What ends the zone if the character goes before it. It may know the zone only by Weak, for the zone
    /// holds the character.
    void setAfterSkill(std::function<void()> clear) { mAfterSkill = std::move(clear); }

    // --- Target ----------------------------------------------------------------------------------------

    virtual AttackFlag getAttackFlag() const = 0;
    bool inLegion() const { return getAttackFlag() == AttackFlag::Unit; }
    /// Looks for someone within reach; the answer is the skill to strike with.
    virtual std::optional<AttackKind> findTargetForAttack() = 0;
    /// Whether a skill can strike someone now, wherever he is: he may fly, or be hidden.
    virtual bool canStrike(const Target& target, const TowerSkill& /*with*/) const { return target.alive(); }
    /// Null when there is none, or no longer.
    virtual Target* getTarget() const = 0;
    virtual void setTarget(Target* target) = 0;
    /// Whether there is someone to strike now, in the place of a target that has just fallen if need be.
    virtual bool judgeTargetExist(bool flying) = 0;
    /// Whom a projectile strikes that arrives at a place in the window; whom it was aimed at may have fallen.
    virtual Target* targetOnArrival(Target& aimed, Point place, bool flying) = 0;
    /// The target's place; during a cast the point that it is cast at.
    virtual std::optional<MapPoint> getTargetPt() const = 0;
    virtual std::optional<Point> getTargetWorldPosition() const = 0;
    /// All foes and all obstacles that it may strike, and its own side, itself included.
    virtual std::vector<Target*> getOtherPlayerData() const = 0;
    virtual std::vector<Target*> getBlocks() const { return {}; }
    virtual std::vector<TowerHost*> getMyPlayerData() const = 0;
    /// The cell at a place, and the same if it is free road; null where there is none, as in a legion.
    virtual Grid* cellAt(MapPoint /*place*/) const { return nullptr; }
    Grid* roadAt(MapPoint place) const;

    // --- Stats -----------------------------------------------------------------------------------------

    const TowerStats& stats() const { return mStats; }
    /// Computes them afresh.
    void refreshStats();
    /// Seconds between two basic attacks.
    double getCD() const { return skill(AttackKind::Basic).csv.CD / mStats.speed; }
    /// How much faster than drawn its attacks play. Those of towers end a tick before the next one may be
    /// due; units of a legion count their time only between two.
    double getPlaySlow() const {
        const double reserve = inLegion() ? 0 : toSeconds(TICK);
        return std::max(1.0, csv().AtkTime / std::max(getCD() - reserve, getCD() / 2));
    }

    /// Whether its basic attacks strike with both hands.
    bool getDoubleAttackFlag() const { return record.mEquips[1].csv->doubleAttack(mLevel); }
    Attack getAtt(AttackKind kind, int strike) const override;
    double getDamage(AttackKind kind, int strike) const override;

    // --- Buffs -----------------------------------------------------------------------------------------

    TowerBuff buff{*this};
    void propertyChange(const Status& status, AttackKind source) override;
    bool buffExist(StatusKind status) const override { return buff.buffExist(status); }
    /// What a status does besides changing stats, when it begins, while it lasts, and when it has ended.
    virtual void statusBegins(const Status&) {}
    virtual void statusLasts(const Status&, Units /*time*/) {}
    virtual void statusEnds(const Status&) {}

    // --- Place and look --------------------------------------------------------------------------------

    MapPoint getPosition() const override { return {node->position().x, node->position().y}; }
    void setPosition(MapPoint place) { node->setPosition(place.inMapLayer()); }
    /// Where it belongs, when a cast has led it away.
    virtual MapPoint home() const = 0;
    void showEffect(const std::string& effect) override { display.playEffect(effect); }
    Ref<Armature> stillFigure() const override;
    Rect getRect() const override;

    /// One of twelve directions: 1 to 6 look to the left, from above to below, 7 to 12 to the right.
    int rotationFlag = 6;
    void judgeRotationFlag(MapPoint towards);
    void correctArmature();
    /// Who aims at himself stays as he is.
    void turnTo(std::optional<MapPoint> place);
    /// Turns it, and answers the ending of the animation's name for this direction.
    std::string judgeAnimationDirection(int mode);
    void playHoldAnimation();
    /// Where the projectiles of a skill start, in the window; strike 2 may have a place of its own.
    Point getWayOut(AttackKind kind, int strike = 1);
    /// Grows or shrinks to what it is now.
    void feverPlayScale();

    TowerDisplay display{*this};
    std::unique_ptr<TowerKind> kind;

    /// The end of its last animation, "Sell".
    virtual void leave() = 0;
    /// Does what its animation has come to: at once, or when its turn comes where many strike at a time.
    virtual void inTurn(std::function<void()> act) { act(); }

protected:
    /// Level and equipment alone.
    virtual TowerStats baseStats() const = 0;
    /// All that changes them, in order.
    virtual std::vector<StatChange> statChanges() const { return buff.changes(); }

    /// Called at every tick while it is not held.
    virtual void update(double seconds) = 0;
    static constexpr Units TICK = SECOND / 10;
    void startUpdate();
    void stopUpdate() { mSchedule.cancel(); }
    void beginCast() {
        mState = TowerState::Casting;
        mSustained = false;
        skill(AttackKind::Active).mNowLoops = 0;
    }
    /// A buff makes it taller.
    virtual bool isTall() const { return buff.buffExist(StatusKind::Big); }
    /// Shows under it that the active skill is ready.
    void showPattern(bool ready);

    int mLevel;
    const float mScale;
    Units mCount = 0; ///< since the last basic attack began
    TowerState mState = TowerState::Standing;
    std::function<void()> mAfterSkill;

private:
    /// To its size, looking to where it looks now.
    void grow();

    std::array<TowerSkill, 3> mSkills;
    TowerStats mStats;
    bool mSustained = false, mTall = false;
    Interval mSchedule;
    Ref<Armature> mPattern;
};
