#include "src/battle/towers/TowerDisplay.h"

#include "src/account/HeroFigure.h"
#include "src/battle/towers/TowerHost.h"
#include "src/common/Effects.h"
#include "tables/Tables.h"

TowerDisplay::TowerDisplay(TowerHost& host) : mHost(host) {
    for (const auto& layer : {front, back}) layer->setPosition(FEET);
}

void TowerDisplay::create() {
    for (const auto& effect : mWeaponEffects) effect->remove();
    mWeaponEffects.clear();
    if (mArmature) mArmature->remove();
    mGlowing = false;

    for (const Equip& piece : {mHost.record.mEquips[0], mHost.record.mEquips[1]}) {
        const Ref<Armature> effect = createWeaponEffect(piece);
        if (!effect) continue;
        effect->setPosition(FEET);
        effect->setVisible(false);
        effect->onMovement([](Armature& played, Movement movement, const std::string&) {
            if (movement != Movement::Start) played.setVisible(false);
        });
        mHost.node->add(effect);
        mWeaponEffects.push_back(effect);
    }

    mArmature = createArmature(mHost.record, mHost.getLevel());
    mArmature->onMovement([this](Armature&, Movement movement, const std::string& animation) {
        if (movement == Movement::Complete) inTurn([this, animation] { animationEnded(animation); });
    });
    mArmature->onFrame(
        [this](Bone&, const std::string& event, int, int) { inTurn([this, event] { strike(event); }); });
    mArmature->setPosition(FEET);
    mHost.node->add(mArmature);
    mArmature->play("Build");
}

void TowerDisplay::inTurn(std::function<void()> act) {
    mHost.inTurn([this, animation = mArmature->current(), act = std::move(act)] {
        if (mArmature->current() == animation) act(); // nobody has struck it down or stopped it meanwhile
    });
}

// --- Animations ---

void TowerDisplay::play(const std::string& animation) {
    for (const auto& effect : mWeaponEffects) effect->setVisible(false);
    mArmature->setSpeed(1);
    mArmature->play(animation);
}

void TowerDisplay::playNormalSkillAnimation() {
    mHost.skillFlag = SkillFlag::Basic;
    const TowerSkillRow& skill = mHost.skill(AttackKind::Basic).csv;
    const bool twice = mHost.getDoubleAttackFlag();
    const std::string direction = mHost.judgeAnimationDirection(skill.AttackAnimationUpAndDown);
    const float speed = float(mHost.getPlaySlow());
    mArmature->setSpeed(speed);
    mArmature->play((twice ? "DoubleAttack" : skill.AttackAnimation) + direction);
    for (const auto& effect : mWeaponEffects) {
        effect->setVisible(true);
        effect->setSpeed(speed);
        effect->play(weaponAnimation(twice, direction, mHost.getLevel()));
    }
}

void TowerDisplay::playTriggerSkillAnimation() {
    mHost.skillFlag = SkillFlag::Trigger;
    playSkill(mHost.skill(AttackKind::Trigger));
}

void TowerDisplay::playTowerSkillAnimation() {
    mHost.skillFlag = SkillFlag::Active;
    playSkill(mHost.skill(AttackKind::Active));
}

void TowerDisplay::playSkill(const TowerSkill& skill) {
    skill.playAttackEffect(mHost, 1);
    play(skill.csv.AttackAnimation + mHost.judgeAnimationDirection(skill.csv.AttackAnimationUpAndDown));
}

void TowerDisplay::animationEnded(const std::string& animation) {
    if (animation == "Sell") return mHost.leave();
    if (mHost.kind->animationEnded(animation)) return;
    if (mHost.skillFlag != SkillFlag::Active) {
        mHost.skillFlag = SkillFlag::Idle;
        play("Idle");
    } else if (mHost.skill(AttackKind::Active).csv.Casting == CastEnd::WithZone) {
        mHost.playTowerSkillAnimation();
    } else {
        mHost.skill(AttackKind::Active).skillAttack(mHost);
    }
}

void TowerDisplay::strike(const std::string& event) {
    TowerKind& kind = *mHost.kind;
    if (kind.frameEvent(event)) return;
    const TowerSkill &normal = mHost.skill(AttackKind::Basic), &active = mHost.skill(AttackKind::Active);
    TowerSkill& trigger = mHost.skill(AttackKind::Trigger);
    const auto turnToTarget = [this](const TowerSkill& skill) {
        if (!mHost.judgeTargetExist(skill.csv.IsSkyOrGround)) return false;
        mHost.turnTo(mHost.getTargetPt());
        return true;
    };
    const auto strikeWith = [&](int hand) {
        engine().audio.playEffect(text("music/", mHost.record.csv->ModelID, "_attack.mp3"));
        kind.normalSkillAttack(hand);
    };
    const auto gainPower = [this] { mHost.increasePower(tables().globalCsv.at(1).PowerHit); };

    if (event == normal.csv.FrameEvent1) {
        if (!turnToTarget(normal)) return;
        gainPower();
        strikeWith(1);
        if (trigger.canPlayTriggerSkill()) playTriggerSkillWeaponEffect();
    } else if (event == normal.csv.FrameEvent2) {
        if (turnToTarget(normal)) strikeWith(2);
    } else if (event == active.csv.FrameEvent1) {
        if (mHost.getSustainSing()) return;
        active.playAttackEffect(mHost, 2);
        kind.skillAttack(1);
        mHost.sustainSkill();
    } else if (event == active.csv.FrameEvent2) {
        kind.skillAttack(2);
    } else if (event == trigger.csv.FrameEvent1) {
        if (!turnToTarget(trigger)) return;
        trigger.playAttackEffect(mHost, 2);
        endTriggerSkillWeaponEffect();
        trigger.mTriggerCount = 0;
        gainPower();
        kind.triggerSkillAttack();
    } else {
        logLine("judge error:", event);
    }
}

// --- Effects ---

void TowerDisplay::playBoneEffect(const std::string& bone, const std::string& effect) {
    if (const auto shown = createCCSEffect(effect)) mArmature->bone(bone).setDisplay(1, shown);
}

void TowerDisplay::playTriggerSkillWeaponEffect() {
    if (std::exchange(mGlowing, true)) return;
    playBoneEffect("OffWeapon", mHost.skill(AttackKind::Trigger).csv.WeaponEffName);
}

void TowerDisplay::endTriggerSkillWeaponEffect() {
    if (!std::exchange(mGlowing, false)) return;
    mArmature->bone("OffWeapon").removeDisplay(1);
    mArmature->bone("OffWeapon").choose(0);
}

void TowerDisplay::playEffect(const std::string& effect) {
    if (const auto shown = createCCSEffect(effect, {}, removeAtEnd)) front->add(shown);
}

void TowerDisplay::setColor(Color color) {
    mArmature->setShade(Shade::Overlay);
    mArmature->setColor(color);
}

void TowerDisplay::resetColor() {
    mArmature->setShade(Shade::Normal);
    mArmature->setColor(WHITE);
}
