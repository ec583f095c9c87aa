#pragma once
#include "src/battle/Battle.h"
#include "src/battle/obstacles/DropBlockMng.h"
#include "tables/LevelMap.h"

/// A cart that waits on a rail. A tower can be built on it.
struct RailTowerPos {
    Grid* girl; ///< its cell
    Ref<Node> bg;
    int path; ///< number of the rail
};

/// The obstacles of a battle.
class BlockMng {
public:
    explicit BlockMng(Battle& battle);

    /// In the order in which they are struck. They may go while they are walked: copy the list.
    std::vector<Ref<Block>> blockList;
    const Ref<Node> layer = make<Node>(); ///< in map points

    /// Puts up an obstacle with its lower left corner on a cell. Only for those that stand there from the
    /// beginning. A lever moves the cart of a rail.
    void createOneBlock(const std::string& id, const Grid& corner, int rail = 0);
    /// Puts a trap on a cell that goes off only once.
    DropBlock& layTrap(const std::string& id, const Grid& cell);
    /// Puts a hero in ice on a cell.
    void createOneSealTower(const MapTower& tower, Grid& cell);
    /// Puts a cart on a cell of a rail.
    void createCart(int rail, Grid& cell);
    std::vector<RailTowerPos> towerPosAll; ///< column by column from the left, each from below

    /// Hurts an obstacle, by the way of its kind if it survives; whoever destroys it is paid.
    Struck attackBlock(Block& block, double damage, AttackKind kind, const std::string& effect,
                       Attacker* attacker);

    /// Takes away one that has gone off.
    void remove(Block& block);

    /// On each cell that a destroyed obstacle has freed, something may lie that helps the player.
    void dropFrom(const ObstacleRow& destroyed, const std::vector<Grid*>& cells);

    DropBlockMng traps;

    /// How many plain obstacles still stand, and what percent of them has been destroyed.
    int plainLeft() const;
    int clearBlockPercent() const;

    /// The level that the life of obstacles depends on.
    double level() const;
    /// Full life of most obstacles.
    double hpOf(const ObstacleRow& row) const;
    /// The level in an endless run, which follows the towers that the player owns.
    static double getEquipLevel();

private:
    /// Whatever is not plain is struck before what stands there already.
    void addInFront(const Ref<Block>& block);
    void dropTrap(const Grid& cell);
    void pay(Block& block, AttackKind kind, const std::string& effect, Attacker* attacker);

    Battle& mBattle;
    int mNormalBlockCount = 0; ///< at the beginning
    int mDropCount = 0;        ///< of random drops
};
