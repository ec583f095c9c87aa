/*
 * Sets up the armies of one side, keeps their summed life and tells the battle when the last unit
 * is gone. Units move from mArmies to mFallen in remove, and leave mFallen through forget.
 */
#include "src/battle/pvp/PVPPlayerMng.h"

#include "src/battle/pvp/PVPControl.h"

PVPPlayerMng& PVPPlayerMng::foes() const { return side == PvpSide::Player ? battle.enemy : battle.player; }

void PVPPlayerMng::createPlayer(int army, MapPoint place) {
    add(army, 0, place);
    const int soldiers = legion.formation.at(size_t(army) - 1).corps_soldier_count_max;
    for (int i = 0; i < soldiers; ++i) { // five in a column
        // Soldier 0 stands 3/4 of a cell back and 2/3 up, soldier 4 as far down, and soldier 5
        // starts the next column at 1.5 cells.
        const float back = float(i / 5 + 1) * CELL * 3 / 4, up = float(2 - i % 5) * CELL / 3;
        add(army, i + 1, place + MapPoint{side == PvpSide::Player ? -back : back, up});
    }
}

void PVPPlayerMng::add(int army, int id, MapPoint place) {
    const auto unit = make<PVPPlayer>(*this, army, id, place);
    mArmies.at(size_t(army) - 1).push_back(unit);
    mMaxHp += unit->stats().hp;
    // Refills the total, so all armies must be up before the first blow.
    mHp = mMaxHp;
    battle.field->add(unit->node, unit->depth());
}

PVPPlayer* PVPPlayerMng::getBody(int army, int id) const {
    for (const Ref<PVPPlayer>& unit : getArmyData(army))
        if (unit->id == id) return unit.get();
    return nullptr;
}

void PVPPlayerMng::remove(PVPPlayer& unit) {
    const size_t army = size_t(unit.army) - 1;
    if (unit.isLord()) mLostLords[army] = true;
    // Held here before the erase, which could otherwise destroy the unit.
    mFallen.emplace_back(&unit);
    std::erase(mArmies[army], Ref(&unit));
    if (!std::ranges::all_of(mArmies, &Army::empty)) return;
    mHp = 0;
    battle.result(side == PvpSide::Enemy);
}
