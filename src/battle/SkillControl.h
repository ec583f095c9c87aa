#pragma once
#include "engine/Sprite.h"
#include "src/battle/Battle.h"
#include "tables/SkillTables.h"

class Tower;

/// Aims the active skill of a tower: shows how far it reaches and where it would strike, and turns all red
/// that it would meet.
class SkillControl {
public:
    explicit SkillControl(Battle& battle);

    /// Begins to aim; menus close.
    void showRange(Tower& aiming);
    /// The finger moves to a place.
    void showSelectRange(MapPoint finger);
    /// Casts at the place where the finger was lifted, if the skill may strike there.
    void useSkill(MapPoint place);
    /// Ends the aim, cast or not.
    void hideRange();

    /// Who aims, or null. A tower that is thrown or sold meanwhile aims no longer.
    Tower* tower() const;
    /// Whether the skill strikes around the finger. Others strike from the tower on, and it cannot be their
    /// aim.
    bool strikesAround() const { return mRow->TargateRange == AimShape::Circle; }
    /// Whether it may strike where it is aimed at.
    bool inRange() const { return mInRange; }
    /// Whether it shows as good. The tower may still lack the power, or someone to strike.
    bool isValid() const;

private:
    bool judgeRange();
    void showValid();
    void tint();

    Battle& mBattle;
    Weak<Tower> mTower;
    const TowerSkillRow* mRow = nullptr;
    MapPoint mPoint, mNowPoint; ///< of the tower, and where the skill is aimed at
    double mRange = 0;
    bool mInRange = true;
    const Ref<Sprite> mRangeSprite = make<Sprite>(), mSelectSprite = make<Sprite>();
    std::vector<Weak<Target>> mTinted;
};
