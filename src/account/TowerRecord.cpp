#include "src/account/TowerRecord.h"

#include "engine/Engine.h"
#include "src/account/HeroRecord.h"
#include "src/account/PlayerAccount.h"
#include "tables/Tables.h"

std::array<Equip, 3> wornEquips(const TowerRow& row, const std::vector<Equip>& pieces) {
    const auto& [weapon, offHand, hat] = row.BaseEquip;
    std::array<Equip, 3> worn{Equip(weapon), Equip(offHand), Equip(hat)};
    for (const Equip& piece : pieces) worn.at(size_t(piece.csv->Slot) - 1) = piece;
    return worn;
}

TowerRecord::TowerRecord(const std::string& number)
    : TowerRecord(number, 1, wornEquips(tables().TowerCsv.at(number))) {}

TowerRecord::TowerRecord(const std::string& number, int level, const std::array<Equip, 3>& equips)
    : csv(&tables().TowerCsv.at(number)), upgradeLevel(level), mEquips(equips) {}

TowerRecord::TowerRecord(const HeroRecord& entry)
    : TowerRecord(entry.no, entry.lvl.value_or(1),
                  wornEquips(tables().TowerCsv.at(entry.no), readEquips(entry.equipment))) {
    ID = entry.id;
}

void TowerRecord::update(const HeroRecord& entry) {
    csv = &tables().TowerCsv.at(entry.no);
    upgradeLevel = entry.lvl.value_or(upgradeLevel);
    mEquips = wornEquips(*csv, readEquips(entry.equipment));
}

double TowerRecord::calcAttack() const {
    double attack = csv->attack().at(upgradeLevel);
    for (const Equip& piece : mEquips) attack += piece.csv->attack().at(piece.level());
    return attack;
}

double TowerRecord::calcHitLv(int slots) const {
    return csv->Hit.at(upgradeLevel) + (slots >= 1 ? mEquips[0].csv->Hit.at(mEquips[0].level()) : 0);
}

double TowerRecord::calcCriticalLv(int slots) const {
    return csv->Crit.at(upgradeLevel) + (slots >= 2 ? mEquips[1].csv->Crit.at(mEquips[1].level()) : 0);
}

double TowerRecord::calcHitPoint() const {
    return csv->Hp.at(upgradeLevel) + mEquips[2].csv->Hp.at(mEquips[2].level());
}

double TowerRecord::calcPDefence() const {
    return csv->PDefence.at(upgradeLevel) + mEquips[1].csv->PDefence.at(mEquips[1].level());
}

double TowerRecord::calcMDefence() const {
    return csv->MDefence.at(upgradeLevel) + mEquips[2].csv->MDefence.at(mEquips[2].level());
}

double TowerRecord::battlePower() const {
    double might = csv->CP.at(upgradeLevel);
    for (const Equip& piece : mEquips) might += piece.csv->CP.at(piece.level());
    return might;
}

UpgradeCheck TowerRecord::canUpgrade(int64_t gold) const {
    if (upgradeLevel >= highestLevel()) return UpgradeCheck::FullLevel;
    if (gold < getUpgradeCost(upgradeLevel)) return UpgradeCheck::TooLittleGold;
    if (upgradeLevel >= account().player.mLevel) return UpgradeCheck::PlayerLevel;
    return UpgradeCheck::Possible;
}

AdvanceCheck TowerRecord::canAdvance() const {
    if (csv->UpgradeTower.size() < 2) return AdvanceCheck::LastStep;
    const int pieces = account().player.getTowerPieceCount(csv->UpgradeMaterial);
    return pieces < csv->UpgradeMaterialNumbers ? AdvanceCheck::TooFewPieces : AdvanceCheck::Possible;
}

bool TowerRecord::canCompose() const { return std::ranges::any_of(mEquips, &Equip::canCombine); }

bool TowerRecord::canUpgradeORAdvanced(int64_t gold) const {
    return canCompose() || canUpgrade(gold) == UpgradeCheck::Possible
           || canAdvance() == AdvanceCheck::Possible;
}

const Equip* TowerRecord::getBestEquip(int slot) const {
    const Equip& worn = mEquips.at(size_t(slot) - 1);
    const Equip* best = account().equip.getBestEquip(csv->Type, slot);
    return best && best->csv->rank(best->level()) > worn.csv->rank(worn.level()) ? best : nullptr;
}

std::array<Equip, 3> TowerRecord::getSuperTowerEquips() const {
    auto equips = mEquips;
    for (Equip& piece : equips) piece = Equip(piece.csv->oneStarUp().ID, piece.exp);
    return equips;
}

std::string TowerRecord::randTowerSoliloquy() const {
    static constexpr std::array LINES{"_levelup_1.mp3", "_levelup_2.mp3", "_standby.mp3"};
    return text(csv->ModelID, LINES[size_t(engine().looks.range(0, 2))]);
}
