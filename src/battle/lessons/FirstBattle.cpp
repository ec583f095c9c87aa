#include "src/account/TowerRecord.h"
#include "src/battle/Signals.h"
#include "src/battle/TouchLayer.h"
#include "src/battle/lessons/Lessons.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/battle/towers/TowerSell.h"
#include "tables/Tables.h"

namespace {
constexpr int ONION = 1;             ///< type of the hero whose skill it shows
constexpr int STRIKES = 1;           ///< tag of his attacks on the straggler,
constexpr double BETWEEN_HITS = 1.8; ///< seconds between them: any may miss
constexpr float DOTS = 20;           ///< points between those on the way of the drag

/// Before any monster comes: an onion is called beside the road and raised, and tries out on a straggler and
/// on a rock what he can do.
class FirstBattle : public Lesson {
public:
    explicit FirstBattle(Battle& itsBattle) : Lesson(itsBattle) {
        const auto& icons = battle.towerSelect->towerIcon;
        if (icons.empty() || icons[0]->tower->csv->Type != ONION) return;
        holdBack();
        countsDown = false;
        darkness = 0;
        light->visibleBg(false);
        raise();
        fight();
        cast();
    }

private:
    Grid &home = cell(74), &clearing = cell(75), &rock = cell(76);
    const Point here = home.getPosition().inWindow();
    Tower& hero() const { return *home.getTower(); }
    /// The only one on the field, while it is there.
    Monster* straggler() const {
        const auto first = battle.monsters->begin();
        return first == battle.monsters->end() || !(*first).alive() ? nullptr : &*first;
    }

    void raise() {
        callHero(home, 0);
        then([this] {
            hero().rotationFlag = 12; // to where the monster will be
            hero().correctArmature();
            battle.touch->setSlideEnabled(false);
        });
        until([this] {
            battle.towerSell->isOpened() ? point(*battle.towerSell->upBtn) : point(home);
            return hero().getLevel() == 2;
        });
        then([this] {
            battle.touch->setSlideEnabled(true);
            drag(home, cell(84));
            mark("guide_UpgradeArrow.png", here + Point{0, CELL});
            say("HintGuideSlide");
        });
        until([this] { return hero().getLevel() == 3; });
    }

    void fight() {
        then([this] {
            clearing.type = GridType::Road; // so that a tap there opens no menu
            const std::string id = "M00001";
            const double oneHit = 1. / tables().MonsterCsv.at(id).hp(1);
            battle.monsters->spawnMonsterWithPosition(id, Direction::Left, 1, 1, clearing.getPosition(),
                                                      {1, oneHit});
        });
        wait(0.5);
        until([this] {
            Monster* const monster = straggler();
            if (monster) point(monster->getRect());
            return !monster || battle.focus->target() == monster;
        });
        then([this] {
            const auto strike = call([this] { hero().attackMonster(); });
            run(repeatForever(sequence(strike, delay(BETWEEN_HITS))), STRIKES);
        });
        until([this] { return !straggler(); });
        then([this] { stopAction(STRIKES); });
    }

    void cast() {
        then([this] {
            hero().increasePower(Tower::MAX_POWER);
            mark("guild_tower_engry.png", here + Point{0, CELL});
        });
        wait(1.5);
        then([this] {
            const Point there = rock.getPosition().inWindow();
            for (float x = here.x + DOTS; x < there.x; x += DOTS) mark("skillLine_1.png", {x, here.y});
            mark("skillSputtering.png", there);
            drag(home, rock);
        });
        hear(MSG_SKILL);
        wait(2.5);
        then([this] { clearing.type = GridType::Build; });
        read({"skill", {"HintGuideSkill01", "HintGuideSkill02", "HintGuideSkill03"}, "", true});
    }
};
}

Ref<Lesson> teachFirstBattle(Battle& battle) { return make<FirstBattle>(battle); }
