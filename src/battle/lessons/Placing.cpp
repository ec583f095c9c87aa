#include "src/battle/GameBattleMain.h"
#include "src/battle/GameMap.h"
#include "src/battle/Signals.h"
#include "src/battle/TouchLayer.h"
#include "src/battle/gifts/ItemBlock.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "src/battle/lessons/Lessons.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/obstacles/MoveBlock.h"
#include "src/battle/towers/Tower.h"
#include "src/battle/towers/TowerSell.h"
#include "src/common/Global.h"
#include "src/common/Toast.h"
#include "tables/Messages.h"

/// Lessons in which the player puts something in its place before the battle starts.

namespace {
constexpr size_t FOURTH = 3; ///< of the team

/// Some ground makes heroes stronger.
class Square : public Lesson {
public:
    explicit Square(Battle& itsBattle) : Lesson(itsBattle) {
        holdBack();
        callHero(cell(44), FOURTH);
        wait(1);
        read({"square1", {"HintGirdInfo01"}, "", true});
    }
};

/// A spring board is dragged onto the road.
class Trap : public Lesson {
public:
    explicit Trap(Battle& itsBattle) : Lesson(itsBattle) {
        holdBack();
        then([this] { drag(cell(74), cell(73)); });
        hear(MSG_TRAP);
        read({"spring", {"HintGuildObstacleDesc_1"}, "HintGuildObstacleTitle_1"});
    }
};

/// A hero goes by cart.
class Ride : public Lesson {
public:
    explicit Ride(Battle& itsBattle) : Lesson(itsBattle) {
        holdBack();
        guildTipsInfo(battle.hud->display->HintNode, getMessage("HintGuildInfo9"));
        read({"rails", {"HintGuildInfo29"}, "", true});
        read({"cart", {"HintGuildObstacleDesc_4"}, "HintGuildObstacleTitle_4"});

        Grid& cart = *battle.blocks->towerPosAll.front().girl;
        then([this, &cart] { say("HintGuildInfo11"); });
        callHero(cart, 0);
        then([this] { say("HintGuildInfo12"); });
        until([this] {
            point(lever().getRect());
            return lever().isMoving();
        });
        then([this] { say("HintGuildInfo13", Global::centerPoint() - Point{0, CELL}); });
        confirm("HintGuideButton01");
    }

private:
    MoveBlock& lever() const {
        for (const Ref<Block>& block : battle.blocks->blockList)
            if (auto* const found = dynamic_cast<MoveBlock*>(block.get())) return *found;
        throw std::logic_error("the level of the first ride has no lever");
    }
};

/// A chest that falls from the sky raises whom it is dragged to.
class Supply : public Lesson {
public:
    explicit Supply(Battle& itsBattle) : Lesson(itsBattle) {
        holdBack();
        read({"chest", {"HintGuildInfo23"}, "HintGuildInfo22", true});
        callHero(home, 0);
        then([this] {
            battle.touch->setSlideEnabled(false);
            mChest = battle.gifts->createItemBlockById("Supply002");
            mChest->carryTo(FLIGHT, sky.getPosition().inWindow());
        });
        wait(FLIGHT);
        then([this] {
            battle.gifts->setTouched(false);
            drag(sky, home);
            say("HintGuildInfo26");
        });
        until([this] {
            battle.towerSell->hideTowerSell(); // who raises him by himself leaves nothing to the chest
            return !mChest->parent();
        });
        then([this] {
            battle.gifts->setTouched(true);
            battle.touch->setSlideEnabled(true);
        });
    }

private:
    static constexpr double FLIGHT = 2.5;
    Grid &home = cell(56), &sky = cell(66);
    Ref<ItemBlock> mChest;
};
}

Ref<Lesson> teachSquare(Battle& battle) { return make<Square>(battle); }
Ref<Lesson> teachTrap(Battle& battle) { return make<Trap>(battle); }
Ref<Lesson> teachRide(Battle& battle) { return make<Ride>(battle); }
Ref<Lesson> teachSupply(Battle& battle) { return make<Supply>(battle); }
