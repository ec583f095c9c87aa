#include "src/battle/kinds/TowerKind.h"

#include "src/battle/kinds/Kinds.h"
#include "src/battle/kinds/Strikes.h"
#include "src/battle/towers/TowerHost.h"

namespace {
using Constructor = std::unique_ptr<TowerKind> (*)(TowerHost&);
const std::map<int, Constructor> KINDS = {
    {1, createOnionTower},   {2, createMushroomTower},  {3, createBroccoliTower},  {4, createPeanutTower},
    {5, createPumpkinTower}, {6, createPotatoTower},    {7, createBlueBerryTower}, {8, createTomatoTower},
    {9, createPearTower},    {10, createCherryTower},   {11, createAppleTower},    {12, createEggplantTower},
    {13, createGreenTower},  {14, createChestnutTower}, {15, createPeachTower},
};
}

std::unique_ptr<TowerKind> TowerKind::create(TowerHost& host) { return KINDS.at(host.csv().Type)(host); }

const TowerSkill& TowerKind::basic() const { return mHost.skill(AttackKind::Basic); }
const TowerSkill& TowerKind::trigger() const { return mHost.skill(AttackKind::Trigger); }
const TowerSkill& TowerKind::active() const { return mHost.skill(AttackKind::Active); }

std::vector<Target*> TowerKind::aimedAt(MapPoint place) const {
    const TowerSkillRow& row = active().csv;
    if (row.TargateRange != AimShape::Circle || !row.MonsterIsIn) return {};
    const auto within = row.ObjectIsIn ? targetsWithin : foesWithin;
    return within(mHost, place, active().getDamageRange(), strikesAt());
}

bool TowerKind::beginSkill() {
    mHost.skill(AttackKind::Active).skillAttack(mHost);
    return true;
}
