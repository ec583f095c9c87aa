#pragma once
#include "src/battle/towers/TowerHost.h"

class Battle;
class Grid;
class Monster;

/// A tower on the field. It attacks by itself, gathers power for its active skill at the last build level,
/// and is raised and sold for battle gold. Only the TowerMng makes them.
class Tower : public TowerHost {
public:
    Tower(Battle& battle, const TowerRecord& record, Grid& grid, int level);

    Battle& battle;
    Grid& getGrid() const { return mGrid; } ///< on which it was built; a lever may have carried it away since
    double might() const override;

    // --- Target ----------------------------------------------------------------------------------------

    AttackFlag getAttackFlag() const override { return mAttackFlag; }
    Target* getTarget() const override;
    void setTarget(Target* target) override;
    bool judgeTargetExist(bool flying) override;
    Target* targetOnArrival(Target& aimed, Point place, bool flying) override;
    std::optional<MapPoint> getTargetPt() const override;
    std::optional<Point> getTargetWorldPosition() const override;
    std::vector<Target*> getOtherPlayerData() const override;
    std::vector<Target*> getBlocks() const override;
    std::vector<TowerHost*> getMyPlayerData() const override;
    Grid* cellAt(MapPoint place) const override;
    std::optional<AttackKind> findTargetForAttack() override;
    bool canStrike(const Target& target, const TowerSkill& with) const override;
    /// The skill that reaches someone from where it stands.
    std::optional<AttackKind> reaches(const Target& target) const;
    /// Strikes the monster that the player has picked, due or not.
    void attackMonster();
    HitChances hitChances(AttackKind kind, bool targetFlies) const override;

    // --- Power and the active skill --------------------------------------------------------------------

    static constexpr double MAX_POWER = 100;
    double getNowPower() const { return mNowPower; }
    void increasePower(double points) override;
    /// The same, little by little, with a bar that shows it.
    void increasePowerWithBar(double points);
    bool canUseSkill() const { return mNowPower >= skill(AttackKind::Active).csv.CostNumber; }
    /// Whether it has the power, and nothing forbids it to cast.
    bool isReadyToCast() const;
    /// Casts it at a place if it can, and if somebody is there when the skill needs one.
    bool useSkill(MapPoint place);

    // --- Gold ------------------------------------------------------------------------------------------

    /// To the next build level; out of reach at the last.
    int getUpgradePrice() const;
    /// Raises it, if it can be and the gold suffices.
    bool upGrade();
    /// The same for nothing, by some levels.
    void upGradeFree(int levels = 1);
    /// What a sale pays.
    int getSellPrice() const;
    void sell();

    // --- What happens to it ----------------------------------------------------------------------------

    bool alive() const override { return mState != TowerState::Gone; }
    /// The player taps it; false while it cannot be raised or sold.
    bool beSelected();
    /// Towers cannot be hurt.
    Struck beAttacked(const Hit&) override { return {}; }
    Struck beAttackByHurt(Attacker*, AttackKind, double, const std::string&) override { return {}; }
    bool takesBuff(const TowerBuffRow& offered, AttackKind, const Attacker&) const override {
        return offered.helps();
    }
    void propertyChange(const Status& status, AttackKind source) override;
    /// Whether it is a cake for a while.
    bool getTransfiguration() const { return mState == TowerState::Cake; }
    /// A monster takes it away; false when it is immune. Whoever does so calls disappear() in the end.
    bool beginThrow();
    /// Does so whether it is immune or not; false when it is leaving already.
    bool stop();
    void disappear();
    void leave() override { disappear(); }
    MapPoint home() const override;

    /// The cell that holds it now; null once it has left it.
    Grid* standsOn() const;
    /// The skill of a monster that has chosen it, until it is hit.
    Weak<Object> mLock;

    void showSurprise();
    void removeSurprise();
    /// Whether it could be raised for the gold in hand.
    void showCanUpgrade(bool can);
    void beSkillSelected() override { display.setColor({255, 48, 48, 128}); }
    void resetColor() override { display.resetColor(); }

    /// At the end of the battle: it rests, or is glad until the result comes.
    void gameOverClear(bool won);

private:
    TowerStats baseStats() const override;
    std::vector<StatChange> statChanges() const override;
    bool isTall() const override;
    void update(double seconds) override;
    /// The square on its cell pays it, or gives it power.
    void useSquare(Units time);
    /// True when a basic attack begins.
    bool findTargetAndAttack();
    void aimAt(Target& target);
    bool triggerReady() const { return mLevel > 1 && skill(AttackKind::Trigger).judgeCanTrigger(); }

    void upgradeTo(int level);
    void endUpgrade();
    void becomeCake(double seconds);
    void recover();
    /// It is leaving: nothing of it starts again.
    void take();
    void endPowerBar();
    void speak(const std::string& line);
    /// It is called, raised or casts: two lines take turns.
    void cheer();

    Grid& mGrid;
    AttackFlag mAttackFlag = AttackFlag::None;
    Weak<Target> mTarget;
    std::optional<MapPoint> mTargetPt; ///< last place of the target, or of the cast
    double mNowPower = 0, mPowerBuffer = 0;
    Interval mPowerSchedule;
    Ref<Layout> mPowerBar;
    int mPaid;             ///< prices of which a sale gives back a share
    Units mCakeTime = 0;   ///< left
    Units mSquareTime = 0; ///< since the square gave something
    int mVoice;            ///< the line that it has cheered last
};
