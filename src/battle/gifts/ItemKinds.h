#pragma once
#include "src/account/TowerRecord.h"
#include "src/battle/gifts/ItemBlock.h"

class Sprite;
class Tower;

/// Dragged to a tower, it raises it or makes it immune; some do so for all towers around.
class DragToTowerItem : public ItemBlock {
public:
    using ItemBlock::ItemBlock;
    bool began() override;
    void moved(Point place, Grid* cell) override;
    void ended(Grid* cell) override;

private:
    bool onUsed(Grid& cell) override;
    bool raises() const { return csvData.EffectType == "Level"; }
    /// Whom it would help when it is dropped there.
    std::vector<Ref<Tower>> targets(const Grid* cell) const;
    void tint(const std::vector<Ref<Tower>>& taken) const;
    Ref<Sprite> mRange; ///< of one that helps all around, while it is held
};

/// A bomb that goes off where it is dropped.
class DragToMonsterItem : public ItemBlock {
public:
    using ItemBlock::ItemBlock;

private:
    bool onUsed(Grid& cell) override;
};

/// A tower that lands on a free cell.
class AddTowerItem : public ItemBlock {
public:
    AddTowerItem(Battle& battle, const KillPropRow& row);

private:
    bool onUsed(Grid& cell) override;
    int level() const { return std::min(int(csvData.EffectData), 3); }
    const TowerRecord mTower;
};

/// A touch is enough.
class ClickItem : public ItemBlock {
public:
    ClickItem(Battle& battle, const KillPropRow& row);
    bool began() override;

private:
    void use();
    /// Seconds that its beams take, or these where the row names none.
    double lineTime(double unnamed) const;
    /// A beam leads to a place, where something happens then.
    void sendLine(Point to, double seconds, std::function<void()> arrived) const;
};
