#include "src/battle/monsters/MonsterBuff.h"

#include "base/Log.h"
#include "src/battle/monsters/Monster.h"

namespace {
constexpr Color BLUE{77, 77, 255, 128};
}

const std::map<std::string_view, MonsterBuff::Property>& MonsterBuff::properties() {
    // Changes of pace multiply the speed that there is. When one ends the speed of the level is back,
    // whatever else slows or hastes the monster, until that acts again.
    static const auto pace = [](Monster&, Buff& buff) {
        buff.speed *= 1 + buff.status.value;
        return true;
    };
    static const auto levelPace = [](Monster& monster, Buff&) { monster.buffs.resetPace(); };
    static const auto animal = [](Monster& monster, Buff&) {
        monster.mDisplay->setMorph(true);
        return true;
    };
    static const auto figure = [](Monster& monster, Buff& buff) {
        monster.mDisplay->setMorph(true, buff.status.effect);
        return true;
    };
    static const auto ownBody = [](Monster& monster, Buff&) { monster.mDisplay->setMorph(false); };
    constexpr unsigned held = STOPS_WALK | STOPS_SKILLS | STOPS_BOSS;

    static const std::map<std::string_view, Property> all{
        {"PDefence",
         {.flags = STOPS_SKILLS,
          .change = [](MonsterStats& stats,
                       const Status& status) { stats.mPDefenceLv *= 1 + status.value; }}},
        {"MDefence",
         {.change = [](MonsterStats& stats,
                       const Status& status) { stats.mMDefenceLv *= 1 + status.value; }}},
        {"HitAddPower",
         {.change = [](MonsterStats& stats, const Status& status) { stats.mAddPower = status.value; }}},
        {"Rope",
         {.flags = STOPS_WALK | STOPS_SKILLS,
          .change = [](MonsterStats& stats,
                       const Status& status) { stats.mRopedPercent = 1 + status.value; }}},
        {"SlowByPercentNoColor", {.start = pace, .end = levelPace}},
        {"SlowByPercent",
         {.start =
              [](Monster& monster, Buff& buff) {
                  monster.mDisplay->changeColor(BLUE);
                  return pace(monster, buff);
              },
          .end =
              [](Monster& monster, Buff& buff) {
                  monster.mDisplay->resetColor();
                  levelPace(monster, buff);
              }}},
        {"Freeze",
         {.flags = held | STOPS_ANIMATION,
          .start =
              [](Monster& monster, Buff&) {
                  monster.mDisplay->pauseAnimation();
                  monster.mDisplay->changeColor(BLUE);
                  return true;
              },
          .end = [](Monster& monster, Buff&) { monster.mDisplay->resetColor(); }}},
        {"Dizzy",
         {.flags = held | STOPS_ANIMATION | NOT_BURROWED,
          .start =
              [](Monster& monster, Buff& buff) {
                  if (!buff.stopShake) buff.stopShake = monster.mDisplay->shake();
                  monster.mDisplay->pauseAnimation();
                  return true;
              }}},
        {"Move", {.flags = STOPS_WALK | STOPS_SKILLS}},
        {"NoSkill", {.flags = STOPS_SKILLS | STOPS_BOSS}},
        {"Fear",
         {.change = [](MonsterStats& stats, const Status&) { stats.mSpeedLv = 1; },
          .start =
              [](Monster& monster, Buff& buff) {
                  monster.mWander = {.range = buff.status.value};
                  levelPace(monster, buff);
                  return true;
              },
          .end =
              [](Monster& monster, Buff& buff) {
                  monster.mWander.reset();
                  levelPace(monster, buff);
                  monster.mDisplay->playAnimation("", monster.way.mMoveDirection);
              }}},
        {"FearBack",
         {.start = [](Monster& monster, Buff&) { return monster.mIsFearBack = true; },
          .end = [](Monster& monster, Buff&) { monster.mIsFearBack = false; }}},
        {"NoSkillInfect",
         {.change =
              [](MonsterStats& stats, const Status& status) {
                  stats.mNoSkill = {status.value, status.duration, status.effect};
              }}},
        {"MorphCrit",
         {.flags = held | NEW_BODY,
          .change = [](MonsterStats& stats, const Status&) { stats.mForceCrit = true; },
          .start = animal,
          .end = ownBody}},
        {"MorphBoom",
         {.flags = held | NEW_BODY,
          .change =
              [](MonsterStats& stats, const Status& status) {
                  // The interval is the range of the blast.
                  stats.mDelayBoom = {status.interval, status.value, status.intervalEffect};
              },
          .start = figure,
          .end = ownBody}},
        {"SavingPot",
         {.flags = held | NEW_BODY,
          .change = [](MonsterStats& stats, const Status&) { stats.mSavingPot = true; },
          .start = figure,
          .end = ownBody}},
    };
    return all;
}

void MonsterBuff::create(const Status& status) {
    const auto known = properties().find(status.property);
    if (known == properties().end()) return logLine("no status", status.property);
    const Property& property = known->second;
    if (property.flags & NOT_BURROWED && mMonster.stats().mIsBurrowed) return;

    for (size_t i = 0; i < mBuffs.size(); ++i)
        if (mBuffs[i]->status.property == status.property && mBuffs[i]->status.tag == status.tag)
            end(*mBuffs[i]);
    if (!(property.flags & NEW_BODY)) {
        mMonster.mDisplay->attachCCSEffect(status.effect);
        mMonster.mDisplay->attachCCSEffect(status.intervalEffect);
    }
    if (property.flags & STOPS_SKILLS) mMonster.exeBreakFunc();

    const Ref<Buff> buff = make<Buff>(status, property);
    const Direction way = mMonster.way.mMoveDirection;
    if (!mMonster.isCaster() && !status.startAnimation.empty()) {
        mMonster.stopMoving();
        mMonster.mDisplay->playAnimation(status.startAnimation, way, [this, buff] {
            mMonster.continueMoving(buff->status.animation);
            begin(*buff);
        });
    } else {
        if (!mMonster.isCaster() && !status.animation.empty())
            mMonster.mDisplay->playAnimation(status.animation, way);
        begin(*buff);
    }
    if (property.flags & STOPS_BOSS && mMonster.mBoss) mMonster.mBoss->doBreak();
}

void MonsterBuff::begin(Buff& buff) {
    if (buff.property.start && !buff.property.start(mMonster, buff)) return;
    mBuffs.push_back(&buff);
    refresh();
}

void MonsterBuff::update(double seconds) {
    if (mBuffs.empty()) return;
    for (size_t i = 0; i < mBuffs.size() && mMonster.alive(); ++i)
        if (!mBuffs[i]->ended) act(*mBuffs[i], seconds);
    std::erase_if(mBuffs, [](const Ref<Buff>& buff) { return buff->ended; });
}

void MonsterBuff::act(Buff& buff, double seconds) {
    if (buff.status.interval > 0 && (buff.next -= seconds) < 0) {
        if (buff.property.start && !buff.property.start(mMonster, buff)) return end(buff);
        buff.next = buff.status.interval;
        mMonster.mDisplay->attachCCSEffect(buff.status.intervalEffect);
        refresh();
    }
    if (buff.left <= 0) return end(buff);
    buff.left -= seconds;
}

void MonsterBuff::end(Buff& buff) {
    if (std::exchange(buff.ended, true)) return;
    if (buff.property.end) buff.property.end(mMonster, buff);
    refresh();

    MonsterDisplay& display = *mMonster.mDisplay;
    if (buff.status.endsEffect || buff.left != 0) display.detachCCSEffect(buff.status.effect);
    if (buff.stopShake) buff.stopShake();
    if (buff.status.endAnimation.empty()) return display.resumeAnimation();
    mMonster.stopMoving();
    display.playAnimation(buff.status.endAnimation, mMonster.way.mMoveDirection, [this] {
        mMonster.mDisplay->resumeAnimation();
        mMonster.continueMoving();
    });
}

void MonsterBuff::refresh() {
    mFlags = 0;
    for (const Ref<Buff>& buff : mBuffs)
        if (!buff->ended) mFlags |= buff->property.flags;
    mMonster.refreshStats();
}

void MonsterBuff::resetPace() {
    for (const Ref<Buff>& buff : mBuffs) buff->speed = 1;
}

void MonsterBuff::change(MonsterStats& stats) const {
    double speed = 1;
    for (const Ref<Buff>& buff : mBuffs) {
        if (buff->ended) continue;
        if (buff->property.change) buff->property.change(stats, buff->status);
        speed *= buff->speed;
    }
    stats.mCurrentSpeed = monsterSpeed(stats.mSpeedLv) * speed;
}

void MonsterBuff::clearBuff(std::string_view property) {
    for (size_t i = 0; i < mBuffs.size(); ++i)
        if (mBuffs[i]->status.property == property) end(*mBuffs[i]);
}

void MonsterBuff::clearBuff() {
    for (size_t i = 0; i < mBuffs.size(); ++i)
        if (mBuffs[i]->status.tag.starts_with("Buff_Monster")) end(*mBuffs[i]);
}

bool MonsterBuff::isExistBuff(std::string_view property) const {
    return std::ranges::any_of(
        mBuffs, [&](const Ref<Buff>& buff) { return !buff->ended && buff->status.property == property; });
}

bool MonsterBuff::checkBreakInteraction() const { return mMonster.isBouncing() || mFlags & STOPS_BOSS; }
