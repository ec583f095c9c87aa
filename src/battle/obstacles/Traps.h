#pragma once
#include "src/battle/obstacles/Trap.h"

/// Throws the first monster that comes near off the map, for its gold; bosses are only hurt.
class Spring : public Trap {
public:
    Spring(Battle& battle, const ObstacleRow& row, const Grid& corner, bool once);
    void meet(Monster& monster, double seconds) override;

private:
    int lessonCell() const override { return 73; }
    void letGo() override;
    /// While it is dragged, whom it would meet is red.
    void aim();

    Weak<Monster> mAimed;
};

/// Holds all monsters that come to it for a while. The mushroom poisons those around it in the end, and the
/// cactus pricks whom it holds.
class Rock : public Trap {
public:
    Rock(Battle& battle, const ObstacleRow& row, const Grid& corner, bool once);
    void meet(Monster& monster, double seconds) override;

private:
    int lessonCell() const override { return 92; }
    void arm() override;
    void tick();
    void prick(Units time);

    int mHold = 0; ///< tenths of a second that it still holds
    std::vector<Weak<Monster>> monsterList;
};

/// Holds who comes to it until it bursts, a moment after it has been put down. All armed bombs burst with
/// the first one.
class Bomb : public Trap {
public:
    using Trap::Trap;
    void meet(Monster& monster, double) override { holds(monster); }
    void explode();

private:
    int lessonCell() const override { return 102; }
    bool suits(const Grid& cell) const override;
    void arm() override;
    void spent() override;
    void frame(const std::string& event) override;
    void strike(Monster& monster);
    void pushBack(Monster& monster);
    /// Throws small bombs around.
    void scatter();
    void fly(Point from, Grid& to);
};
