#include "src/battle/monsters/MonsterBuff.h"

#include "base/Log.h"
#include "src/battle/monsters/Monster.h"

const MonsterBuff::Rule* MonsterBuff::ruleOf(StatusKind kind) {
    // Changes of pace multiply the speed that there is. When one ends the speed of the level is back,
    // whatever else slows or hastes the monster, until that acts again.
    static const auto pace = [](Monster&, Buff& buff) {
        buff.speed *= 1 + buff.status.value;
        return true;
    };
    static const auto levelPace = [](Monster& monster, Buff&) { monster.buffs.resetPace(); };
    static const auto newLevel = [](Monster& monster, Buff& buff) {
        levelPace(monster, buff);
        return true;
    };
    static const auto cold = [](MonsterDisplay& display, const Status&, bool on) { display.chill(on); };
    static const auto animal = [](MonsterDisplay& display, const Status&, bool on) { display.setMorph(on); };
    static const auto figure = [](MonsterDisplay& display, const Status& status, bool on) {
        display.setMorph(on, status.effect);
    };
    constexpr Rule shield{.change = [](MonsterStats& stats, const Status& status) {
        stats.mPDefenceLv *= 1 + status.value;
        stats.mPHitEffect = "Invincible_Hit01";
    }};

    static const std::map<StatusKind, Rule> rules{
        {Hp,
         {.start = [](Monster& monster,
                      Buff& buff) { return monster.changeHp(buff.status.value * monster.mMaxHp); }}},
        {Burn,
         {.start =
              [](Monster& monster, Buff& buff) {
                  return monster.changeHp(buff.status.value) && monster.getHp() < monster.mMaxHp;
              }}},
        {MSubHp,
         {.show = [](MonsterDisplay& display, const Status&,
                     bool on) { display.showMark(on ? OverheadMark::Bleeding : OverheadMark::None); }}},
        {Shield, shield},
        {ShieldMove, shield},
        {PDefence,
         {.change = [](MonsterStats& stats,
                       const Status& status) { stats.mPDefenceLv *= 1 + status.value; }}},
        {MDefence,
         {.change = [](MonsterStats& stats,
                       const Status& status) { stats.mMDefenceLv *= 1 + status.value; }}},
        {Dodge,
         {.change = [](MonsterStats& stats, const Status& status) { stats.mDodgeLv *= 1 + status.value; }}},
        {AntiCritLv, {}},
        {HitAddPower,
         {.change = [](MonsterStats& stats, const Status& status) { stats.mAddPower = status.value; }}},
        {Rope,
         {.change = [](MonsterStats& stats,
                       const Status& status) { stats.mRopedPercent = 1 + status.value; }}},

        {Speed,
         {.change = [](MonsterStats& stats, const Status& status) { stats.mSpeedLv += int(status.value); },
          .start = newLevel,
          .end = levelPace}},
        {SlowByPercentNoColor, {.start = pace, .end = levelPace}},
        {SlowByPercent, {.start = pace, .end = levelPace, .show = cold}},
        {MSubSpeed,
         {.start = pace,
          .end = levelPace,
          .show = [](MonsterDisplay& display, const Status&,
                     bool on) { display.showMark(on ? OverheadMark::Slowed : OverheadMark::None); }}},
        {Squash,
         {.start = pace,
          .end = levelPace,
          .show = [](MonsterDisplay& display, const Status&, bool on) { display.squash(on); }}},

        {Flight,
         {.change = [](MonsterStats& stats, const Status&) { stats.mIsFlight = FlightType::Flying; },
          .start = pace}},
        {Sandworm,
         {.change =
              [](MonsterStats& stats, const Status& status) {
                  stats.mIsBurrowed = true;
                  stats.mSpeedLv += int(status.value);
              },
          .start = newLevel,
          .end =
              [](Monster& monster, Buff& buff) {
                  monster.mBurrowed = false;
                  levelPace(monster, buff);
              }}},
        {Burrow, {.change = [](MonsterStats& stats, const Status&) { stats.mIsBurrowed = true; }}},
        {Hide,
         {.change = [](MonsterStats& stats, const Status&) { stats.mIsHidden = true; },
          .show = [](MonsterDisplay& display, const Status&, bool on) { display.fade(on ? 80 : 255); }}},

        {Freeze,
         {.start =
              [](Monster& monster, Buff&) {
                  monster.mDisplay->pauseAnimation();
                  return true;
              },
          .show = cold}},
        {Dizzy,
         {.start =
              [](Monster& monster, Buff& buff) {
                  if (!buff.stopShake) buff.stopShake = monster.mDisplay->shake();
                  monster.buffs.clearBuff(Shield);
                  monster.buffs.clearBuff(ShieldMove);
                  monster.mDisplay->pauseAnimation();
                  return true;
              }}},
        {Move, {}},
        {NoSkill, {}},
        {Fear,
         {.change = [](MonsterStats& stats, const Status&) { stats.mSpeedLv = 1; },
          .start =
              [](Monster& monster, Buff& buff) {
                  monster.frighten(buff.status.value);
                  return newLevel(monster, buff);
              },
          .end =
              [](Monster& monster, Buff& buff) {
                  levelPace(monster, buff);
                  monster.calm();
              }}},
        {FearBack, {}},
        {NoSkillInfect,
         {.change =
              [](MonsterStats& stats, const Status& status) {
                  stats.mNoSkill = {status.value, status.duration, status.effect};
              }}},

        {Morph, {.show = animal}},
        {MorphCrit,
         {.change = [](MonsterStats& stats, const Status&) { stats.mForceCrit = true; }, .show = animal}},
        {MorphBoom,
         {.change =
              [](MonsterStats& stats, const Status& status) {
                  // The interval is the range of the blast.
                  stats.mDelayBoom = {status.interval, status.value, status.intervalEffect};
              },
          .show = figure}},
        {SavingPot,
         {.change = [](MonsterStats& stats, const Status&) { stats.mSavingPot = true; }, .show = figure}},
    };
    const auto found = rules.find(kind);
    return found == rules.end() ? nullptr : &found->second;
}

// --- Beginning ---

namespace {
/// Worms only get on by a skill. What keeps them from it must not reach them where perhaps nobody can hit
/// them, nor may it be something that only weakens: they would stay there, and the battle would never end.
bool isProof(const Monster& monster, StatusKind kind) {
    if (kind == StatusKind::PDefence) return monster.species.burrowed;
    constexpr StatusSet HOLDS{StatusKind::Dizzy, StatusKind::NoSkill, StatusKind::NoSkillInfect};
    return HOLDS.has(kind) && monster.stats().mIsBurrowed;
}
}

void MonsterBuff::create(const Status& status) {
    if (!ruleOf(status.kind)) return logLine("no status of monsters", wordOf(status.kind));
    if (isProof(mMonster, status.kind)) return;

    if (Buff* const before = mBuffs.find([&](const Buff& held) {
            return held.status.kind == status.kind && held.status.tag == status.tag;
        }))
        end(*before);
    if (!NEW_BODY.has(status.kind)) {
        mMonster.mDisplay->attachCCSEffect(status.effect);
        mMonster.mDisplay->attachCCSEffect(status.intervalEffect);
    }
    if (STOP_SKILLS.has(status.kind)) mMonster.exeBreakFunc();
    if (STOP_BOSS.has(status.kind) && mMonster.mBoss) mMonster.mBoss->doBreak();

    const auto buff = make<Buff>(status);
    // The body is busy with a skill, or held.
    if (mMonster.isCaster() || checkForbidAnimation()) return begin(*buff);
    if (status.startAnimation.empty()) {
        if (!status.animation.empty())
            mMonster.mDisplay->playAnimation(status.animation, mMonster.way.mMoveDirection);
        return begin(*buff);
    }
    mMonster.mDisplay->playStanding(status.startAnimation, [this, buff] {
        mMonster.mDisplay->playAnimation(buff->status.animation, mMonster.way.mMoveDirection);
        begin(*buff);
    });
}

bool MonsterBuff::start(Buff& buff) {
    const Rule& rule = *ruleOf(buff.status.kind);
    if (rule.start && !rule.start(mMonster, buff)) return false;
    if (rule.show) rule.show(*mMonster.mDisplay, buff.status, true);
    return mMonster.alive();
}

void MonsterBuff::begin(Buff& buff) {
    if (!mMonster.alive() || !start(buff)) return;
    mBuffs.add(&buff);
    mMonster.refreshStats();
}

// --- Acting and ending ---

void MonsterBuff::update(double seconds) {
    mBuffs.each([this, time = toUnits(seconds)](Buff& buff) {
        if (mMonster.alive()) act(buff, time);
    });
    mBuffs.sweep();
}

void MonsterBuff::act(Buff& buff, Units time) {
    if (buff.left <= 0) return end(buff);
    if (buff.status.interval > 0 && (buff.next -= time) < 0) {
        const bool goesOn = start(buff);
        if (!mMonster.alive()) return;
        if (!goesOn) return end(buff);
        buff.next += toUnits(buff.status.interval);
        mMonster.mDisplay->attachCCSEffect(buff.status.intervalEffect);
        mMonster.refreshStats();
    }
    buff.left -= time;
    constexpr int PACE = 30; // steps, however long the battle makes them
    if (buff.status.kind == MSubHp && buff.steps++ % PACE == 0)
        mMonster.beAttackByHurt(nullptr, AttackKind::Tool, mMonster.getHp() * buff.status.value, "");
}

void MonsterBuff::end(Buff& buff) {
    if (!mBuffs.end(buff)) return;
    MonsterDisplay& display = *mMonster.mDisplay;
    const Rule& rule = *ruleOf(buff.status.kind);
    if (rule.end) rule.end(mMonster, buff);
    const auto isLast = [&](auto look) { // of those that look the same
        return !mBuffs.find([&](const Buff& held) { return look(held.status) == look(buff.status); });
    };
    if (rule.show && isLast([](const Status& status) { return ruleOf(status.kind)->show; }))
        rule.show(display, buff.status, false);
    mMonster.refreshStats();

    if (buff.status.endsEffect && isLast([](const Status& status) { return status.effect; }))
        display.detachCCSEffect(buff.status.effect);
    if (buff.stopShake) {
        buff.stopShake();
        if (!mMonster.isBouncing()) mMonster.setAllPosition(mMonster.getPosition()); // it has swayed aside
    }
    if (mMonster.isCaster()) return display.resumeAnimation();
    if (buff.status.endAnimation.empty()) {
        if (!buff.status.animation.empty()) display.stopAnimation();
        return display.resumeAnimation();
    }
    display.playStanding(buff.status.endAnimation, [&display] { display.resumeAnimation(); });
}

void MonsterBuff::clearBuff(StatusSet kinds) {
    mBuffs.each([&](Buff& buff) {
        if (kinds.has(buff.status.kind)) end(buff);
    });
}

void MonsterBuff::clearBuff() {
    mBuffs.each([&](Buff& buff) {
        if (buff.status.tag.starts_with("Buff_Monster")) end(buff);
    });
}

void MonsterBuff::resetPace() {
    mBuffs.each([](Buff& buff) { buff.speed = 1; });
}

// --- What they come to ---

void MonsterBuff::change(MonsterStats& stats) const {
    double speed = 1;
    mBuffs.each([&](const Buff& buff) {
        if (const auto change = ruleOf(buff.status.kind)->change) change(stats, buff.status);
        speed *= buff.speed;
    });
    stats.mCurrentSpeed = monsterSpeed(stats.mSpeedLv) * speed;
}

bool MonsterBuff::checkBreakInteraction() const { return mMonster.isBouncing() || mBuffs.hasAny(STOP_BOSS); }
