/*
 * Builds one fighter from its table row, level and equipment, picks whom it may strike, takes its
 * blows and sees it out of the battle. beAttacked works out a blow while beAttackByHurt takes a
 * ready amount; both end in lose, which lowers the fighter's life and its side's total and, at
 * zero, sets off what the fallen leaves behind, then goToDie and the side's remove. The figure
 * stays on the field until leave. Work given to inTurn waits in mActs until takeTurn, and power
 * earned by soldiers goes to their lord.
 */
#include "src/battle/pvp/PVPPlayer.h"

#include "engine/Sprite.h"
#include "src/battle/Control.h"
#include "src/battle/Fate.h"
#include "src/battle/Formula.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/pvp/PVPControl.h"
#include "src/common/CCBResource.h"
#include "tables/Tables.h"

namespace {
/// Of a lord by his own row, of a soldier by that of his corps; with what they wear.
template <class Row> TowerStats statsOf(const Row& row, const TowerRecord& who) {
    const int level = who.upgradeLevel;
    // Growth of the row is rounded down; what the equipment adds below is not.
    const auto at = [=](const Growth& growth) { return std::floor(growth.at(level)); };
    TowerStats stats{.pAtt = at(row.PAttack),
                     .mAtt = at(row.MAttack),
                     .hp = at(row.Hp),
                     .pDef = at(row.PDefence),
                     .mDef = at(row.MDefence)};
    for (const Equip& piece : who.mEquips) {
        stats.pAtt += piece.csv->PAttack.at(piece.level());
        stats.mAtt += piece.csv->MAttack.at(piece.level());
    }
    // Slots 1 and 2 must exist and have a row, for they alone add life, defences and crit. Crit
    // points are summed first and only then turned into a rate for this level.
    const Equip &offHand = who.mEquips[1], &hat = who.mEquips[2];
    stats.hp += hat.csv->Hp.at(hat.level());
    stats.mDef += hat.csv->MDefence.at(hat.level());
    stats.pDef += offHand.csv->PDefence.at(offHand.level());
    stats.crit = Formula::countCritPer(at(row.Crit) + offHand.csv->Crit.at(offHand.level()), level);
    return stats;
}

TowerStats startStats(const PVPPlayerMng& own, const TowerRecord& who, bool isLord) {
    TowerStats stats = isLord ? statsOf(*who.csv, who) : statsOf(tables().Corps.at(who.csv->ID), who);
    // In a first battle 1000 life becomes 2000 on the player's side and 500 on the enemy's. Crit
    // is scaled after its conversion, so the rate itself doubles or halves.
    if (own.battle.data.first)
        for (double* stat : {&stats.hp, &stats.pAtt, &stats.mAtt, &stats.pDef, &stats.mDef, &stats.crit})
            *stat *= own.side == PvpSide::Player ? 2 : 0.5;
    return stats;
}

const PvpFormationEntry& entryOf(const PVPPlayerMng& own, int army) {
    // Armies count from 1, the formation from 0; at() throws for an army that is not there.
    return own.legion.formation.at(size_t(army) - 1);
}

Arena arenaOf(PVPControl& battle) {
    return {battle.random, battle.bullets, *battle.ground, [&battle] { return battle.isStart(); }};
}
}

// --- Making ---

PVPPlayer::PVPPlayer(PVPPlayerMng& own, int itsArmy, int itsId, MapPoint at)
    : TowerHost(arenaOf(own.battle), itsId ? entryOf(own, itsArmy).soldier() : entryOf(own, itsArmy).lord(),
                3, itsId ? ARMYSCALE : PLAYERSCALE),
      army(itsArmy), id(itsId), mOwn(own), mBase(startStats(own, record, isLord())), mTargetArmy(army),
      mTargetPt(at), mHome(at) {
    setPosition(at);
    node->setScale(getScaleFactor());
    face(own.side == PvpSide::Enemy);

    // Those of one army stop at different distances.
    const auto offset = double(arena.random.range(0, int64_t(CELL))) - CELL / 2;
    // The offset lies within half a cell either way. It is drawn from the battle's shared random,
    // so the order in which units are made decides who gets which number.
    for (const AttackKind by : {AttackKind::Basic, AttackKind::Trigger, AttackKind::Active})
        skill(by).correctRange(offset, isLord() ? 1 : 0.625);

    engine().frames.load("newui/PvpMain.plist");
    const auto ring = make<Sprite>(own.side == PvpSide::Player ? "Pvplanquan.png" : "Pvphongquan.png");
    ring->setPosition(display.armature().bone("Feet").position());
    display.back->add(ring);
    // Soldiers keep a null bar, which showPower and goToDie test for.
    if (isLord()) {
        mPowerBar = load(CCBResource::UI::BAR_POWER);
        mPowerBar->setAnchor({0.5f, 0.5f});
        mPowerBar->setPosition(0, display.armature().bounds().top() + 8);
        mPowerBar->get<ProgressTimer>(1).setPercentage(0);
        node->add(mPowerBar, 2);
    }

    // Life is filled from the refreshed stats. mHp holds no value before this, so nothing earlier
    // here may ask alive().
    refreshStats();
    mHp = stats().hp;
    mCount = toUnits(getCD());
    kind->upgraded();
}

std::vector<StatChange> PVPPlayer::statChanges() const {
    std::vector<StatChange> changes;
    // The bonds belong to the army's entry, so lord and soldiers gain from them alike.
    for (const FateRow* bond : entryOf(mOwn, army).fate)
        std::ranges::copy(bondChanges(*bond), std::back_inserter(changes));
    std::ranges::copy(buff.changes(), std::back_inserter(changes));
    return changes;
}

// --- Targets ---

Target* PVPPlayer::getTarget() const {
    PVPPlayer* const target = mTarget.get();
    // A fallen foe is still held by its side while its figure plays its end, so a live pointer
    // alone does not mean a target.
    return target && target->alive() ? target : nullptr;
}

void PVPPlayer::setTarget(Target* target) {
    // Null leaves the old target in place.
    if (target) mTarget = dynamic_cast<PVPPlayer*>(target);
}

std::optional<AttackKind> PVPPlayer::findTargetForAttack() {
    return getTarget() ? std::optional(AttackKind::Basic) : std::nullopt;
}

bool PVPPlayer::judgeTargetExist(bool) {
    const Target* const target = getTarget();
    // Noted only while the target stands, so an active skill still has the last place to aim at
    // once he has fallen.
    if (target) mTargetPt = target->getPosition();
    return target;
}

std::optional<MapPoint> PVPPlayer::getTargetPt() const {
    if (skillFlag == SkillFlag::Active) return mTargetPt;
    const Target* const target = getTarget();
    return target ? std::optional(target->getPosition()) : std::nullopt;
}

std::optional<Point> PVPPlayer::getTargetWorldPosition() const {
    const std::optional<MapPoint> place = getTargetPt();
    return place ? std::optional(place->inWindow()) : std::nullopt;
}

std::vector<Target*> PVPPlayer::getOtherPlayerData() const {
    std::vector<Target*> foes;
    for (int foeArmy = 1; foeArmy <= 5; ++foeArmy)
        if (isLord() || foeArmy == mTargetArmy)
            for (const Ref<PVPPlayer>& foe : mOwn.foes().getArmyData(foeArmy)) foes.push_back(foe.get());
    return foes;
}

std::vector<TowerHost*> PVPPlayer::getMyPlayerData() const {
    std::vector<TowerHost*> friends;
    for (const Ref<PVPPlayer>& unit : mOwn.getArmyData(army)) friends.push_back(unit.get());
    return friends;
}

bool PVPPlayer::takesBuff(const TowerBuffRow& offered, AttackKind, const Attacker& giver) const {
    // True in two cases: it helps and comes from the same side, or it does not help and comes from
    // the other. A giver that is no PVPPlayer makes the cast throw.
    return offered.helps() == (&dynamic_cast<const PVPPlayer&>(giver).mOwn == &mOwn);
}

// --- Power ---

void PVPPlayer::increasePower(double points) {
    // A fallen lord is no longer in his army, so getBody gives null and the soldier keeps the
    // points himself.
    if (!isLord())
        if (PVPPlayer* const lord = mOwn.getBody(army, 0)) return lord->increasePower(points);
    if (mNowPower >= MAX_POWER || !alive()) return;
    // Capped at the maximum: 95 and a gain of 10 give exactly 100, which is why the comparison
    // below may use ==. Later gains stop at the check above, so the pattern is not shown again for
    // them.
    mNowPower = std::min(MAX_POWER, mNowPower + Formula::countPVPPower(points) * Control::pvpFac);
    if (mNowPower == MAX_POWER) showPattern(true);
    showPower();
}

void PVPPlayer::showPower() {
    if (mPowerBar) mPowerBar->get<ProgressTimer>(1).setPercentage(float(mNowPower));
}

// --- Life ---

Struck PVPPlayer::beAttacked(const Hit& hit) {
    // A further blow on the dead changes nothing, so lose cannot take the same unit off its side
    // twice.
    if (!alive()) return {Struck::Killed};
    auto& attacker = dynamic_cast<TowerHost&>(*hit.attacker);
    const TowerStats &foe = attacker.stats(), &own = stats();
    // The random roll comes last and is skipped when the blow is critical anyway. With 1000 life,
    // an OnWeak blow is surely critical at 200 or less.
    const bool critical = (hit.critMode == CritMode::OnWeak && mHp <= 0.2 * own.hp)
                          || buffExist(StatusKind::MorphCrit)
                          || Formula::judgePVPCrit(arena.random, foe.crit);
    const double damage =
        hit.factor * Formula::countPvpHurt({foe.pAtt, foe.mAtt}, own.pDef, own.mDef, critical);
    if (critical && isLord()) {
        const Ref<Layout> number = loadEffect(CCBResource::Effect::HIT_CRITICAL);
        number->get<Label>("CriticalTTF").setText(text(std::floor(damage)));
        number->setPosition(node->position());
        mOwn.battle.effects->add(number);
    }
    const bool killed = lose(damage, &attacker, hit.effect);
    // A kill by an active skill brings no power here.
    if (killed && hit.kind != AttackKind::Active) attacker.increasePower(tables().globalCsv.at(1).PowerKill);
    return {killed ? Struck::Killed : Struck::Alive, critical ? HitResult::Critical : HitResult::Hit, damage};
}

Struck PVPPlayer::beAttackByHurt(Attacker* attacker, AttackKind, double damage, const std::string& effect) {
    if (!alive()) return {Struck::Killed};
    // The amount is taken as it is, without defence, crit or power for a kill.
    return {lose(damage, attacker, effect) ? Struck::Killed : Struck::Alive, HitResult::Hit, damage};
}

bool PVPPlayer::lose(double damage, Attacker* attacker, const std::string& effect) {
    if (damage < 0) throw std::logic_error(text("hurt < 0, hurt:", damage));
    if (const HeldStatus* const gives = buff.find(StatusKind::HitAddPower); gives && attacker)
        attacker->increasePower(gives->status.value);
    // The side loses no more than the unit had left: 50 damage on 30 life takes 30 from the total.
    mOwn.beHurt(std::min(damage, mHp));
    mHp = std::max(0.0, mHp - damage);
    if (alive()) {
        showEffect(effect);
        return false;
    }
    // Life is already zero here. Should a foe killed by the blast blast back, this unit answers as
    // dead and the chain ends.
    if (const HeldStatus* const carried = buff.find(StatusKind::MorphBoom)) blast(carried->status);
    silenceFoes();
    goToDie(effect);
    // Comes last, because losing the last unit reports the result of the battle.
    mOwn.remove(*this);
    return true;
}

void PVPPlayer::blast(const Status& status) {
    createCCSEffectWithPoint(*arena.bullets.layer, getArmaturePosition(), status.intervalEffect, {},
                             removeAtEnd);
    // For this status the interval is the reach and the value is the damage.
    for (Target* foe : foesWithin(*this, getPosition(), status.interval))
        foe->beAttackByHurt(this, AttackKind::Active, status.value, "");
}

void PVPPlayer::silenceFoes() {
    const HeldStatus* const carried = buff.find(StatusKind::NoSkillInfect);
    if (!carried) return;
    // Foes are silenced for as long as the carried status still had to run: with 3 seconds left,
    // they get 3 seconds. Its value serves as the reach below.
    const Status silence{.kind = StatusKind::NoSkill,
                         .value = -1,
                         .duration = toSeconds(carried->left),
                         .tag = carried->status.tag + "NoSkill",
                         .effect = carried->status.effect};
    for (Target* foe : foesWithin(*this, getPosition(), carried->status.value))
        foe->propertyChange(silence, AttackKind::Active);
}

void PVPPlayer::goToDie(const std::string& effect) {
    stopActions();
    stopUpdate();
    kind->sold();
    mState = TowerState::Leaving;
    endMorph();
    if (mPowerBar) mPowerBar->remove();
    display.front->removeChildren();
    display.back->removeChildren();
    // Shown after both layers are cleared, or the last effect would be swept away with the rest.
    showEffect(effect);
    display.play("Sell");
}

void PVPPlayer::inTurn(std::function<void()> act) {
    // Only the first act asks for a turn; later ones join the same wait.
    if (mActs.empty()) mOwn.battle.wantsTurn(*this);
    mActs.push_back(std::move(act));
}

void PVPPlayer::takeTurn() {
    // The list is emptied before the acts run, so one that calls inTurn again starts a new list
    // and asks for a new turn instead of changing the one being walked.
    for (const auto& act : std::exchange(mActs, {})) act();
}

void PVPPlayer::leave() {
    mState = TowerState::Gone;
    mOwn.battle.effects->add(createDieEff(node->position(), getScaleFactor()));
    node->remove();
    // The side may hold the last reference, so nothing of this unit may be touched after this.
    mOwn.forget(*this);
}
