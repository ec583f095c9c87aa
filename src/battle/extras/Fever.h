#pragma once
#include "engine/Armature.h"
#include "engine/Layout.h"
#include "src/battle/Battle.h"

class Tower;

/// The fever meter. Attacks, kills and waves that are called early fill it, and each third of it is a charge.
/// A charge burns for some seconds in which all towers strike twice as fast, stand taller, and may send
/// lightning on from whom they hit.
class Fever {
public:
    explicit Fever(Battle& battle);

    double points() const;
    int number() const { return mNumber; } ///< of charges
    bool isRunning() const { return mBurn > 0 || mBonusTime > 0; }

    /// Adds points, but neither during a fever nor to a full meter.
    void increase(double points);
    /// The same little by little, and during a fever, too.
    void increaseByValue(double points);
    /// A wave was called with so many percent of its time left.
    void increaseByNextWave(double percent);

    /// Burns a charge; in a fever, another one after it.
    void clickFeverButton();
    /// A fever that burns nothing for so long.
    void addFeverBonusTime(double seconds);

    /// A basic attack has hit someone: in a fever, lightning may hurt him once more and jump on.
    void thunderAttack(Target& struck, Attacker& attacker, double damage);
    /// Puts a tower into the fever, or takes it out.
    void show(Tower& tower) const;

    /// The battle is over.
    void end();

    struct Meter : Layout {
        Node &FeverCircle = member("FeverCircle"), &FeverEffect1 = member("FeverEffect1");
        Node& FeverNode = member("FeverNode"); ///< of the bars
    };
    const Ref<Meter> main;

private:
    void add(double points);
    /// Prolongs the fever, or begins one.
    void heat(Units& time, double seconds);
    void burn(double seconds);
    void showTowers() const;
    /// Shows the points, the charges and whether they burn.
    void changed();
    void playCharge(const char* effect, int number) const;

    /// Lightning that jumps from one to the next.
    struct Chain {
        Weak<Attacker> attacker;
        double damage;
        bool amongBlocks;
        std::vector<Weak<Target>> struck;
    };
    void jump(Chain chain, Point from);
    Target* next(const Chain& chain, Point from) const;

    Battle& mBattle;
    const Ref<Layout> mBars, mGlow;
    double mPoints = 0; ///< without those that burn
    int mNumber = 0;
    Units mBurn = 0, mBonusTime = 0; ///< that the fever lasts
    double mPending = 0;             ///< points that are being added
    int mSteps = 0;                  ///< in which that will be done
    std::string mState;              ///< effect on the circle
    Ref<Armature> mEdge;             ///< rides on the bar while points are added
};
