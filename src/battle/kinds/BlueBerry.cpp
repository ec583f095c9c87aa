#include "src/account/HeroFigure.h"
#include "src/battle/Aim.h"
#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"

namespace {
/// She holds a beam of light on her target, and on the next one when that has fallen. From the second build
/// level on she sees through the hidden around her, and weakens all who are there. Her active skill makes
/// towers stronger.
class BlueBerry : public TowerKind {
public:
    using TowerKind::TowerKind;

    // --- Beam: it begins when her staff is up ----------------------------------------------------------

    bool frameEvent(const std::string& event) override {
        if (event != basic().csv.FrameEvent1) return false;
        mHost.increasePower(1);
        mHost.skill(AttackKind::Trigger).mTriggerCount = 0; // it has no animation
        return true;
    }
    bool animationEnded(const std::string& animation) override {
        if (animation != basic().csv.AttackAnimation) return false;
        beginBeam();
        return true;
    }
    void normalSkillAttack(int) override {}

    bool isAttacking() const override { return bool(mBeam); }
    void stopNormalSkill() override {
        if (mBeam) mBeam->remove();
        mBeam = {};
        mHost.skillFlag = SkillFlag::Idle;
    }
    /// The beam turns her.
    bool turnsItself() const override { return true; }

    // --- Sight: it takes the place of a trigger skill, and stays where it began ------------------------

    bool countsAttacks() const override { return false; }
    void triggerSkillAttack() override {}

    void upgraded() override {
        if (mHost.getLevel() < 2 || mSight.active()) return;
        mHost.display.playBoneEffect("OffWeapon", trigger().csv.AttackEffect);
        mSight = mHost.node->every(0.1, [this, centre = mHost.getPosition()](double) {
            if (mHost.arena.isPlaying()) look(centre);
        });
    }
    void sold() override { mSight.cancel(); }

    // --- Active skill ----------------------------------------------------------------------------------

    std::vector<Target*> aimedAt(MapPoint place) const override {
        const std::vector<TowerHost*> friends = friendsWithin(mHost, place, active().getDamageRange());
        return {friends.begin(), friends.end()};
    }

    bool beginSkill() override {
        stopNormalSkill();
        return TowerKind::beginSkill();
    }

    void skillAttack(int) override {
        const TowerSkill& skill = active();
        const std::optional<MapPoint> aim = mHost.inLegion() ? std::nullopt : mHost.getTargetPt();
        const MapPoint centre = aim.value_or(mHost.getPosition());
        std::vector<TowerHost*> friends = friendsWithin(mHost, centre, skill.getDamageRange());
        if (friends.empty()) friends = {&mHost};
        for (TowerHost* one : friends) skill.buffSkill(mHost, *one);
    }

private:
    void beginBeam() {
        const Target* const target = mHost.getTarget();
        if (!target) return rest();
        const Ref<Armature> beam = createBulletEffect(mHost.record.mEquips[0]);
        beam->play(text("bullet_", mHost.getLevel()));
        beam->every(0.05, [this, sinceHit = Units(0)](double seconds) mutable {
            // Her beam has no end of its own: neither has who is stunned.
            if (mHost.buff.getIsStop() || !mHost.findTargetForAttack()) return rest();
            aim(*mHost.getTarget());
            sinceHit += toUnits(seconds);
            const Units pace = toUnits(basic().csv.CD); // nothing makes a beam quicker
            if (sinceHit < pace) return;
            sinceHit -= pace;
            hit(*mHost.getTarget());
        });
        mBeam = beam.get();
        mHost.arena.bullets.layer->add(beam);
        beam->onExit([sound = engine().audio.playEffect("music/laser_hit.mp3", true)] {
            engine().audio.stopEffect(sound);
        });
        aim(*target);
        mHost.display.play("sustain");
    }

    void rest() {
        mHost.setTarget(nullptr);
        stopNormalSkill();
        mHost.playHoldAnimation();
    }

    void aim(const Target& target) {
        const Point from = mHost.getWayOut(AttackKind::Basic), to = target.getArmaturePosition();
        mBeam->setPosition(from);
        mBeam->setRotation(countAngleForUp(from, to));
        mBeam->setScale(mHost.getScaleFactor(), distance(from, to) / CELL);
        mHost.rotationFlag = mHost.getArmaturePosition().x > to.x ? 6 : 12;
        mHost.correctArmature();
    }

    void hit(Target& target) {
        mHost.increasePower(1);
        if (!strike(mHost, target, hitOf(mHost, basic())).killed()) basic().buffSkill(mHost, target);
    }

    /// Buffs whoever comes near, the hidden at once and all others once a second: else marks and sounds would
    /// begin anew ten times a second.
    void look(MapPoint centre) {
        const TowerSkill& skill = trigger();
        const bool all = mLooks++ % 10 == 0;
        std::vector<Weak<Target>> seen;
        for (Target* foe : foesWithin(mHost, centre, skill.getRange())) {
            const bool isNew = std::ranges::find(mSeen, foe, &Weak<Target>::get) == mSeen.end();
            if (all || isNew || foe->buffExist(StatusKind::Hide)) skill.buffSkill(mHost, *foe);
            seen.emplace_back(foe);
        }
        mSeen = std::move(seen);
    }

    Weak<Armature> mBeam;
    Interval mSight;
    int mLooks = 0;
    std::vector<Weak<Target>> mSeen; ///< at the last look; some may see her, too
};
}

std::unique_ptr<TowerKind> createBlueBerryTower(TowerHost& host) { return std::make_unique<BlueBerry>(host); }
