#include "src/battle/monsters/Monster.h"

#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/Battle.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/Formula.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/extras/SerialKill.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/towers/TowerBuffSkill.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Global.h"
#include "tables/Tables.h"

namespace {
/// What the type of the tower does to monsters with this trait; null when nothing. Only basic attacks do it.
const RestrainRow* counterOf(int trait, const Hit& hit) {
    if (!trait || hit.kind != AttackKind::Basic) return nullptr;
    return tables().Restrain.find({trait, hit.attacker->csv().Type});
}

/// While battles are debugged, damage and scores rise as numbers.
void showNumber(Node& layer, Point place, double number) {
    if (config().mDebugMode != 1) return;
    const Ref<Layout> shown = loadEffect(CCBResource::Effect::MONEY);
    shown->get<Label>("MoneyTTF").setText(text(std::floor(number)));
    shown->setPosition(place);
    layer.add(shown);
}
}

Monster::Monster(Battle& itsBattle, const MonsterRow& row, int path, int point, const Vigour& itsVigour)
    : battle(itsBattle), csv(row), species(speciesOf(row.ID)), vigour(itsVigour),
      mMaxHp(row.hp(vigour.level) * vigour.rate), way(*itsBattle.map, path, point),
      mDisplay(make<MonsterDisplay>(*this, itsBattle.monsters->layers)), mHp(mMaxHp) {
    for (const MonsterSkillRow* skill : row.skills()) {
        const bool scheduled = skill->Trigger == SkillTrigger::Schedule;
        mSkills.push_back(
            {skill, skill->FirstCoolDown + (scheduled ? battle.random.real() * skill->TriggerData : 0)});
    }
    mBurrowed = species.burrowed;
    refreshStats();
    mDisplay->setPosition(getPosition());
}

void Monster::update(double seconds) {
    if (mLife >= Life::Dying) return mDisplay->updateAnimationSpeedScale(seconds, 1);
    if (const Ref<MonsterSkill> skill = mSkill) skill->update(seconds);
    if (mLife >= Life::Dying) return;
    const double base = monsterSpeed(csv.MoveSpeedLevel);
    mDisplay->updateAnimationSpeedScale(seconds, base > 0 ? mStats.mCurrentSpeed / base : 1);
    if (!alive()) return; // a skill plays its death

    if (canMove()) walk(seconds);
    mNotAttackedTime += seconds;
    for (size_t i = 0; i < mSkills.size(); ++i) {
        const MonsterSkillRow& skill = *mSkills[i].mSkillCsv;
        mSkills[i].mCoolDown -= seconds;
        if (skill.Trigger == SkillTrigger::Schedule
            || (skill.Trigger == SkillTrigger::BelowHp && mHp / mMaxHp < skill.TriggerData)
            || (skill.Trigger == SkillTrigger::NotAttacked && mNotAttackedTime > skill.TriggerData))
            useSkill(i);
    }
    buffs.update(seconds);
}

// --- Way ---

void Monster::setAllPosition(MapPoint place) {
    way.mPos = place;
    mDisplay->setPosition(place);
}

MapPoint Monster::getDisplayPosition() const {
    return mLife == Life::Gone ? MapPoint{-1000, -1000} : mDisplay->getPosition();
}

Rect Monster::getRect() const { return mLife == Life::Gone ? Rect{-1000, -1000, 0, 0} : mDisplay->getRect(); }

Direction Monster::getMoveDirection() const {
    return mWander && !mWander->forward ? way.mBackDirection : way.mMoveDirection;
}

void Monster::walk(double seconds) {
    const double distance = mStats.mCurrentSpeed * seconds;
    if (mWander)
        wander(distance);
    else if (buffExist(StatusKind::FearBack))
        moveBack(distance);
    else
        moveForward(distance);
}

void Monster::wander(double distance) {
    Wander& fear = *mWander;
    if (fear.left > 0) {
        distance = std::min(distance, fear.left);
        fear.left -= distance;
        return fear.forward ? moveForward(distance) : moveBack(distance);
    }
    // So far behind or ahead of the place where the fear began it turns again.
    const double turn = double(battle.random.range(1, int64_t(fear.range))) * (fear.forward ? -1 : 1);
    fear.left = std::abs(turn - fear.centre);
    fear.centre = turn;
    fear.forward = !fear.forward;
    showWalk();
}

void Monster::calm() {
    mWander.reset();
    showWalk();
}

void Monster::moveForward(double distance) {
    if (!alive()) return;
    if (mBoss) distance = mBoss->move(distance);
    const bool goesOn = way.moveForward(distance, [this] { showWalk(); });
    mDisplay->setPosition(getPosition());
    if (!goesOn) leak();
}

void Monster::moveBack(double distance) {
    if (!alive()) return;
    if (mBoss) distance = mBoss->move(distance);
    way.moveBack(distance, [this] { showWalk(); });
    mDisplay->setPosition(getPosition());
}

void Monster::pushBack(double distance) {
    if (!alive()) return;
    if (mBoss) exeBreakFunc();
    moveBack(distance);
}

void Monster::standOn(int point) {
    if (mBoss) mBoss->move(std::numeric_limits<double>::infinity());
    way.stand(point);
    mDisplay->setPosition(getPosition());
    showWalk();
}

bool Monster::isNextGrid(int cell) const {
    const Grid* next = battle.map->getPathGrid(way.mPath, way.mCurPoint);
    return next && next->getID() == cell;
}

void Monster::leak() {
    remove();
    account().game.miss_mon.push_back(csv.ID);
    battle.terminal->onHurt(birth.cost);
}

void Monster::continueMoving(const std::string& animation) {
    if (!alive()) return;
    mStopMove = std::max(mStopMove - 1, 0);
    mDisplay->playAnimation(animation, way.mMoveDirection);
}

bool Monster::canMove(int allowedStops) const {
    return mStopMove <= allowedStops && !mDisplay->stands() && !buffs.checkForbidMove();
}

void Monster::bounce(float height, AttackKind source) {
    if (isBoss() && source != AttackKind::Trigger) return;
    if (takeOff()) mDisplay->toss(height, 0, false, [this] { land(); });
}

void Monster::moveup(double hold, float height, bool flip) {
    if (takeOff()) mDisplay->toss(height, hold, flip, [this] { land(); });
}

bool Monster::takeOff() {
    if (!alive() || mIsBouncing) return false;
    if (mBoss && !buffs.checkBreakInteraction()) mBoss->doBreak();
    stopMoving();
    exeBreakFunc();
    return mIsBouncing = true;
}

void Monster::land() {
    continueMoving();
    mIsBouncing = false;
}

// --- Skills ---

bool Monster::canUseSkill() const {
    return mLife <= Life::Doomed && !mIsBouncing && !buffs.checkForbidSkill();
}

bool Monster::useSkill(size_t slot, const std::function<void()>& done) {
    if (mSkill || !canUseSkill()) return false;
    if (slot >= mSkills.size() || mSkills[slot].mCoolDown > 0) return false;
    const MonsterSkillRow& skill = *mSkills[slot].mSkillCsv;
    if (mBoss && !mBoss->canUseSkill(skill.ID)) return false;
    if (!useMonsterSkill(*this, skill, done)) return false;
    if (slot < mSkills.size()) { // none are left when the skill was its death
        const bool scheduled = skill.Trigger == SkillTrigger::Schedule;
        mSkills[slot].mCoolDown = skill.CoolDown + (scheduled ? battle.random.real() * skill.TriggerData : 0);
    }
    return true;
}

bool Monster::useSkills(SkillTrigger trigger, const std::function<void()>& done) {
    for (size_t i = 0; i < mSkills.size(); ++i)
        if (mSkills[i].mSkillCsv->Trigger == trigger && useSkill(i, done)) return true;
    return false;
}

void Monster::exeBreakFunc() {
    if (const Ref<MonsterSkill> skill = mSkill) skill->breakOff();
}

void Monster::setHaste(int levels) {
    mHaste = levels;
    buffs.resetPace();
    refreshStats();
}

// --- Life ---

void Monster::refreshStats() {
    mStats = {.mSpeedLv = birth.speed + mHaste,
              .mPDefenceLv = birth.pDefence,
              .mMDefenceLv = birth.mDefence,
              .mDodgeLv = birth.dodge,
              .mIsFlight = csv.IsFlight,
              .mIsBurrowed = mBurrowed,
              .mPHitEffect = species.physicalHit};
    buffs.change(mStats);
}

void Monster::propertyChange(const Status& status, AttackKind source) {
    if (!alive() || (isBoss() && source != AttackKind::Active)) return;
    buffs.create(status);
}

void Monster::propertyChangeWithBuff(const std::string& tag, const MonsterSkillRow& skill) {
    if (!alive()) return;
    const double duration = skill.Duration + battle.random.real() * skill.DurationRand;
    buffs.create({.kind = skill.BuffProperty,
                  .value = skill.Delta,
                  .duration = duration,
                  .tag = tag,
                  .effect = skill.TargetEffect,
                  .interval = skill.Interval,
                  .startAnimation = skill.BuffStartAnimation,
                  .animation = skill.BuffAnimation,
                  .endAnimation = skill.BuffEndAnimation,
                  .endsEffect = duration > 0 || skill.DurationType == "Pesist"});
    if (alive()) mDisplay->attachCCSEffect(skill.TargetEffect03);
}

void Monster::heal(double percent, const std::string& effect) {
    if (!alive()) return;
    mDisplay->attachCCSEffect(effect);
    changeHp(mMaxHp * percent / 100);
}

bool Monster::changeHp(double points) {
    if (!alive()) return false;
    mHp = std::min(mHp + points, mMaxHp);
    showHp();
    if (mHp > 0) return true;
    die();
    return false;
}

Struck Monster::beAttacked(const Hit& hit) {
    if (!alive() || battle.isOver()) return {};
    useSkills(SkillTrigger::Attacked);
    Attacker& tower = *hit.attacker;
    const bool isSeen = !mStats.mIsBurrowed || tables().Restrain.find({csv.FanYin, tower.csv().Type});
    if (!alive() || !isSeen) return {};

    const Attack attack = tower.getAtt(hit.kind, hit.strike);
    double factor = hit.factor;
    const HitResult roll = rollHit(hit, factor);
    const double damage = damageOf(hit, attack, roll, factor);
    tower.increasePower(mStats.mAddPower);
    mHp -= damage;
    showNumber(*battle.top, getPosition().inWindow(), damage);
    if (hit.kind == AttackKind::Basic && roll != HitResult::Miss) {
        battle.fever->thunderAttack(*this, tower, damage);
        if (!alive()) return {}; // the lightning has killed it, and has told so
    }
    showHit(hit, attack, roll, damage);
    if (roll == HitResult::Miss) return {Struck::None, roll};
    if (mHp > 0) {
        survived(hit);
        return {Struck::Alive, roll, damage};
    }
    killed(hit.kind, &tower);
    if (hit.kind != AttackKind::Active) tower.increasePower(tables().globalCsv.at(1).PowerKill);
    mKillerMight = tower.might();
    die(hit.killFly);
    return {Struck::Killed, roll, damage};
}

double Monster::damageOf(const Hit& hit, Attack attack, HitResult roll, double factor) const {
    double damage = factor
                    * Formula::Damage(battle.random, attack, mStats.mPDefenceLv, mStats.mMDefenceLv, roll,
                                      battle.entry.hurtFactor);
    if (hit.attacker->csv().BulletType == 1) damage *= mStats.mRopedPercent;
    if (const RestrainRow* counter = counterOf(csv.BeiKe, hit)) damage *= counter->Damage;
    return damage;
}

void Monster::survived(const Hit& hit) {
    mDisplay->flinch();
    showHp();
    mNotAttackedTime = 0;
    if (const RestrainRow* stun = counterOf(csv.XuanYun, hit); stun && battle.random.real() <= stun->Damage)
        applyBuff(tables().TowerBuff.at("TB00706"), AttackKind::Active, *hit.attacker, battle.random, *this);
    if (const RestrainRow* cure = counterOf(csv.KeBuff, hit)) buffs.clearBuff(cure->BuffProperty);
}

HitResult Monster::rollHit(const Hit& hit, double& factor) {
    const bool weak = mHp <= 0.2 * mMaxHp;
    HitResult roll;
    if (hit.kind == AttackKind::Active) {
        roll = HitResult::Hit;
    } else if (mStats.mForceCrit || (hit.critMode == CritMode::OnWeak && weak)
               || (hit.critMode == CritMode::OnAfraid && isAfraid())) {
        roll = HitResult::Critical;
    } else {
        const auto [chance, critical] =
            hit.attacker->hitChances(hit.kind, mStats.mIsFlight == FlightType::Flying);
        roll = Formula::Hit(battle.random, chance, mStats.mDodgeLv, critical);
        if (hit.critMode == CritMode::OnWeak) factor = 1;
    }
    if (roll == HitResult::Critical) factor += hit.critBonus;
    return roll;
}

void Monster::showHit(const Hit& hit, Attack attack, HitResult roll, double damage) {
    if (roll == HitResult::Miss) {
        engine().audio.playEffect("sound/effectsound/sound_miss.mp3");
        return mDisplay->attachCCBEffect(CCBResource::Effect::HIT_MISS, "HitResult");
    }
    if (roll == HitResult::Critical) {
        engine().audio.playEffect("music/Critical_S_Hit.mp3");
        mDisplay->attachCCBEffect(CCBResource::Effect::HIT_CRITICAL, "HitResult", damage);
    } else if (!hit.popup.empty())
        mDisplay->attachCCBEffect(hit.popup, "HitResult", damage);
    const bool kills = mHp <= 0;
    if (!species.magicHit.empty() && attack.magic > 0)
        mDisplay->attachCCSEffect(species.magicHit);
    else if (!mStats.mPHitEffect.empty() && attack.physical > 0)
        mDisplay->attachCCSEffect(mStats.mPHitEffect);
    else if (hit.killFly && kills)
        engine().audio.playEffect("music/Star_Hit.mp3");
    else
        mDisplay->attachCCSEffect(kills && !hit.killEffect.empty() ? hit.killEffect : hit.effect);
}

Struck Monster::beAttackByHurt(Attacker* attacker, AttackKind kind, double damage,
                               const std::string& effect) {
    if (!alive() || battle.isOver()) return {};
    useSkills(SkillTrigger::Attacked);
    if (!alive()) return {};
    if (mStats.mIsBurrowed && !isBoss() && kind != AttackKind::Tool) return {};

    mHp -= damage;
    showNumber(*battle.top, getPosition().inWindow(), damage);
    mDisplay->attachCCSEffect(effect);
    if (mHp > 0) {
        showHp();
        return {Struck::Alive, HitResult::Hit, damage};
    }
    killed(kind, attacker);
    die();
    return {Struck::Killed, HitResult::Hit, damage};
}

void Monster::killed(AttackKind kind, Attacker* attacker) {
    enter(Life::Doomed);
    const MapPoint here = getDisplayPosition();
    const auto around = [&](const MonsterStats::Spread& spread, auto reach) {
        if (spread.range <= 0) return;
        for (Monster& other : *battle.monsters)
            if (&other != this && other.alive() && distance(other.getDisplayPosition(), here) <= spread.range)
                reach(other);
    };
    const MonsterStats::Spread blast = mStats.mDelayBoom, silence = mStats.mNoSkill;
    if (blast.range > 0)
        createCCSEffectWithPoint(*battle.bullets->layer, here.inWindow(), blast.effect, {}, removeAtEnd);
    around(blast, [&](Monster& other) { other.beAttackByHurt(nullptr, kind, blast.amount, ""); });
    around(silence, [&](Monster& other) {
        other.propertyChange({.kind = StatusKind::NoSkill,
                              .value = -1,
                              .duration = silence.amount,
                              .tag = csv.ID + "NoSkill",
                              .effect = silence.effect},
                             AttackKind::Trigger);
    });
    battle.kills->monster(csv, kind, attacker);
}

void Monster::enter(Life life) {
    const Life last = std::exchange(mLife, std::max(mLife, life));
    const auto reaches = [&](Life stage) { return last < stage && stage <= life; };
    if (reaches(Life::Doomed)) {
        mHp = 0;
        showHp();
        stopMoving();
        exeBreakFunc();
        mDisplay->setMorph(false); // whatever comes now is seen of its own body
    }
    if (reaches(Life::Dying)) {
        exeBreakFunc(); // a skill may have held it until now
        mSkills.clear();
        buffs.discard();
        if (const auto boss = std::exchange(mBoss, nullptr)) boss->clear();
    }
}

void Monster::die(int killFly) {
    if (mLife >= Life::Dying) return;
    enter(Life::Doomed);
    if (killFly) {
        enter(Life::Dying);
        mDisplay->killFly(killFly, [this] { remove(true); });
    } else if (!useSkills(SkillTrigger::Die, [this] { playDeath(); })) {
        playDeath();
    }
    if (!std::exchange(mSerialKillFlag, true)) battle.kills->fallen();
}

void Monster::playDeath() {
    if (mLife >= Life::Dying) return;
    const std::string animation = !species.risesAs.empty() ? "Del" : mBoss ? mBoss->dieAnimation() : "";
    enter(Life::Dying);
    if (animation.empty()) return remove(true);
    const Direction direction = species.risesAs.empty() ? way.mMoveDirection : Direction::None;
    mDisplay->playAnimation(
        animation, direction, [this] { remove(true); },
        [this] {
            if (species.risesAs.empty() || battle.isOver()) return;
            battle.monsters->spawnMonsterWithPosition(species.risesAs, way.mMoveDirection, way.mPath,
                                                      way.mCurPoint, getPosition(), vigour);
        });
}

void Monster::remove(bool killed) {
    if (mLife == Life::Gone) return;
    enter(Life::Gone);
    const bool pays = killed && !battle.isOver(); // who dies later than that counts no more
    battle.monsters->removeMonster(*this, pays);
    mDisplay->detach(killed);
    if (killed) mDisplay->showDeath(getPosition(), isGiveMoney);
    if (pays) pay();
}

void Monster::throwOff(MapPoint trap) {
    payGold(trap);
    enter(Life::Dying);
    mDisplay->throwOff([this] { remove(); });
    mSerialKillFlag = true;
    battle.kills->fallen();
}

void Monster::payGold(MapPoint place) {
    const int gold = isGiveMoney ? birth.gold * (mStats.mSavingPot ? 2 : 1) : 0;
    if (!gold) return;
    battle.gold += gold;
    showMoney(*battle.under, place.inMapLayer(), gold);
}

void Monster::pay() {
    payGold(getPosition());
    const int score =
        Formula::CalcScore4OneMonster(csv.HP, mStats.mSpeedLv, mStats.mPDefenceLv, mStats.mMDefenceLv,
                                      mStats.mIsFlight == FlightType::Flying, mKillerMight);
    battle.score += int(score * battle.streak->bonus());
    showNumber(*battle.top, Global::centerPoint(), score);
}
