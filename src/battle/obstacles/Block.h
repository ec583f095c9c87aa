#pragma once
#include "src/battle/Target.h"
#include "src/tables/MonsterTables.h"

class Battle;
class Grid;

/// Whatever stands on cells of the map and keeps its place. Towers strike it once the player has chosen it,
/// and with what strikes an area. The BlockMng makes them; all damage passes through it.
class Block : public Target {
public:
    /// Takes as many cells as it is large, upwards and to the right of the given one.
    Block(Battle& battle, const ObstacleRow& row, const Grid& corner);

    const ObstacleRow& csv;
    const Ref<Node> node = make<Node>(); ///< the middle of its cells
    bool canBeAttacked = true;           ///< false while a boss is busy with it
    bool isGiveMoney = true;             ///< false for one that a boss has swallowed

    double getHp() const { return mHp; }
    double getMaxHp() const { return mMaxHp; }
    virtual void setHp(double hp) { mHp = hp; }
    /// A hit that it has survived; the effect may be none.
    virtual void playHitAnimation(const std::string& /*effect*/) {}
    /// Its life has ended. The answer is whether it is gone, so that it pays and leaves the map.
    virtual bool die() = 0;
    /// Takes all that is seen of it from the map.
    virtual void clear() { node->remove(); }

    // --- Target ----------------------------------------------------------------------------------------

    bool alive() const override { return canBeAttacked && mHp > 0; }
    MapPoint getPosition() const override { return {node->position().x, node->position().y}; }
    Point getArmaturePosition() const override { return getPosition().inWindow(); }
    /// All its cells.
    Rect getRect() const override;
    bool isBlock() const override { return true; }
    Struck beAttacked(const Hit& hit) override;
    Struck beAttackByHurt(Attacker* attacker, AttackKind kind, double damage,
                          const std::string& effect) override;
    bool standsWhere(const std::function<bool(MapPoint)>& test) const override;

protected:
    Battle& mBattle;
    std::vector<Grid*> mCells; ///< column by column from the left, each from below

private:
    double mMaxHp, mHp;
};
