#include "tools/defender/Defender.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "tables/Tables.h"

namespace {
Gesture tap(Point place) { return {place, place}; }
Gesture tap(const Node& node) { return tap(node.toWindow({node.size().width / 2, node.size().height / 2})); }

int count(const Battle& battle, const std::function<bool(const Monster&)>& test) {
    int found = 0;
    for (const Monster& monster : *battle.monsters) found += monster.alive() && test(monster);
    return found;
}

Monster* findBoss(const Battle& battle) {
    for (Monster& monster : *battle.monsters)
        if (monster.isBoss() && monster.alive()) return &monster;
    return nullptr;
}

std::optional<Gesture> cast(const Battle& battle, const Monster* boss) {
    for (const Ref<Tower>& tower : battle.towers->towers) {
        if (tower->getLevel() < 3 || !tower->canUseSkill()) continue;
        for (const Monster& monster : *battle.monsters)
            if (monster.alive() && (!boss || boss == &monster)
                && distance(monster.getPosition(), tower->getPosition()) < 2 * CELL)
                return Gesture{tower->getPosition().inWindow(), monster.getPosition().inWindow()};
    }
    return {};
}

/// Of nearly all heroes.
bool reaches(MapPoint from, const Block& block) { return block.isWithin(At::Body, from, 1.5 * CELL); }

bool isWanted(const Block& block) {
    return block.isPlain() || (block.alive() && dynamic_cast<const Fortress*>(&block));
}

/// A fortress or a plain obstacle that a tower reaches.
std::optional<Gesture> aim(const Battle& battle) {
    for (const Ref<Block>& block : battle.blocks->blockList)
        for (const Ref<Tower>& tower : battle.towers->towers)
            if (isWanted(*block) && reaches(tower->getPosition(), *block))
                return tap(block->getPosition().inWindow());
    return {};
}

/// Whether the battle cannot be won as the towers stand: nobody reaches this fortress.
bool isSafe(const Battle& battle, const Fortress& fortress) {
    return fortress.alive() && std::ranges::none_of(battle.towers->towers, [&](const Ref<Tower>& tower) {
               return reaches(tower->getPosition(), fortress);
           });
}

std::optional<Gesture> raise(const Battle& battle) {
    for (const Ref<Tower>& tower : battle.towers->towers) {
        const Point place = tower->getPosition().inWindow();
        if (tower->getUpgradePrice() <= battle.gold) return Gesture{place, place + Point{0, 60}};
    }
    return {};
}

/// How much road somebody on this cell reaches. A goal that walks needs him around her, and a fortress that
/// can be struck counts as much as some road.
int worth(const Battle& battle, const Grid& cell, double reach) {
    GameMap& map = *battle.map;
    if (battle.isOnionGirl()) {
        const Point here = battle.terminal->goals()[0].figure->position();
        if (distance(cell.getPosition(), {here.x, here.y}) > 2 * CELL) return 0;
    }
    int road = 0;
    for (int path = 1; path <= map.getPathCount(); ++path)
        for (int id : map.path(path))
            road += distance(map.getGrid(id)->getPosition(), cell.getPosition()) < reach;
    for (const Ref<Fortress>& fortress : battle.waves->fortresses)
        if (fortress->alive() && reaches(cell.getPosition(), *fortress))
            road += isSafe(battle, *fortress) ? 100 : 3;
    return road;
}

/// Whoever is ready; against what flies, someone who reaches it.
std::optional<Gesture> build(const Battle& battle) {
    const bool flying =
        count(battle, [](const Monster& monster) { return monster.stats().mIsFlight == FlightType::Flying; });
    const auto& icons = battle.towerSelect->towerIcon;
    const auto ready = std::ranges::find_if(icons, [&](const Ref<TowerIcon>& icon) {
        const TowerRecord& tower = *icon->tower;
        return icon->coolDown <= 0 && tower.csv->NormalPrice <= battle.gold
               && (!flying || TowerSkill(tower.mEquips[0].csv->Skill).csv.IsSkyOrGround);
    });
    if (ready == icons.end()) return {};
    if (battle.towerSelect->isOpened()) return tap(**ready);
    const double reach = TowerSkill((*ready)->tower->mEquips[0].csv->Skill).getRange();
    const Grid* best = nullptr;
    int most = 0;
    for (const Grid& cell : battle.map->grids())
        if (const int road = cell.type == GridType::Build ? worth(battle, cell, reach) : 0; road > most) {
            best = &cell;
            most = road;
        }
    return best ? tap(best->getPosition().inWindow()) : std::optional<Gesture>();
}
}

std::optional<Gesture> nextGesture(const Battle& battle) {
    if (battle.towerSelect->isOpened())
        if (const auto gesture = build(battle)) return gesture;
    const Monster* boss = findBoss(battle);
    if (const auto gesture = cast(battle, boss)) return gesture;
    const bool calm = count(battle, [](const Monster&) { return true; }) < 4;
    if (calm && battle.waves->state().share > 0) return tap(battle.hud->display->NextWave.windowPosition());
    if (boss && battle.focus->target() != boss) return tap(boss->getPosition().inWindow());
    if (!battle.focus->target())
        if (const auto gesture = aim(battle)) return gesture;
    const bool hasSafe = std::ranges::any_of(
        battle.waves->fortresses, [&](const Ref<Fortress>& fortress) { return isSafe(battle, *fortress); });
    if (const auto gesture = hasSafe ? build(battle) : raise(battle)) return gesture;
    return build(battle);
}

void playOn(const Battle& battle, const std::function<void()>& step) {
    for (int i = 0; i < 30; ++i) step();
    const auto gesture = battle.isPlaying() ? nextGesture(battle) : std::nullopt;
    if (!gesture) return;
    engine().guard([&] { engine().touches.began(0, gesture->from); });
    step();
    engine().guard([&] { engine().touches.moved(0, gesture->to), engine().touches.ended(0, gesture->to); });
}
