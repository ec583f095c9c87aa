#pragma once
#include "src/battle/obstacles/DropBlock.h"

/// Throws the first monster that comes near off the map, for its gold; bosses are only hurt.
class Spring : public DropBlock {
public:
    Spring(Battle& battle, const ObstacleRow& row, const Grid& corner, bool goesOnce);
    void meet(Monster& monster, double seconds) override;

private:
    int lessonCell() const override { return 73; }
    void letGo() override;
    /// While it is dragged, whom it would meet is red.
    void aim();

    Weak<Monster> mAimed;
};

/// Holds all monsters that come to it for a while.
class Rock : public DropBlock {
public:
    Rock(Battle& battle, const ObstacleRow& row, const Grid& corner, bool goesOnce);

private:
    int lessonCell() const override { return 92; }
    void arm() override;
    void tick();

    int mLeft = 0; ///< tenths of a second that it still holds
};

/// Holds who comes to it until it bursts, a moment after it has been put down. All armed bombs burst with
/// the first one.
class Bomb : public DropBlock {
public:
    using DropBlock::DropBlock;
    void explode();
    /// It comes from a point and is armed where it lands.
    void fly(Point from, Grid& to);

protected:
    bool suits(const Grid& cell) const override;
    virtual void strike(Monster& monster);
    /// After all have been struck.
    virtual void blown() {}

private:
    int lessonCell() const override { return 102; }
    void arm() override;
    void spent() override;
    void frame(const std::string& event) override;
};

/// The trap of a row. Some do more than their like: they poison, prick, slow, throw back or scatter.
Ref<DropBlock> createTrap(Battle& battle, const ObstacleRow& row, const Grid& corner, bool once);
