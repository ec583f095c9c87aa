#include "src/battle/towers/TowerHost.h"

#include "src/account/HeroFigure.h"
#include "src/battle/Aim.h"
#include "src/battle/Grid.h"
#include "src/common/Effects.h"

namespace {
constexpr int GROWTH = 1;
}

TowerHost::TowerHost(const Arena& where, const TowerRecord& who, int level, float scale)
    : arena(where), record(who), mLevel(level),
      mScale(scale), mSkills{TowerSkill(who.mEquips[0].csv->Skill), TowerSkill(who.mEquips[1].csv->Skill),
                             TowerSkill(who.mEquips[2].csv->Skill)} {
    node->add(display.back, -1);
    node->add(display.front, 1);
    display.create();
    kind = TowerKind::create(*this);

    mPattern = loadArmature("Eff/All/eff_Pattem/eff_Pattem.ExportJson");
    mPattern->onMovement([](Armature& pattern, Movement movement, const std::string& animation) {
        if (movement != Movement::Start && animation == "outbreak") pattern.play("Cycle");
    });
    mPattern->setVisible(false);
    mPattern->setPosition(display.armature().bone("Feet").position());
    display.front->add(mPattern);
}

void TowerHost::loadArt(const TowerRecord& who, const Load& armature, const Load& atlas) {
    armature(who.csv->ModelFile);
    atlas(who.getWeaponFile());
    for (const Equip& piece : who.mEquips)
        for (const std::string& effect : piece.effects()) loadingCCSByEffectID(effect, armature);
}

// --- Skills ---

void TowerHost::playTowerSkillAnimation() {
    kind->beginPass();
    if (isCasting()) display.playTowerSkillAnimation();
}

void TowerHost::stopSkill() {
    if (!isCasting()) return;
    mState = TowerState::Standing;
    mSustained = false;
    mCount = toUnits(getCD());
    skillFlag = SkillFlag::Idle;
    playHoldAnimation();
    startUpdate();
    kind->endSkill();
}

void TowerHost::endSustainedSkill() {
    mAfterSkill = {};
    stopSkill();
}

void TowerHost::showPattern(bool ready) {
    const bool news = ready && !mPattern->visible();
    mPattern->setVisible(ready);
    if (!news) return;
    mPattern->play("outbreak");
    engine().audio.playEffect("music/Speed_Hit.mp3");
}

void TowerHost::startUpdate() {
    if (isTaken() || mSchedule.active()) return;
    mSchedule = node->every(toSeconds(TICK), [this](double seconds) { update(seconds); });
}

// --- Target ---

Grid* TowerHost::roadAt(MapPoint place) const {
    Grid* const cell = cellAt(place);
    return cell && cell->type == GridType::Road ? cell : nullptr;
}

// --- Stats ---

void TowerHost::refreshStats() {
    mStats = baseStats();
    for (const StatChange& change : statChanges()) mStats.*change.stat *= change.factor;
}

Attack TowerHost::getAtt(AttackKind by, int strike) const {
    return skill(by).csv.getAtt(getDoubleAttackFlag(), strike, {mStats.pAtt, mStats.mAtt});
}

double TowerHost::getDamage(AttackKind by, int strike) const {
    return skill(by).csv.getDamage(getDoubleAttackFlag(), strike, {mStats.pAtt, mStats.mAtt});
}

void TowerHost::propertyChange(const Status& status, AttackKind) {
    if (status.value < 0 && (buff.getIsImmunity() || kind->isAway())) return;
    buff.propChange(status);
}

// --- Place and look ---

Rect TowerHost::getRect() const {
    const Rect box = display.armature().bounds();
    const Point at = getArmaturePosition();
    return {at.x + box.x * mScale, at.y + box.y * mScale, box.width * mScale, box.height * mScale};
}

Ref<Armature> TowerHost::stillFigure() const {
    const auto body = createArmature(record, mLevel);
    body->setScale(mScale);
    return body;
}

void TowerHost::judgeRotationFlag(MapPoint towards) {
    if (kind->turnsItself()) return;
    static constexpr std::pair<float, int> BOUNDS[] = {{-165, 6}, {-105, 5}, {-90, 4}, {-75, 3},
                                                       {-15, 2},  {0, 1},    {15, 7},  {75, 8},
                                                       {90, 9},   {105, 10}, {165, 11}};
    const float angle = countAngleForUp(getPosition().inMapLayer(), towards.inMapLayer());
    rotationFlag = 12;
    for (const auto& [bound, direction] : BOUNDS)
        if (angle < bound || (angle == bound && bound >= 0 && inLegion())) {
            rotationFlag = direction;
            break;
        }
}

void TowerHost::correctArmature() {
    const float width = std::abs(node->scaleX());
    node->setScale(rotationFlag > 6 ? -width : width, node->scaleY());
    if (node->isRunning(GROWTH)) grow();
}

void TowerHost::turnTo(std::optional<MapPoint> place) {
    if (!place || *place == getPosition()) return;
    judgeRotationFlag(*place);
    correctArmature();
}

std::string TowerHost::judgeAnimationDirection(int mode) {
    static constexpr const char* ENDINGS[][6] = {{"", "", "", "", "", ""},
                                                 {"_LT", "_LT", "_LT", "_LB", "_LB", "_LB"},
                                                 {"_LT", "_LT", "", "", "_LB", "_LB"},
                                                 {"_T", "_LT", "", "", "_LB", "_B"}};
    if (size_t(mode) >= std::size(ENDINGS)) {
        logLine("flag is error! flag:", mode);
        return "";
    }
    const std::string ending = ENDINGS[mode][(rotationFlag - 1) % 6];
    if (ending != "_T" && ending != "_B") correctArmature();
    return ending;
}

void TowerHost::playHoldAnimation() {
    display.play("Idle");
    correctArmature();
}

Point TowerHost::getWayOut(AttackKind by, int strike) {
    const TowerSkillRow& row = skill(by).csv;
    return display.armature().bone(strike == 1 ? row.WayOut1 : row.WayOut2).windowPosition();
}

void TowerHost::feverPlayScale() {
    if (mTall == isTall()) return;
    mTall = !mTall;
    grow();
}

void TowerHost::grow() {
    const float scale = mTall ? 1.15f * mScale : mScale;
    node->stopAction(GROWTH);
    node->run(scaleTo(0.3 * std::abs(scale - std::abs(node->scaleX())) / 0.15,
                      rotationFlag > 6 ? -scale : scale, scale),
              GROWTH);
}
