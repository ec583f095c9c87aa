#include "src/battle/Aim.h"
#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/BossBehaviour.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/InteractionBlock.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/Effects.h"

namespace {
constexpr auto MUMMY = "M00220";
/// The cells that are near another, by the difference of their numbers.
constexpr int AROUND[] = {1, -1, 10, -10, 11, 9, -11, -9, 2, -2, 20, -20};

/// Drains a sphinx beside its road, and with its power raises a mummy where most towers stand.
class Pharaoh : public BossBehaviour {
public:
    using BossBehaviour::BossBehaviour;

    void scheduleUpdate(double seconds) override {
        if (mBoss.buffs.checkBreakInteraction()) return;
        switch (mState) {
        case State::Look:
            if ((mRest -= seconds) <= 0) look();
            break;
        case State::Wait:
            if (mBoss.canUseSkill() && !mBoss.mSkill) drain();
            break;
        case State::Drain:
            if ((mLeft -= seconds) <= 0) cast();
            break;
        case State::Cast:
            if (isDisturbed()) doBreak();
            break;
        case State::Launched: break;
        }
    }

    void doBreak() override {
        if (mState == State::Look || mState == State::Launched) return;
        mSphinx->claim();
        walkOn();
    }
    double move(double distance) override {
        doBreak(); // it drains nothing from afar
        return distance;
    }
    void clear() override { endBeam(); }
    /// The drain is a skill, too.
    bool canUseSkill(const std::string&) const override {
        return mState == State::Look || mState == State::Wait;
    }
    std::string dieAnimation() const override { return "Death"; }

private:
    enum class State { Look, Wait, Drain, Cast, Launched };

    void look() {
        GameMap& map = *mBoss.battle.map;
        const Grid* const cell = map.getGrid(mBoss.getPosition());
        if (!cell) return;
        const MapPoint ahead = step(mBoss.way.mMoveDirection),
                       past = mBoss.getPosition() - cell->getPosition();
        if (ahead.x * past.x + ahead.y * past.y < 0) return;
        for (const int side : {1, -1}) {
            const Grid* const beside = map.getGrid(cell->getID() + side);
            auto* const block = beside ? dynamic_cast<InteractionBlock*>(beside->getBlock()) : nullptr;
            if (!block || block->csv.ID != mBoss.species.obstacle || !block->alive()) continue;
            mSphinx = block;
            mState = State::Wait;
            return mBoss.stopMoving();
        }
    }

    void drain() {
        constexpr double SECONDS = 5;
        mState = State::Drain;
        mLeft = SECONDS;
        play("Cast_02", mBoss.way.mMoveDirection, {});

        Node& layer = *mBoss.battle.top;
        const Point from = layer.fromWindow(mBoss.mDisplay->getBonePosition("tx_001"));
        const Point to = layer.fromWindow(mSphinx->getAnimation().bone("baoshihongguang").windowPosition()),
                    way = to - from;
        mBeam = loadArmature("Eff/Monster/EnergyAbsorption_E_Cast/EnergyAbsorption_E_Cast.ExportJson");
        mBeam->play(0);
        mBeam->setPosition((from + to) * 0.5f);
        mBeam->setScale(std::hypot(way.x, way.y) / mBeam->size().width, 1);
        mBeam->setRotation(float(-std::atan2(way.y, way.x) * 180 / M_PI));
        layer.add(mBeam);
    }

    void cast() {
        mState = State::Cast;
        endBeam();
        mBoss.battle.towers->judgeWhetherSilent(mBoss);
        play("Cast_03", mBoss.way.mMoveDirection, {}, [this] { launch(); });
    }

    void launch() {
        mState = State::Launched; // nothing can stop it now, not even its death
        const auto [path, place] = target();
        MonsterManager& monsters = *mBoss.battle.monsters;
        Node& layer = *mBoss.battle.top;
        const auto shot =
            loadArmature("Eff/Monster/Silence_E_Projectile02/Silence_E_Projectile02.ExportJson");
        shot->play(0);
        shot->setPosition(layer.fromWindow(mBoss.mDisplay->getBonePosition("MainWeapon")));
        const Point to = mBoss.battle.map->getPathGrid(path, place)->getPosition().inWindow();
        ++monsters.mSpawnNumber;
        const auto land = [=, self = Ref(this), boss = Weak<Monster>(&mBoss), &battle = mBoss.battle,
                           &monsters, vigour = mBoss.vigour] {
            --monsters.mSpawnNumber;
            if (!battle.isOver()) monsters.spawnMonster(MUMMY, path, place, vigour, false);
            self->mSphinx->claim();
            if (boss && boss->alive()) self->walkOn();
        };
        shot->run(sequence(moveTo(0.5, layer.fromWindow(to)), call(land), removeNode()));
        layer.add(shot);
    }

    /// The place on a path with the most towers around it; any when there are none.
    std::pair<int, int> target() const {
        GameMap& map = *mBoss.battle.map;
        Random& random = mBoss.battle.random;
        const int path = int(random.range(1, map.getPathCount()));
        std::pair best{path, int(random.range(1, int64_t(map.path(path).size()) - 1))};
        std::ptrdiff_t most = 0;
        for (int number = 1; number <= map.getPathCount(); ++number)
            for (int place = 1; place < int(map.path(number).size()); ++place) {
                const int cell = map.getPathGrid(number, place)->getID();
                const auto towers = std::ranges::count_if(AROUND, [&](int away) {
                    const Grid* const grid = map.getGrid(cell + away);
                    return grid && grid->getTower();
                });
                if (towers > most) {
                    most = towers;
                    best = {number, place};
                }
            }
        return best;
    }

    /// The sphinx stays claimed: it is lost to the player and to other pharaohs.
    void walkOn() {
        constexpr double REST = 10;
        mState = State::Look;
        mRest = REST;
        endBeam();
        mSphinx = nullptr;
        mBoss.continueMoving(mBoss.mMoveAnim);
    }
    void endBeam() {
        if (const auto beam = std::exchange(mBeam, nullptr)) beam->remove();
    }

    State mState = State::Look;
    double mRest = 0, mLeft = 0;
    Ref<InteractionBlock> mSphinx;
    Ref<Armature> mBeam;
};
}

Ref<BossBehaviour> createPharaoh(Monster& boss) { return make<Pharaoh>(boss); }
