#pragma once
#include "src/battle/HpBar.h"
#include "src/battle/Target.h"
#include "tables/MonsterTables.h"

class Battle;
class Grid;

/// Whatever stands on cells of the map and keeps its place. Towers strike it once the player has chosen it,
/// and with what strikes an area. The BlockMng makes them; all damage passes through it.
class Block : public Target {
public:
    /// Takes as many cells as it is large, upwards and to the right of the given one. The figure is what
    /// turns red under an aim.
    Block(Battle& battle, const ObstacleRow& row, const Grid& corner, double hp, const Ref<Node>& figure);

    const ObstacleRow& csv;
    const Ref<Node> node = make<Node>(); ///< the middle of its cells
    bool canBeAttacked = true;           ///< false once it is destroyed, or while a boss swallows it
    bool isGiveMoney = true;             ///< false for one that a boss has swallowed

    double getHp() const { return mHp; }
    double getMaxHp() const { return mMaxHp; }
    void setHp(double hp);
    /// A hit that it has survived; the effect may be none.
    virtual void playHitAnimation(const std::string& effect);
    /// Its life has ended. The answer is whether it is gone, so that it pays and leaves the map.
    /// Obstacles that nobody can strike never come to it.
    virtual bool die() { return false; }
    /// Takes all that is seen of it from the map.
    virtual void clear();
    /// Whether it is one of those that the player may want to clear away.
    virtual bool isPlain() const { return false; }
    /// Its cells, column by column from the left, each from below.
    const std::vector<Grid*>& cells() const { return mCells; }

    // --- Target ----------------------------------------------------------------------------------------

    bool alive() const override { return canBeAttacked && mHp > 0; }
    MapPoint getPosition() const override { return {node->position().x, node->position().y}; }
    /// All its cells.
    Rect getRect() const override;
    bool isBlock() const override { return true; }
    Struck beAttacked(const Hit& hit) override;
    Struck beAttackByHurt(Attacker* attacker, AttackKind kind, double damage,
                          const std::string& effect) override;
    /// On each of its cells, and in its middle, where one aims.
    bool isWhere(At at, const std::function<bool(MapPoint)>& test) const override;
    void beSkillSelected() override;
    void resetColor() override;

protected:
    /// Nothing stands there any more.
    void leaveCells();

    Battle& mBattle;
    const Ref<HpBar> mHpBar = createHpBar(); ///< shown for a moment after each change

private:
    const Ref<Node> mFigure;
    std::vector<Grid*> mCells;
    double mMaxHp, mHp;
    Weak<Node> mHitEffect;
};

/// An obstacle whose figure plays the animations that its row names. An empty name changes nothing.
class ArmatureBlock : public Block {
public:
    ArmatureBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, double hp);

    Armature& getAnimation() const { return mArmature; }
    void playHitAnimation(const std::string& effect) override;

protected:
    /// An animation that plays once is over, or has come to an event.
    virtual void ended(const std::string& animation);
    virtual void frame(const std::string& /*event*/) {}

    Armature& mArmature;

private:
    ArmatureBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, double hp,
                  const Ref<Armature>& armature);
};
