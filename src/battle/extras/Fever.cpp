/*
 * Keeps a meter of points and whole charges, burns charges as time, and lets lightning jump while
 * the fever runs. Points come in at once or through a timer in small steps, and both ways end in
 * add(), which awards charges. A click moves a charge from the points to the burning time, which a
 * second timer uses up. isRunning() is derived from the two times alone, so they must be changed
 * before the towers and the meter are refreshed. Each change of state ends in changed().
 */
#include "src/battle/extras/Fever.h"

#include "engine/Sprite.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/Signals.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/extras/SerialKillBonus.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/Sounds.h"
#include "tables/Tables.h"

namespace {
constexpr int CHARGES = 3;
constexpr int STEPS = 15; ///< in which points are added little by little
constexpr double STEP_SECONDS = 0.02;
constexpr float JUMP = 3 * CELL; ///< of the lightning
constexpr int STATE = 1;         ///< tag of the effect on the circle
constexpr const char *READY = "eff_ui_fever", *RUNNING = "eff_ui_fever_Prompt";

const GlobalRow& constants() { return tables().globalCsv.at(1); }
double charge() { return constants().FeverMaxNumber / CHARGES; }
/// A charge is complete with the first point beyond it.
int fullBars(double points) { return std::max(0, int(std::ceil(points / charge())) - 1); }
}

Fever::Fever(Battle& battle)
    : main(load<Meter>(CCBResource::UI::FEVER)), mBattle(battle), mBars(load(CCBResource::UI::FerverBar)),
      mGlow(load(CCBResource::Effect::FEVER)) {
    mBars->setAnchor({0.5f, 0.5f});
    main->FeverNode.add(mBars);
    battle.hud->display->FeverNode.add(main);
    battle.top->add(mGlow, 2);
    battle.every(0.05, [this](double seconds) { burn(seconds); });
    // Divides what is pending by the steps that remain: 30 points in 15 steps give 2 each time.
    // The last step divides by 1 and so leaves nothing over. The count drops before add(), so that
    // changed() sees 0 on the last step and takes the edge away.
    battle.every(STEP_SECONDS, [this](double) {
        if (mSteps == 0) return;
        const double part = mPending / mSteps--;
        mPending -= part;
        add(part);
    });
    changed();
}

double Fever::points() const {
    // A burning charge still counts, less and less: with half of its time left it is worth half a
    // charge.
    return mPoints + charge() * double(mBurn) / double(toUnits(constants().FeverLastTime));
}

// --- Filling ---

void Fever::increase(double points) {
    if (mNumber < CHARGES && !isRunning() && !mBattle.isOver()) add(points);
}

void Fever::add(double points) {
    mPoints += points;
    int full = fullBars(mPoints);
    if (full > CHARGES) {
        full = CHARGES;
        mPoints = constants().FeverMaxNumber;
    }
    // Charges are only gained here, never lost. Going from 0.9 to 1.1 charges' worth of points
    // gives the first one, while exactly 1 does not yet.
    if (mNumber < full) playCharge("eff_ui_fever_Accumulation", mNumber = full);
    changed();
}

void Fever::increaseByValue(double points) {
    if (mNumber == CHARGES || mBattle.isOver()) return;
    engine().audio.playEffect("music/Zoppyincrease.mp3");
    mPending += points;
    // Points that arrive while others are still being added join them, and all that is pending is
    // spread over 15 new steps.
    mSteps = STEPS;
    if (!mEdge) mEdge = playLoop(main->FeverNode, "eff_ui_fever_Forward");
    changed();
}

void Fever::increaseByNextWave(double percent) {
    if (mNumber == CHARGES) return;
    const Node& button = mBattle.hud->display->NormalDisableNode;
    // A wave called with 50 percent of its time left brings half of FeverNextWave.
    const auto heat = [=, this] { increaseByValue(constants().FeverNextWave * percent / 100); };
    playOnce(*button.parent(), "eff_ui_fever_botton01", {*main, heat})->setPosition(button.position());
    playOnce(*main, "eff_ui_fever_botton02")->setPosition(main->FeverCircle.position());
}

// --- Burning ---

void Fever::clickFeverButton() {
    if (mNumber > 0) {
        // Comes before the count goes down, since heat() plays the effect for the charge that is
        // being used. The points then lose one charge while the burning time adds one in points(),
        // so the bar does not jump.
        heat(mBurn, constants().FeverLastTime);
        --mNumber;
        mPoints -= charge();
        ++account().game.fever_use;
        mBattle.mission->judgeUseComplete(MissionType::UseFever);
        changed();
    } else {
        playButtonSound();
        main->FeverCircle.run(sequence(scaleTo(0.06, 0.85f), easeBackOut(scaleTo(0.15, 1))));
    }
    // Sent for each click, whether or not there was a charge to burn.
    engine().events.send(MSG_FEVER);
}

void Fever::addFeverBonusTime(double seconds) {
    if (seconds <= 0 || mBattle.isOver()) return;
    // This time is not part of points(), so it leaves the bar as it is.
    heat(mBonusTime, seconds);
    changed();
}

void Fever::heat(Units& time, double seconds) {
    // Must be read before the time is raised, which itself makes the fever run.
    const bool begins = !isRunning();
    engine().audio.playEffect(begins ? "sound/sound_fever_down.mp3" : "music/Zoppybar_1.mp3");
    // Bonus time can come without any charge, and then plays the effect of the first.
    playCharge("eff_ui_fever_BeanFire", std::max(mNumber, 1));
    time += toUnits(seconds);
    // Towers are touched only when a fever begins, and after the time was added, because show()
    // asks whether it runs.
    if (begins) showTowers();
}

void Fever::burn(double seconds) {
    if (!isRunning() || !mBattle.isPlaying()) return;
    // Bonus time goes first and the charge waits meanwhile. One tick lowers only one of them; what
    // it exceeds the bonus time by is not taken from the charge.
    Units& left = mBonusTime > 0 ? mBonusTime : mBurn;
    left = std::max<Units>(0, left - toUnits(seconds));
    // True only on the tick that uses up the last time, so the end is told once for each fever
    // that runs out.
    if (!isRunning()) {
        showTowers();
        mBattle.awards->feverTimeEnd();
    }
    changed();
}

void Fever::end() {
    // All is cleared before the towers and the meter are shown, so that both find no fever and no
    // points on their way.
    mPoints = mPending = 0;
    mNumber = mSteps = 0;
    mBurn = mBonusTime = 0;
    showTowers();
    changed();
}

// --- Look ---

void Fever::show(Tower& tower) const {
    tower.refreshStats();
    tower.feverPlayScale();
    // Takes the old effect away first, so that showing a tower twice does not give it two.
    tower.display.back->removeChild(FEVER_EFFECT);
    if (isRunning()) tower.display.back->add(createCCSEffect(constants().TowerEffect), 0, FEVER_EFFECT);
}

void Fever::showTowers() const {
    for (const Ref<Tower>& tower : mBattle.towers->towers) show(*tower);
}

void Fever::changed() {
    for (int i = 1; i <= CHARGES; ++i) {
        main->get<Node>(text("FeverPoint", i)).setVisible(i <= mNumber);
        // Each bar gets its share of the points, not cut to its range: at 1.5 charges they are set
        // to 150, 50 and -50 percent.
        const double fill = points() / charge() - (i - 1);
        mBars->get<ProgressTimer>(i).setPercentage(float(100 * fill));
    }
    if (mSteps > 0) {
        const double fill = points() / charge() - fullBars(points());
        // Places the edge at the end of the unfinished bar, measured from the middle: at 1.5
        // charges the rest is 0.5, which is the centre.
        mEdge->setPosition(mBars->size().width * (std::min(float(fill), 1.f) - 0.5f), 0);
    } else if (const auto edge = std::exchange(mEdge, nullptr)) {
        edge->remove();
    }

    const std::string state = isRunning() ? RUNNING : mNumber > 0 ? READY : "";
    mGlow->setVisible(isRunning());
    // Everything below restarts effects and may send a message, so it runs only when the state
    // changes and not with each point.
    if (std::exchange(mState, state) == state) return;
    main->FeverEffect1.removeChild(STATE);
    main->FeverCircle.stopActions();
    // The pulse may have been stopped halfway, with the circle still enlarged.
    main->FeverCircle.setScale(1);
    if (state.empty()) return;
    playLoop(main->FeverEffect1, state)->setTag(STATE);
    if (state != READY) return;
    main->FeverCircle.run(repeatForever(sequence(scaleTo(0.2, 1.1f), scaleTo(0.2, 1))));
    engine().events.send(MSG_FEVER_READY);
}

void Fever::playCharge(const char* effect, int number) const {
    playOnce(main->FeverEffect1, effect)->play(text(number));
}

// --- Lightning ---

void Fever::thunderAttack(Target& struck, Attacker& attacker, double damage) {
    if (!isRunning() || mBattle.random.real() > constants().ShinyPercent) return;
    const Point from = struck.getArmaturePosition();
    // The first one struck is part of the chain, so he counts towards ShinyNumbers and is not
    // struck again. With 3, the lightning makes at most two jumps. Whether he is an obstacle
    // decides what it looks for from then on.
    const Chain chain{&attacker, damage * constants().ShinyDamge, struck.isBlock(), {&struck}};
    // Obstacles always take this share on top of a basic attack; who falls by the blow itself needs no more.
    if (const auto* const monster = dynamic_cast<Monster*>(&struck); monster && monster->getHp() > 0)
        struck.beAttackByHurt(&attacker, AttackKind::Basic, chain.damage, constants().HitEffect);
    jump(chain, from);
}

void Fever::jump(Chain chain, Point from) {
    Target* const found = int(chain.struck.size()) < constants().ShinyNumbers ? next(chain, from) : nullptr;
    if (!found) return;
    chain.struck.push_back(found);
    const Point to = found->getArmaturePosition();
    // Each jump waits for its beam, which lasts as long as its animation. Target and attacker are
    // held weakly, as they may be gone by then.
    mBattle.bullets->drawLine(constants().ShinyEffect, from, to, {}, [=, this] {
        Target* const target = chain.struck.back().get();
        // Among monsters, the chain ends if the target has died or vanished before the beam is
        // done. Among obstacles it goes on from the same place.
        if (!chain.amongBlocks && !(target && target->alive())) return;
        // The next target is sought before this blow lands, so a blow that kills does not break
        // the chain.
        jump(chain, to);
        if (target)
            target->beAttackByHurt(chain.attacker.get(),
                                   chain.amongBlocks ? AttackKind::Trigger : AttackKind::Basic, chain.damage,
                                   constants().HitEffect);
    });
}

// Takes the first in the order of the list that is alive, not yet struck and near enough, which
// need not be the nearest.
Target* Fever::next(const Chain& chain, Point from) const {
    const auto isNext = [&](const Target& target) {
        return target.alive()
               && std::ranges::find(chain.struck, &target, &Weak<Target>::get) == chain.struck.end();
    };
    const MapPoint place = MapPoint::fromWindow(from);
    if (chain.amongBlocks) {
        for (const Ref<Block>& block : mBattle.blocks->blockList)
            if (isNext(*block) && block->isWithin(At::Body, place, JUMP)) return block.get();
    } else {
        for (Monster& monster : *mBattle.monsters)
            if (isNext(monster) && TowerMng::judgeMonsterCanAttack(monster, true)
                && monster.isWithin(At::Body, place, JUMP))
                return &monster;
    }
    return nullptr;
}
