#pragma once
#include "engine/Layout.h"
#include "src/battle/towers/TowerHost.h"

class PVPPlayerMng;

enum class PvpSide { Player = 1, Enemy }; ///< on the left, and on the right

/// A fighter in a battle of legions: the lord of an army, or one of his soldiers. Each looks for a foe, walks
/// there and strikes. Lords gather power from all that their army does, and spend it on their active skill.
class PVPPlayer : public TowerHost {
public:
    static constexpr float PLAYERSCALE = 1, ARMYSCALE = 0.5;

    PVPPlayer(PVPPlayerMng& own, int army, int id, MapPoint place);

    const int army; ///< 1 to 5
    const int id;   ///< 0 for the lord
    bool isLord() const { return id == 0; }

    void beginFight();
    void endFight();
    /// Its z among the others: whoever stands lower is in front, and a lord before his soldiers.
    double depth() const;

    // --- Host ------------------------------------------------------------------------------------------

    AttackFlag getAttackFlag() const override { return AttackFlag::Unit; }
    std::optional<AttackKind> findTargetForAttack() override;
    Target* getTarget() const override;
    /// It finds its foes by itself, unless a skill leads it on to one.
    void setTarget(Target* target) override;
    bool judgeTargetExist(bool flying) override;
    Target* targetOnArrival(Target&, Point, bool) override { return getTarget(); }
    std::optional<MapPoint> getTargetPt() const override;
    std::optional<Point> getTargetWorldPosition() const override;
    /// Lords strike all foes, soldiers only the army that they face.
    std::vector<Target*> getOtherPlayerData() const override;
    /// Its own army.
    std::vector<TowerHost*> getMyPlayerData() const override;
    MapPoint home() const override { return mHome; }
    void leave() override;
    void inTurn(std::function<void()> act) override;
    /// Does all that has waited for it.
    void takeTurn();
    double might() const override { return 0; }
    HitChances hitChances(AttackKind, bool) const override { return {stats().hit, stats().crit}; }

    // --- Life and power --------------------------------------------------------------------------------

    bool alive() const override { return mHp > 0; }
    double getHp() const { return mHp; }
    Struck beAttacked(const Hit& hit) override;
    Struck beAttackByHurt(Attacker* attacker, AttackKind kind, double damage,
                          const std::string& effect) override;

    static constexpr double MAX_POWER = 100;
    double getNowPower() const { return mNowPower; }
    /// Soldiers give it to their lord while he stands.
    void increasePower(double points) override;

    // --- What happens to it ----------------------------------------------------------------------------

    /// Buffs that help it come from its own side only, and those that weaken it from the other.
    bool takesBuff(const TowerBuffRow& offered, AttackKind, const Attacker& giver) const override;
    void statusBegins(const Status& status) override;
    void statusLasts(const Status& status, Units time) override;
    void statusEnds(const Status& status) override;

    void stopMoving() override;
    void continueMoving() override { mStops = std::max(0, mStops - 1); }
    bool canMove() const override { return !mStops && !mBouncing; }
    void pushBack(double distance) override;
    void pushAlong(float, double distance) override { pushBack(distance); }
    void pushAwayFrom(MapPoint place, double distance) override;
    void pullTowards(MapPoint place, double distance) override;
    void bounce(float height, AttackKind) override { moveup(0, height); }
    void moveup(double hold, float height, bool flip = false) override;
    bool isBouncing() const override { return mBouncing; }

private:
    TowerStats baseStats() const override { return mBase; }
    std::vector<StatChange> statChanges() const override;
    void update(double seconds) override {
        inTurn([=, this] { fight(seconds); });
    }
    void fight(double seconds);

    // --- Fight -----------------------------------------------------------------------------------------

    /// Walks towards a foe, the old one or a new one; true when he is within reach.
    bool findOtherToFight();
    PVPPlayer* findIn(int foeArmy) const;
    PVPPlayer* findTarget();
    /// Where to go first to get at a new target.
    MapPoint wayTo(const PVPPlayer& target) const;
    void makeRoom();
    void attack();
    void cast();

    void showPower();
    bool lose(double damage, Attacker* attacker, const std::string& effect);
    void goToDie(const std::string& effect);
    void blast(const Status& status);
    void silenceFoes();

    // --- Moves -----------------------------------------------------------------------------------------

    bool isMoving() const;
    void walkTo(MapPoint place);
    void move(MapPoint way, double seconds);
    void face(bool left);
    /// Ends whatever it is doing.
    void stopActions();
    void fear();
    void morph(const std::string& effect);
    void endMorph();

    PVPPlayerMng& mOwn;
    const TowerStats mBase;
    double mHp;
    double mNowPower = 0;
    Ref<Layout> mPowerBar; ///< of a lord

    int mTargetArmy;
    Weak<PVPPlayer> mTarget;
    MapPoint mTargetPt; ///< last place of the target, or of the cast
    MapPoint mHome;     ///< where the last cast began
    Units mNudged = 0;  ///< time in which it makes no room for others

    int mStops = 0;
    Units mStopLeft = 0; ///< time until it moves on, whatever still holds it
    Units mBurn = SECOND;
    bool mBouncing = false, mFearsLeft = false;
    std::function<void()> mStopShake;
    Ref<Node> mMorph;
    std::vector<std::function<void()>> mActs; ///< what waits for its turn
};
