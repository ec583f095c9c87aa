#include "src/battle/SkillControl.h"

#include "src/battle/Aim.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/battle/towers/TowerSell.h"

namespace {
/// What the pictures measure.
constexpr double RANGE_RADIUS = 150, STRIKE_RADIUS = 60, CONE_LENGTH = 160.5;
constexpr Color FORBIDDEN{255, 90, 90}; ///< of shapes that have no picture for it
}

SkillControl::SkillControl(Battle& battle) : mBattle(battle) {
    engine().frames.load("ui/CastSkill.plist");
    for (const auto& sprite : {mRangeSprite, mSelectSprite}) {
        sprite->setVisible(false);
        battle.ui->add(sprite);
    }
    mSelectSprite->onUpdate([this](double) {
        if (!mRow) return;
        if (!tower()) return hideRange();
        // Monsters walk into the aim and out of it, and the tower may be silenced.
        showValid();
        tint();
    });
}

Tower* SkillControl::tower() const {
    Tower* const tower = mTower.get();
    return tower && !tower->isTaken() ? tower : nullptr;
}

void SkillControl::showRange(Tower& aiming) {
    if (!mBattle.towerSelect->hideTowerSelect()) mBattle.towerSell->hideTowerSell();
    const TowerSkill& skill = aiming.skill(AttackKind::Active);
    mTower = &aiming;
    mRow = &skill.csv;
    mPoint = mNowPoint = aiming.getPosition();
    mRange = skill.getRange();
    mInRange = true;

    mRangeSprite->setScale(float(mRange / RANGE_RADIUS));
    if (mRow->TargateRange == AimShape::Line)
        mSelectSprite->setScale(1, 2); // it is drawn half as long
    else
        mSelectSprite->setScale(
            float(strikesAround() ? skill.getDamageRange() / STRIKE_RADIUS : mRange / CONE_LENGTH));
    mSelectSprite->setAnchor({0.5f, strikesAround() ? 0.5f : 0});
    mSelectSprite->setRotation(0);
    for (const auto& sprite : {mRangeSprite, mSelectSprite}) sprite->setPosition(mPoint.inWindow());
    showValid();
    mRangeSprite->setVisible(mRow->SkillRange);
    mSelectSprite->setVisible(true);
}

bool SkillControl::isValid() const {
    const Tower* const aiming = tower();
    return aiming && mInRange && !aiming->buff.getSilent();
}

void SkillControl::showValid() {
    const bool valid = isValid();
    mRangeSprite->setPicture(valid ? "skillRange.png" : "skillRangeError.png");
    mSelectSprite->setPicture(mRow->TargateRange == AimShape::Cone   ? "skilltriangle.png"
                              : mRow->TargateRange == AimShape::Line ? "skillLine.png"
                              : valid                                ? "skillSputtering.png"
                                                                     : "skillSputteringErro.png");
    mSelectSprite->setColor(valid || strikesAround() ? WHITE : FORBIDDEN);
}

void SkillControl::showSelectRange(MapPoint finger) {
    if (!tower()) return;
    mNowPoint = finger;
    mInRange = judgeRange();
    showValid();
    if (strikesAround()) {
        mSelectSprite->setPosition(mNowPoint.inWindow());
    } else {
        mSelectSprite->setRotation(countAngleForUp(mPoint.inMapLayer(), mNowPoint.inMapLayer()));
    }
    tint();
}

bool SkillControl::judgeRange() {
    if (!mRow->SkillRange) return true;
    // What takes in neither towers nor obstacles is for the road.
    if (const Grid* const grid = mBattle.map->getGrid(mNowPoint);
        grid && !mRow->ObjectIsIn && !mRow->TowerIsIn) {
        if (mRow->SkillAdsorption == 1) mNowPoint = grid->getPosition();
        if (grid->type != GridType::Road) return false;
    }
    return distance(mNowPoint, mPoint) <= mRange;
}

// --- Whom it would meet ---

void SkillControl::tint() {
    std::vector<Weak<Target>> taken;
    if (isValid())
        for (Target* target : mTower->kind->aimedAt(mNowPoint))
            if (!target->getIsBurrowed()) taken.emplace_back(target);
    const auto holds = [](const std::vector<Weak<Target>>& list, const Weak<Target>& one) {
        return std::ranges::find(list, one.get(), &Weak<Target>::get) != list.end();
    };
    for (const auto& target : mTinted)
        if (target && !holds(taken, target)) target->resetColor();
    for (const auto& target : taken)
        if (!holds(mTinted, target)) target->beSkillSelected();
    mTinted = std::move(taken);
}

// --- Its end ---

void SkillControl::useSkill(MapPoint place) {
    if (Tower* const aiming = tower(); aiming && mInRange) aiming->useSkill(place);
}

void SkillControl::hideRange() {
    for (const auto& target : std::exchange(mTinted, {}))
        if (target) target->resetColor();
    mTower = {};
    mRow = nullptr;
    mRangeSprite->setVisible(false);
    mSelectSprite->setVisible(false);
}
