#pragma once
#include "src/battle/monsters/BossBehaviour.h"
#include "src/battle/obstacles/InteractionBlock.h"

/// The way of a boss to an obstacle beside its road, and back to the road.
class ObstacleRun : public BossBehaviour {
public:
    /// How a kind of boss does it.
    struct Style {
        std::string spot;      ///< the animation when it has found one
        std::string run;       ///< the one on the way there; empty for its walk
        std::string back;      ///< the one on the way back; likewise
        float stand;           ///< beside the middle of the obstacle, when it comes from the right
        double rest = 0;       ///< seconds before it looks for the next one
        bool watchful = false; ///< it sees from afar that somebody else has destroyed the obstacle
    };
    ObstacleRun(Monster& boss, Style style) : BossBehaviour(boss), mStyle(std::move(style)) {}
    void scheduleUpdate(double seconds) override;
    void doBreak() override;
    double move(double distance) override;
    bool canUseSkill(const std::string&) const override { return mState == State::Look; }

protected:
    virtual bool isHungry() const { return true; }
    /// Begins to eat; runBack() ends it.
    virtual void eat() = 0;
    InteractionBlock& obstacle() const { return *mObstacle; }
    Direction facing() const { return mFacing; } ///< towards the obstacle
    void runBack();
    /// Whether it has claimed the obstacle, so that nobody else can have it.
    bool isAtIt() const { return mState == State::RunTo || mState == State::Eat; }

private:
    enum class State {
        Look,    ///< it walks, and looks out for an obstacle
        Spot,    ///< it has found one, and stands still
        Run,     ///< along the road, to the cell beside it
        RunTo,   ///< off the road
        Eat,     ///< until a kind calls runBack()
        RunBack, ///< to the road
        Return,  ///< it stands there, and walks on as soon as it can
    };
    void look();
    void spot(InteractionBlock& found, int place);
    void run();
    void leaveRoad();
    void walkOn();
    std::string walk(const std::string& animation) const;

    const Style mStyle;
    State mState = State::Look;
    double mRest = 0;
    Ref<InteractionBlock> mObstacle;
    Direction mFacing = Direction::None;
    int mPlace = 0; ///< on its path, beside the obstacle
    MapPoint mReturn, mGoal;
};
