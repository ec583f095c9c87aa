#include "src/battle/monsters/MonsterSkill.h"

#include "engine/Layout.h"
#include "src/battle/Battle.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/Effects.h"
#include "tables/Tables.h"

namespace {
bool isGone(const Ref<Target>& target) {
    const auto* const tower = dynamic_cast<const Tower*>(target.get());
    return !target->alive() || (tower && tower->isTaken());
}

bool isUsable(const MonsterSkillRow& row, const Targets& targets) {
    return !row.TargetNumber || !targets.empty() || row.CasterType == SkillCaster::DieCaster;
}

template <class Action> void eachTower(const Targets& targets, Action action) {
    for (const Ref<Target>& target : targets)
        if (auto* const tower = dynamic_cast<Tower*>(target.get()); tower && tower->alive()) action(*tower);
}
}

bool useMonsterSkill(Monster& monster, const MonsterSkillRow& row, const std::function<void()>& done) {
    const Targets targets = findTargets(monster, row, monster.getPosition(), row.Range);
    if (!isUsable(row, targets)) return false;
    make<MonsterSkill>(monster, row, targets, done)->begin();
    return true;
}

MonsterSkill::MonsterSkill(Monster& caster, const MonsterSkillRow& row, Targets targets,
                           std::function<void()> done)
    : mBattle(caster.battle), mCaster(&caster), mGiver(caster.UUID), mRow(row), mPlace(caster.getPosition()),
      mDirection(caster.way.mMoveDirection), mTargets(std::move(targets)), mDone(std::move(done)),
      mLeft(row.IdleTime) {}

// --- From the first sign to the end of the cast ---

void MonsterSkill::begin() {
    Monster& caster = *mCaster.get();
    caster.mSkill = this;
    eachTower(mTargets, [this](Tower& tower) {
        tower.mLock = this;
        if (mRow.IsExclamation) tower.showSurprise();
    });
    const bool windsUp = !mRow.IdleAnimation.empty();
    if (windsUp || mRow.Stop) {
        caster.stopMoving();
        mStands = true;
    }
    if (!windsUp) return cast();
    for (const std::string& effect : splitList(mRow.IdleEffect)) caster.mDisplay->attachCCSEffect(effect);
    caster.mDisplay->playAnimation(mRow.IdleAnimation, facing());
}

Direction MonsterSkill::facing() const {
    if (mTargets.empty() || isGone(mTargets[0])) return mDirection;
    const float away = mTargets[0]->getPosition().x - mPlace.x;
    return away < 0 ? Direction::Left : away > 0 || mTargets[0]->isBlock() ? Direction::Right : mDirection;
}

void MonsterSkill::update(double seconds) {
    Monster& caster = *mCaster.get();
    if (mStage == Stage::Cast) {
        // What takes the place of its animation takes its end, too.
        if (caster.mDisplay->animation() != mAnimation) breakOff();
        return;
    }
    if (!caster.canUseSkill() || (mLeft -= seconds) > 0) return;
    std::erase_if(mTargets, isGone);
    if (!isUsable(mRow, mTargets)) return breakOff();
    for (const std::string& effect : splitList(mRow.IdleEffect)) caster.mDisplay->detachCCSEffect(effect);
    caster.mDisplay->stopAnimation(); // without a cast the walk follows
    cast();
}

void MonsterSkill::cast() {
    mStage = Stage::Cast;
    if (mRow.CasterAnimation.empty()) {
        letGo();
        strikeAll();
        finish();
    } else if (mRow.CasterType == SkillCaster::OneCaster) {
        castAt(0);
    } else {
        playCast([this] { strikeAll(); },
                 [this] {
                     letGo();
                     finish();
                     showStatus();
                 });
    }
}

void MonsterSkill::castAt(size_t number) {
    playCast(
        [=, this] {
            if (number < mTargets.size()) strike({mTargets[number]});
        },
        [=, this] {
            if (number + 1 < mTargets.size()) return castAt(number + 1);
            letGo();
            finish();
        });
}

void MonsterSkill::playCast(std::function<void()> strike, std::function<void()> end) {
    MonsterDisplay& display = *mCaster->mDisplay;
    // The caster holds it. The animation must not, for among the targets may be the caster.
    const auto goesOn = [skill = Weak(this)](const std::function<void()>& action) {
        if (const Ref self = skill.get(); self && self->mStage == Stage::Cast) action();
    };
    display.playAnimation(
        mRow.CasterAnimation, facing(), [=, end = std::move(end)] { goesOn(end); },
        [=, strike = std::move(strike)] { goesOn(strike); });
    mAnimation = display.animation();
}

void MonsterSkill::letGo() {
    mStage = Stage::Over;
    Monster& caster = *mCaster.get();
    caster.mSkill = nullptr;
    if (mRow.IsExclamation) eachTower(mTargets, [](Tower& tower) { tower.removeSurprise(); });
    if (mStands) caster.continueMoving();
}

void MonsterSkill::breakOff() {
    if (mStage == Stage::Over) return;
    const Ref<MonsterSkill> self = this;
    MonsterDisplay& display = *mCaster->mDisplay;
    for (const std::string& effect : splitList(mRow.IdleEffect)) display.detachCCSEffect(effect);
    display.stopAnimation(); // the walk takes its place
    eachTower(mTargets, [this](Tower& tower) {
        if (tower.mLock.get() == this) tower.mLock = {};
    });
    letGo();
    if (mDone) mDone();
}

void MonsterSkill::finish() {
    if (mDone)
        mDone();
    else if (mRow.CasterType == SkillCaster::DieCaster)
        mCaster->remove();
    if (Monster* const left = mCaster.get(); left && left->alive()) mBattle.towers->judgeWhetherSilent(*left);
}

void MonsterSkill::showStatus() {
    Monster* const caster = mCaster.get();
    if (!caster) return; // it has gone with the cast
    const bool onItself = mRow.SummonID.empty() || mRow.SummonID == caster->csv.ID;
    if (!caster->alive() || !onItself || !caster->buffExist(mRow.BuffProperty)) return;
    MonsterDisplay& display = *caster->mDisplay;
    const auto goOn = [&row = mRow, caster] {
        if (!row.BuffAnimation.empty())
            caster->mDisplay->playAnimation(row.BuffAnimation, caster->way.mMoveDirection);
    };
    if (mRow.BuffStartAnimation.empty()) return goOn();
    display.playAnimation(mRow.BuffStartAnimation, caster->way.mMoveDirection, goOn);
}

// --- To the targets ---

void MonsterSkill::strikeAll() {
    Monster* const caster = mCaster.get();
    if (!caster) return;
    if (mRow.TargetType == SkillTarget::Monster && mRow.ExtraRange > mRow.Range)
        mTargets = findTargets(*caster, mRow, mPlace, mRow.ExtraRange);
    strike(mTargets);
}

void MonsterSkill::strike(const Targets& targets) {
    Monster* const caster = mCaster.get();
    if (!caster || caster->life() >= Life::Dying) return;
    std::function<void()> give = [self = Ref(this), targets] { self->deliver(targets); };
    for (const std::string& effect : {mRow.CasterFrontEffect, mRow.CasterBackEffect})
        if (!effect.empty()) caster->mDisplay->attachCCSEffect(effect, std::exchange(give, {}));
    if (give) return give();
    if (mRow.Type != MonsterSkillType::Spliter) return;
    // Its halves come out of the effect.
    caster->enter(Life::Dying);
    caster->mDisplay->hide();
}

void MonsterSkill::deliver(const Targets& targets) {
    const Monster* const caster = mCaster.get();
    const bool splits = mRow.Type == MonsterSkillType::Spliter;
    if (!caster || (caster->life() >= Life::Dying && !splits)) return;
    if (splits) return split();
    if (mRow.Type == MonsterSkillType::Summon) {
        for (const Placement& at : placements()) summon(at);
        return;
    }
    for (const Ref<Target>& target : targets) {
        if (isGone(target)) continue;
        if (mRow.ProjectileEffect.empty()) {
            reach(*target);
            continue;
        }
        const Ref<Layout> shot = load(mRow.ProjectileEffect);
        shot->setPosition(mPlace.inMapLayer());
        shot->run(sequence(moveTo(0.2, target->getPosition().inMapLayer()), call([self = Ref(this), target] {
                               if (!isGone(target)) self->reach(*target);
                           }),
                           removeNode()));
        mBattle.monsters->mLayer->add(shot);
    }
}

void MonsterSkill::reach(Target& target) {
    if (auto* const tower = dynamic_cast<Tower*>(&target)) {
        if (tower->mLock.get() == this) tower->mLock = {};
        if (mRow.Type == MonsterSkillType::Debuff) give(*tower);
        if (mRow.Type == MonsterSkillType::Kill) takeAway(*tower);
        if (mRow.Type == MonsterSkillType::Eat) eat(*tower);
    } else if (auto* const monster = dynamic_cast<Monster*>(&target)) {
        if (mRow.Type == MonsterSkillType::Buff)
            monster->propertyChangeWithBuff(text("Buff_Monster", mGiver), mRow);
        if (mRow.Type == MonsterSkillType::Teleport) monster->moveForward(mRow.Distance);
    } else if (mRow.Type == MonsterSkillType::Eat) {
        eat(dynamic_cast<Block&>(target));
    }
}

void MonsterSkill::give(Tower& tower) {
    constexpr std::string_view TOSS = "MS1501";
    constexpr float HEIGHT = 240;
    Status status{.kind = mRow.BuffProperty,
                  .value = mRow.Delta,
                  .duration = mRow.Duration,
                  .tag = mRow.ID,
                  .effect = mRow.TargetEffect,
                  .intervalEffect = mRow.TargetEffect02};
    if (mRow.ID != TOSS) return tower.propertyChange(status, AttackKind::Trigger);

    // All that is seen of it rises; the tower itself keeps its place.
    constexpr double SECONDS = 0.3;
    status.intervalEffect = "";
    if (const auto dust = createCCSEffectWithPoint(*mBattle.towers->layer, tower.getPosition().inMapLayer(),
                                                   mRow.TargetEffect02))
        dust->run(sequence(delay(2 * SECONDS), removeNode()));
    for (const Ref<Node>& part : tower.node->children())
        part->run(sequence(moveBy(SECONDS, {0, HEIGHT}), moveBy(SECONDS, {0, -HEIGHT})));
    tower.node->run(sequence(delay(2 * SECONDS), call([self = Ref(this), &tower, status] {
                                 if (!tower.isTaken()) tower.propertyChange(status, AttackKind::Trigger);
                             })));
}

void MonsterSkill::takeAway(Tower& tower) {
    const Point from = tower.getPosition().inMapLayer();
    const auto goes = [tower = Ref(&tower)] { tower->disappear(); };
    if (mRow.BuffProperty == StatusKind::Die) {
        if (!tower.stop()) return;
        tower.node->run(sequence(spiralInto(3, mPlace.inMapLayer()), call(goes)));
        return;
    }
    if (mRow.BuffProperty != StatusKind::Fly || !tower.beginThrow()) return;
    // Its cell is free at once.
    if (Grid* const cell = tower.standsOn()) cell->setTower(nullptr);
    createCCSEffectWithPoint(*mBattle.towers->layer, from, mRow.TargetEffect, {}, removeAtEnd);
    const Grid *own = mBattle.map->getGrid(mPlace), *its = mBattle.map->getGrid(tower.getPosition());
    const float side = own && its && own->gridX > its->gridX ? -1 : 1;
    tower.node->run(rotateBy(1, 720));
    tower.node->run(sequence(
        curveTo(1, from + Point{0, 150}, from + Point{side * 300, 300}, from + Point{side * 450, 350}),
        call(goes)));
}

void MonsterSkill::eat(Tower& tower) {
    constexpr double HEALED = 35;
    if (!mCaster || !tower.beginThrow()) return;
    swallow(*tower.node, [self = Ref(this), tower = Ref(&tower)] {
        if (Monster* const caster = self->mCaster.get()) caster->heal(HEALED, "Cure_Hit");
        tower->disappear();
    });
}

void MonsterSkill::eat(Block& block) {
    if (!mCaster) return;
    mBattle.focus->lose(block);
    block.canBeAttacked = false;
    block.isGiveMoney = false;
    swallow(*block.node, [self = Ref(this), block = Ref(&block)] {
        if (Monster* const caster = self->mCaster.get()) caster->heal(block->csv.HpReply, "Cure_Hit");
        block->canBeAttacked = true;
        const int bites = std::max(block->csv.BossAttackTimes, 1);
        self->mBattle.blocks->attackBlock(*block, block->getHp() / bites, AttackKind::Trigger, "", nullptr);
    });
}

void MonsterSkill::swallow(Node& body, std::function<void()> done) {
    // All that is seen of it flies, and comes back if something is left of it.
    Node& layer = *mBattle.bullets->layer;
    const auto bite = make<Node>();
    const Point from = layer.fromWindow(body.windowPosition());
    bite->setPosition(from);
    layer.add(bite);
    const auto carry = [](Node& parts, Node& to) {
        const std::vector<Ref<Node>> all = parts.children();
        for (const Ref<Node>& part : all) part->moveTo(to);
    };
    carry(body, *bite);
    const Point mouth = layer.fromWindow(mCaster->mDisplay->getBonePosition("xiaozui"));
    bite->run(curveTo(0.2, from, from + Point{-100, 250}, mouth));
    bite->run(
        sequence(scaleTo(0.3, 0.4f), call([=, bite = bite.get(), body = Ref(&body), done = std::move(done)] {
                     carry(*bite, *body);
                     bite->remove();
                     done();
                 })));
}

// --- New monsters ---

std::vector<MonsterSkill::Placement> MonsterSkill::placements() const {
    const Monster& caster = *mCaster.get();
    GameMap& map = *mBattle.map;
    const int path = caster.way.mPath, next = caster.way.mCurPoint, count = mRow.SummonNum;
    // A loop has neither a first nor a last point.
    const bool loops = map.isPathLoop(path);
    const int last = loops ? next + count : int(map.path(path).size()) - 1;
    std::vector<Placement> found;
    const auto put = [&](int point) {
        const MapPoint place = map.getPathGrid(path, point)->getPosition();
        found.push_back({place, point, getDirection(place, map.getPathGrid(path, point + 1)->getPosition())});
    };
    switch (mRow.SummonPos) {
    case SummonPlace::Start:
        for (int i = 0; i < count; ++i) put(1);
        break;
    case SummonPlace::CurPos: {
        const Direction direction = caster.way.mMoveDirection;
        for (int i = 0; i < count; ++i)
            found.push_back({caster.getPosition() - step(direction) * float(mRow.Range), next, direction});
        break;
    }
    case SummonPlace::Random:
        for (int i = 0; i < count; ++i) put(int(mBattle.random.range(1, int64_t(map.path(path).size()) - 1)));
        break;
    case SummonPlace::Front:
        for (int point = next; point < next + count && point <= last; ++point) put(point);
        break;
    case SummonPlace::Back:
        for (int point = next - 2; point > next - 2 - count && point > 1; --point) put(point);
        break;
    case SummonPlace::Round: {
        const int first = std::max(std::min(next - 1 - count / 2, last - count + 1), 1);
        for (int point = first; point < first + count && point <= last; ++point) put(point);
        break;
    }
    case SummonPlace::TwoSplit:
    case SummonPlace::None: break;
    }
    return found;
}

void MonsterSkill::summon(const Placement& at) {
    // The battle cannot be won before it has hatched. So it hatches once, whatever the art does.
    const Monster& caster = *mCaster.get();
    const auto shell = std::make_shared<Weak<Node>>();
    const auto hatch = [&battle = mBattle, shell, at, id = mRow.SummonID, path = caster.way.mPath,
                        vigour = caster.vigour] {
        const Ref<Node> egg = shell->get();
        if (!egg->parent()) return;
        egg->remove();
        --battle.monsters->mSpawnNumber;
        if (battle.isOver()) return;
        battle.monsters->spawnMonsterWithPosition(id, at.direction, path, at.point, at.place, vigour);
    };
    const auto egg = createCCSEffect(mRow.TargetEffect, {{"onSpawn", hatch}},
                                     [hatch](Armature&, Movement, const std::string&) { hatch(); });
    *shell = egg.get();
    egg->setScale(egg->scaleX() * float(tables().MonsterCsv.at(mRow.SummonID).Scale));
    egg->setPosition(at.place.inMapLayer());
    mBattle.monsters->mLayer->add(egg);
    ++mBattle.monsters->mSpawnNumber;
    if (!egg->playing()) hatch();
}

void MonsterSkill::split() {
    Monster& caster = *mCaster.get();
    const std::string& id = mRow.SummonID.empty() ? caster.csv.ID : mRow.SummonID;
    const double share = mRow.Delta > 0 ? mRow.Delta : mRow.TriggerData > 0 ? mRow.TriggerData : 1;
    const MapPoint aside{float(mRow.Range) * CELL, 5};
    Vigour vigour = caster.vigour;
    vigour.rate *= share;
    for (const MapPoint way : {aside, aside * -1}) {
        Monster& half = mBattle.monsters->spawnMonsterWithPosition(id, caster.way.mMoveDirection,
                                                                   caster.way.mPath, caster.way.mCurPoint,
                                                                   caster.getPosition() + way, vigour);
        half.mSkills.clear(); // it never splits again
    }
    caster.remove();
}
