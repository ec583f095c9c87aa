#pragma once
#include "engine/Touch.h"
#include "src/battle/Formula.h"
#include "src/battle/obstacles/Block.h"

class Monster;

/// A trap that the player drags onto the road, where it waits for monsters. Those of the map go home after
/// they have gone off, and grow again; others are gone then. Nobody can strike a trap.
class DropBlock : public ArmatureBlock {
public:
    /// It lies at home, ready to be dragged.
    DropBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, bool goesOnce);

    const bool IsDie;     ///< goes off only once
    Grid* grid = nullptr; ///< the cell that it has been put on; null at home
    bool isArmed() const { return mState == State::Armed; }

    /// Puts it on a cell. There it is armed at once, unless a lesson holds the battle.
    void changeState(Grid& cell);
    /// Called in every step for each monster, while it is armed.
    virtual void meet(Monster& monster, double /*seconds*/) { catches(monster); }

protected:
    static constexpr double ABOVE_ALL = 10'000; ///< z among the obstacles
    enum class State {
        Idle, ///< can be dragged
        Armed,
        Spent, ///< it goes off, grows or flies
    };
    virtual bool suits(const Grid& cell) const;
    /// Where a lesson wants it.
    virtual int lessonCell() const = 0;
    virtual void arm() { enter(State::Armed); }
    /// The animation with which it goes off is over.
    virtual void spent();
    virtual void letGo() { mFinger.reset(); }

    void enter(State state);
    double damage(Formula::Blow blow, double hp) const;
    /// Stops a monster that walks at it.
    bool catches(Monster& monster) const;
    /// It is over: off the map, or home.
    void goHome();
    void playEffect() const;
    /// Bursts where it lies.
    void bombEffect() const;
    virtual void burstEnds() const {}
    void ended(const std::string& animation) override;
    void frame(const std::string& event) override;

    std::optional<int> mFinger; ///< the finger that drags it
    bool mIsPlaySound = true;

private:
    State mState = State::Idle;
    Claim touched(const Touch& touch);
    bool accepts(const Grid& cell) const;
    void drop(MapPoint place);
    void leaveGrid();

    const Point mHome;
    Point mDragStart;
};
