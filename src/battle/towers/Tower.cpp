#include "src/battle/towers/Tower.h"

#include "engine/Sprite.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/Battle.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/Control.h"
#include "src/battle/Fate.h"
#include "src/battle/Formula.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/CCBResource.h"
#include "src/common/Global.h"

Tower::Tower(Battle& itsBattle, const TowerRecord& itsRecord, Grid& grid, int level)
    : TowerHost({itsBattle.random, *itsBattle.bullets, *itsBattle.map->layer,
                 [&itsBattle] { return itsBattle.isPlaying(); }},
                itsRecord, level),
      battle(itsBattle), mGrid(grid), mPaid(csv().NormalPrice), mVoice(int(engine().looks.range(1, 2))) {
    for (int passed = 1; passed < level; ++passed) mPaid += csv().upgradePrice(passed);
    setPosition(grid.getPosition());
    rotationFlag = grid.gridX == 1 ? 12 : 6; // into the field
    correctArmature();
    refreshStats();
    mCount = toUnits(getCD());
    startUpdate();
    cheer();
    kind->upgraded();
}

double Tower::might() const { return record.ID.empty() ? 0 : record.battlePower(); }

TowerStats Tower::baseStats() const {
    TowerStats stats{.pAtt = csv().PAttack.at(record.upgradeLevel),
                     .mAtt = csv().MAttack.at(record.upgradeLevel),
                     .hit = record.calcHitLv(mLevel) + 9500,
                     .crit = Formula::countCritPer(record.calcCriticalLv(mLevel), mLevel)};
    for (size_t slot = 0; slot < size_t(mLevel); ++slot) {
        const Equip& piece = record.mEquips[slot];
        stats.pAtt += piece.csv->PAttack.at(piece.level());
        stats.mAtt += piece.csv->MAttack.at(piece.level());
    }
    return stats;
}

std::vector<StatChange> Tower::statChanges() const {
    std::vector<StatChange> changes;
    const auto take = [&](const std::vector<StatChange>& more) {
        changes.insert(changes.end(), more.begin(), more.end());
    };
    // A bond may become active during the battle, which only the player's own record hears of.
    const auto owned = account().player.towers.find(record.ID);
    const std::array<int, 5>& bonds =
        owned != account().player.towers.end() ? owned->second.fateData : record.fateData;
    for (size_t i = 0; i < bonds.size(); ++i)
        if (bonds[i]) take(bondChanges(tables().fateCsv.at(csv().Fate[i])));
    if (const RoadGrid* square = mGrid.getRoadGrid()) take(square->changes());
    take(buff.changes());
    if (battle.fever->isRunning())
        changes.push_back({&TowerStats::speed, 1 + tables().globalCsv.at(1).FeverSpeed});
    return changes;
}

bool Tower::isTall() const { return battle.fever->isRunning() || TowerHost::isTall(); }

void Tower::speak(const std::string& line) {
    battle.towers->speak(text("music/", csv().ModelID, line, ".mp3"));
}

void Tower::cheer() {
    mVoice = mVoice % 2 + 1;
    speak(text("_levelup_", mVoice));
}

Grid* Tower::standsOn() const {
    for (Grid& grid : battle.map->grids())
        if (grid.getTower() == this) return &grid;
    return nullptr;
}

// --- Attacks ---

void Tower::update(double seconds) {
    if (!battle.isPlaying()) return;
    const Units time = toUnits(seconds);
    buff.buffUpdate(seconds);
    if (isCasting() || skillFlag == SkillFlag::Active || skillFlag == SkillFlag::Trigger) return;
    if (skillFlag == SkillFlag::Idle) {
        if (buff.getIsStop()) return;
        useSquare(time);
        if (getTransfiguration()) {
            mCakeTime -= time;
            if (mCakeTime <= 0) recover();
            return;
        }
    }
    // Time in which it is ready but strikes nobody does not count.
    const bool isReady = skillFlag == SkillFlag::Idle && !kind->isAttacking() && mCount >= toUnits(getCD());
    if (!isReady || findTargetAndAttack()) mCount += time;
}

void Tower::useSquare(Units time) {
    constexpr Units GOLD_TIME = 5 * SECOND, POWER_TIME = 3 * SECOND; ///< from one gift to the next
    const RoadGrid* const square = mGrid.getRoadGrid();
    const auto is = [=](RoadGridType type) { return square && square->csv.Type == type; };
    const bool pays = is(RoadGridType::Gold);
    if (!pays && !(is(RoadGridType::Power) && isFullyRaised())) return;
    const Units due = pays ? GOLD_TIME : POWER_TIME;
    mSquareTime += time;
    if (mSquareTime <= due) return;
    mSquareTime -= due;
    if (pays) {
        const int gold = int(square->csv.Effect);
        battle.gold += gold;
        showMoney(*battle.under, mGrid.getPosition().inMapLayer(), gold);
    } else {
        display.playEffect(square->csv.TowerEffect);
        increasePower(square->csv.Effect);
    }
}

bool Tower::findTargetAndAttack() {
    TowerSkill& trigger = skill(AttackKind::Trigger);
    TowerHost* const friendly = trigger.canPlayTriggerSkill() ? kind->findFriend() : nullptr;
    if (friendly) aimAt(*friendly);
    const std::optional<AttackKind> found = friendly ? AttackKind::Trigger : findTargetForAttack();
    if (!found) {
        setTarget(nullptr);
        return false;
    }
    battle.fever->increase(skill(*found).csv.ZoppyEnergy);
    if (*mTargetPt != getPosition()) judgeRotationFlag(*mTargetPt);
    if (*found == AttackKind::Trigger) {
        display.playTriggerSkillAnimation();
        return false;
    }
    if (mLevel > 1 && kind->countsAttacks()) ++trigger.mTriggerCount;
    // What this tick leaves over counts for the next attack.
    mCount = std::min(mCount - toUnits(getCD()), TICK);
    display.playNormalSkillAnimation();
    return true;
}

std::optional<AttackKind> Tower::findTargetForAttack() {
    std::optional<AttackKind> found;
    const auto take = [&](Target* target) {
        if (target && (found = reaches(*target))) aimAt(*target);
        return found.has_value();
    };
    if (take(battle.focus->target()) || take(dynamic_cast<Monster*>(getTarget()))) return found;
    for (Monster& monster : *battle.monsters)
        if (take(&monster)) return found;
    return {};
}

bool Tower::canStrike(const Target& target, const TowerSkill& with) const {
    const auto* const monster = dynamic_cast<const Monster*>(&target);
    return monster ? TowerMng::judgeMonsterCanAttack(*monster, with.csv.IsSkyOrGround, csv().Type)
                   : target.alive();
}

std::optional<AttackKind> Tower::reaches(const Target& target) const {
    const auto within = [&](const TowerSkill& skill) {
        double away = 0; // of the first point in reach
        return canStrike(target, skill) && target.isWhere(At::Body, [&](MapPoint point) {
            away = distance(getPosition(), point);
            return away <= skill.getRange();
        }) && away >= skill.getBlindRange();
    };
    const TowerSkill& trigger = skill(AttackKind::Trigger);
    if (triggerReady() && (trigger.csv.ObjectIsIn || !target.isBlock()) && within(trigger))
        return AttackKind::Trigger;
    if (within(skill(AttackKind::Basic))) return AttackKind::Basic;
    return {};
}

void Tower::attackMonster() {
    auto* const monster = dynamic_cast<Monster*>(battle.focus->target());
    if (!monster || isTaken()) return;
    aimAt(*monster);
    display.playNormalSkillAnimation();
}

HitChances Tower::hitChances(AttackKind by, bool targetFlies) const {
    return kind->chances({stats().hit, stats().crit}, by, targetFlies);
}

// --- Target ---

void Tower::aimAt(Target& target) {
    setTarget(&target);
    mTargetPt = target.getDisplayPosition();
}

Target* Tower::getTarget() const {
    Target* const target = mTarget.get();
    return target && target->alive() ? target : nullptr;
}

void Tower::setTarget(Target* target) {
    mTarget = target;
    if (!target) return;
    mAttackFlag = target->isBlock()                  ? AttackFlag::Block
                  : dynamic_cast<TowerHost*>(target) ? AttackFlag::Tower
                                                     : AttackFlag::Monster;
}

bool Tower::judgeTargetExist(bool flying) {
    if (Target* target = getTarget()) {
        if (mAttackFlag == AttackFlag::Monster) mTargetPt = target->getDisplayPosition();
        return true;
    }
    if (mAttackFlag != AttackFlag::Monster) return false;
    Monster* const other = battle.towers->findAnotherMonsterToAttack(mTargetPt->inWindow(), flying);
    setTarget(other);
    if (other) mTargetPt = other->getDisplayPosition();
    return other;
}

Target* Tower::targetOnArrival(Target& aimed, Point place, bool flying) {
    if (aimed.alive()) return &aimed;
    return dynamic_cast<Monster*>(&aimed) ? battle.towers->findAnotherMonsterToAttack(place, flying)
                                          : nullptr;
}

std::optional<MapPoint> Tower::getTargetPt() const {
    if (isCasting()) return mTargetPt;
    const Target* const target = getTarget();
    return target ? std::optional(target->getPosition()) : std::nullopt;
}

std::optional<Point> Tower::getTargetWorldPosition() const {
    if (isCasting()) return mTargetPt->inWindow();
    const Target* const target = getTarget();
    return target ? std::optional(target->getArmaturePosition()) : std::nullopt;
}

std::vector<Target*> Tower::getOtherPlayerData() const {
    std::vector<Target*> monsters;
    for (Monster& monster : *battle.monsters) monsters.push_back(&monster);
    return monsters;
}

std::vector<Target*> Tower::getBlocks() const {
    std::vector<Target*> blocks;
    for (const Ref<Block>& block : battle.blocks->blockList) blocks.push_back(block.get());
    return blocks;
}

std::vector<TowerHost*> Tower::getMyPlayerData() const {
    std::vector<TowerHost*> towers;
    for (const auto& tower : battle.towers->towers) towers.push_back(tower.get());
    return towers;
}

Grid* Tower::cellAt(MapPoint place) const { return battle.map->getGrid(place); }

// --- Power and the active skill ---

void Tower::increasePower(double points) {
    if (!isFullyRaised() || mNowPower >= MAX_POWER) return;
    mNowPower = std::min(mNowPower + points, MAX_POWER);
    if (canUseSkill()) showPattern(true);
}

void Tower::increasePowerWithBar(double points) {
    if (!isFullyRaised() || isTaken() || battle.isOver()) return;
    constexpr int STEPS = 27;
    mPowerBuffer += points;
    if (!mPowerBar) {
        mPowerBar = load(CCBResource::UI::BAR_POWER);
        mPowerBar->get<ProgressTimer>(1).setPercentage(float(mNowPower));
        mPowerBar->setPosition(getPosition().inWindow() + Point{0, CELL / 2});
        battle.ui->add(mPowerBar);
    }
    mPowerSchedule.cancel();
    mPowerSchedule = node->every(0.03, [this, step = mPowerBuffer / STEPS, left = STEPS](double) mutable {
        mPowerBuffer -= step;
        increasePower(step);
        mPowerBar->get<ProgressTimer>(1).setPercentage(float(mNowPower));
        if (--left == 0) endPowerBar();
    });
}

void Tower::endPowerBar() {
    mPowerSchedule.cancel();
    mPowerBuffer = 0;
    if (const auto bar = std::exchange(mPowerBar, nullptr)) bar->remove();
}

bool Tower::isReadyToCast() const {
    return mState == TowerState::Standing && isFullyRaised() && canUseSkill() && !buff.getSilent();
}

bool Tower::useSkill(MapPoint place) {
    if (!isReadyToCast() || (kind->needsTarget() && kind->aimedAt(place).empty())) return false;
    increasePower(tables().globalCsv.at(1).PowerHit);
    beginCast();
    mTargetPt = place;
    judgeRotationFlag(place);
    display.front->removeChild(ATTACK_EFFECT);
    stopUpdate();
    showPattern(false);
    if (!Control::power) mNowPower -= skill(AttackKind::Active).csv.CostNumber;
    battle.fever->increase(skill(AttackKind::Active).csv.ZoppyEnergy);
    kind->beginSkill();
    ++account().game.tower(csv().ID).use_skill;
    battle.mission->judgeUseComplete(MissionType::UseTowerSkills);
    cheer();
    return true;
}

// --- Gold ---

int Tower::getUpgradePrice() const {
    const int price = csv().upgradePrice(mLevel);
    return isFullyRaised() ? price : TowerMng::priceOn(mGrid, price);
}

bool Tower::upGrade() {
    const int price = getUpgradePrice();
    if (isTaken() || getTransfiguration() || isFullyRaised() || battle.gold < price) return false;
    battle.gold -= price;
    account().game.jelly_consume_count += price;
    mPaid += price;
    upgradeTo(mLevel + 1);
    battle.mission->judgeTowerLevelUpComplete(csv().ID);
    return true;
}

void Tower::upGradeFree(int levels) {
    const int level = std::min(mLevel + levels, LAST_LEVEL);
    if (isTaken() || level <= mLevel || battle.isOver()) return;
    for (int passed = mLevel; passed < level; ++passed) mPaid += csv().upgradePrice(passed);
    upgradeTo(level);
}

void Tower::upgradeTo(int level) {
    mLevel = level;
    skillFlag = SkillFlag::Idle;
    refreshStats();
    showCanUpgrade(false);

    // While it changes it does nothing else, but a cake stays one. What it puts on shows in the middle of the
    // effect.
    kind->stopNormalSkill();
    if (!getTransfiguration()) {
        mState = TowerState::Rising;
        stopUpdate();
        display.play("FocusOn");
    }
    display.front->removeChild(UPGRADE_EFFECT);
    const auto effect = createCCSEffect("eff_Tower_Upgrade",
                                        {{"onEffect", [this] { dress(record, display.armature(), mLevel); }}},
                                        [this](Armature& played, Movement movement, const std::string&) {
                                            if (movement == Movement::Start) return;
                                            played.remove();
                                            endUpgrade();
                                        });
    display.front->add(effect, 1, UPGRADE_EFFECT);
    cheer();
}

void Tower::endUpgrade() {
    if (isTaken()) return;
    if (mState == TowerState::Rising) mState = TowerState::Standing;
    mCount = toUnits(getCD());
    startUpdate();
    kind->upgraded();
}

int Tower::getSellPrice() const {
    return TowerMng::priceOn(mGrid, mPaid * 4 / 5); // a fifth is lost
}

void Tower::sell() {
    if (isTaken() || isCasting()) return;
    speak("_bye");
    kind->sold();
    take();
    display.play("Sell");
    const int price = getSellPrice();
    battle.gold += price;
    showMoney(*battle.under, getPosition().inMapLayer() + Point{0, 40}, price);
    battle.under->add(createDieEff(getPosition().inMapLayer()), Global::UNDER_ZORDER_TOWER + 1);
}

bool Tower::beSelected() {
    if (isTaken() || isCasting()) return false;
    speak("_standby");
    const bool idle = skillFlag == SkillFlag::Idle && mCount >= toUnits(getCD()) && !kind->isAttacking();
    if (idle) display.play("FocusOn");
    return true;
}

// --- What happens to it ---

void Tower::take() {
    mState = TowerState::Leaving;
    kind->stopNormalSkill();
    stopUpdate();
    endPowerBar();
    showCanUpgrade(false);
}

bool Tower::beginThrow() { return !buff.getIsImmunity() && stop(); }

bool Tower::stop() {
    if (isTaken()) return false;
    take();
    display.armature().stop();
    return true;
}

void Tower::disappear() {
    if (!alive()) return;
    take();
    mState = TowerState::Gone;
    if (const auto clear = std::exchange(mAfterSkill, {})) clear();
    if (Grid* grid = standsOn()) grid->setTower(nullptr);
    node->remove();
    battle.towers->removeTower(*this);
}

void Tower::gameOverClear(bool won) {
    kind->stopNormalSkill();
    stopUpdate();
    if (kind->isAway()) setPosition(home());
    if (getTransfiguration()) recover();
    if (mState == TowerState::Rising) dress(record, display.armature(), mLevel);
    display.front->remove();
    display.back->remove();
    if (isTaken()) return;
    playHoldAnimation();
    if (!won) return;
    display.armature().setSpeed(float(0.85 + 0.3 * engine().looks.real())); // each for himself
    display.armature().play("FocusOn", true);
}

void Tower::propertyChange(const Status& status, AttackKind source) {
    if (status.kind == StatusKind::Cake)
        becomeCake(status.duration);
    else
        TowerHost::propertyChange(status, source);
}

void Tower::becomeCake(double seconds) {
    if (isTaken()) return;
    engine().audio.playEffect("music/witchspell.mp3");
    stopSkill();
    kind->stopNormalSkill();
    skillFlag = SkillFlag::Idle;
    mState = TowerState::Cake;
    mCakeTime = toUnits(seconds);
    startUpdate();
    showCanUpgrade(false);
    setPosition(home());

    // It is seen in a bubble, out of which the cake falls.
    display.armature().setVisible(false);
    display.armature().stop();
    const auto inside = createArmature(record, mLevel);
    inside->play("Idle");
    const auto bubble = createCCSEffect("eff_Level3BOSS_Bubble", {}, removeAtEnd);
    bubble->bone("Center").setDisplay(1, inside);
    bubble->onFrame([this, shown = bubble.get()](Bone&, const std::string& event, int, int) {
        if (event != "onEffect" || !getTransfiguration()) return;
        shown->bone("Center").choose(0);
        shown->bone("Center").removeDisplay(1);
        const auto cake = make<Sprite>("alphabg/cake_img.png");
        cake->setPosition(shown->bone("Center").position());
        cake->run(moveTo(0.2, {0, CELL / 2}));
        display.front->removeChild(CAKE); // it may be bewitched again
        display.front->add(cake, 0, CAKE);
    });
    display.front->add(bubble);
}

MapPoint Tower::home() const {
    const Grid* const grid = standsOn();
    return grid ? grid->getPosition() : getPosition();
}

void Tower::recover() {
    mState = TowerState::Standing;
    display.front->removeChild(CAKE);
    const auto effect = createCCSEffect("eff_recovery", {}, removeAtEnd);
    effect->setScale(1.6f, 1);
    display.front->add(effect, 100);
    display.armature().setVisible(true);
    display.play("Idle");
    battle.towers->judgeCanUpgrade();
}

void Tower::showSurprise() {
    removeSurprise();
    const auto mark = loadArmature("Eff/Monster/Surprise_E_Cast/Surprise_E_Cast.ExportJson");
    mark->play(0);
    display.front->add(mark, 2, SURPRISE_MARK);
}

void Tower::removeSurprise() { display.front->removeChild(SURPRISE_MARK); }

void Tower::showCanUpgrade(bool can) {
    const bool shown = display.front->child(CAN_UPGRADE_MARK);
    if (can && !shown && !getTransfiguration() && !isTaken())
        display.front->add(load(CCBResource::Effect::CANUPGRADE), 0, CAN_UPGRADE_MARK);
    else if (!can && shown)
        display.front->removeChild(CAN_UPGRADE_MARK);
}
