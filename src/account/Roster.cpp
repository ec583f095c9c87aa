#include "src/account/Roster.h"

#include "base/Json.h"
#include "base/Random.h"
#include "src/account/HeroRecord.h"
#include "src/common/Global.h"
#include "tables/Tables.h"

namespace {
struct TeamEntry {
    int pos = field("pos");
    std::string id = field("id");
};

struct TowerSection {
    Json hero = field("hero", Json()), select = field("select", Json());
};
}

const TowerRecord* Roster::getTowerDetail(std::string_view number) const {
    const auto found =
        std::ranges::find_if(towers, [&](const auto& tower) { return tower.second.csv->ID == number; });
    return found == towers.end() ? nullptr : &found->second;
}

bool Roster::hasCategoryOfTower(std::string_view prototype) const {
    return std::ranges::any_of(towers,
                               [&](const auto& tower) { return tower.second.csv->Prototype == prototype; });
}

std::vector<const TowerRecord*> Roster::getMainTowerTeam() const {
    std::vector<const TowerRecord*> team;
    for (const std::string& id : mTeamSlots) team.push_back(&towers.at(id));
    return team;
}

double Roster::battlePower() const {
    double might = 0;
    for (const TowerRecord* tower : getMainTowerTeam()) might += tower->battlePower();
    return might;
}

int Roster::getComTowerIndex() const {
    const auto team = getMainTowerTeam();
    for (size_t i = 0; i < team.size(); ++i)
        if (team[i]->mEquips[0].canCombine()) return int(i) + 1;
    return 0;
}

int Roster::getSealTowerLevel() const {
    int sum = 0;
    for (const TowerRecord* tower : getMainTowerTeam()) sum += tower->upgradeLevel;
    return sum / std::max(int(mTeamSlots.size()), 1) * 12 / 10 + 10;
}

int Roster::mean(const std::function<int(const TowerRecord&)>& value) const {
    int sum = 0;
    for (const TowerRecord* tower : getMainTowerTeam()) sum += value(*tower);
    return int(std::ceil(double(sum) / double(mTeamSlots.size())));
}

std::string Roster::getTowerIDToItemBlock(Random& random, int avoidType) const {
    int type = int(random.range(1, heroTypes().back() - (avoidType ? 1 : 0)));
    if (avoidType && type >= avoidType) ++type;
    return towerID(type, mean([](const TowerRecord& tower) { return tower.csv->TypeLevel; }));
}

std::array<Equip, 3> Roster::getEquipsToItemBlock(Random& random, const std::string& number) const {
    const int type = tables().TowerCsv.at(number).Type, branch = int(random.range(1, 2));
    const auto piece = [&](size_t slot) {
        const int step = mean([&](const TowerRecord& tower) { return tower.mEquips[slot].csv->UserStar; });
        const int level = mean([&](const TowerRecord& tower) { return tower.mEquips[slot].level(); });
        return Equip(equipID(type, int(slot) + 1, step, branch), equipExperience(level));
    };
    return {piece(0), piece(1), piece(2)};
}

void Roster::initTower(const Json& section) {
    *this = {};
    const auto all = read<TowerSection>(section);
    updateTower(all.hero, all.select);
    hasNewTower = false;
    mLastUpdatedTowers.clear();
}

void Roster::updateTower(const Json& towerList, const Json& team) {
    mLastUpdatedTowers.clear();
    if (!towerList.is_null())
        for (const auto& entry : read<std::vector<HeroRecord>>(towerList)) {
            mLastUpdatedTowers.insert(entry.no);
            if (const auto known = towers.find(entry.id); known != towers.end())
                known->second.update(entry);
            else
                towers.emplace(entry.id, entry), hasNewTower = true;
        }
    if (team.is_null()) return;
    std::map<int, std::string> positions;
    for (const auto& entry : read<std::vector<TeamEntry>>(team))
        if (towers.contains(entry.id)) positions[entry.pos] = entry.id;
    if (positions.empty()) return; // better the old team than none
    mTeamSlots.clear();
    for (const auto& [position, id] : positions) mTeamSlots.push_back(id);
}

namespace {
/// Marks a bond on a tower if one of these columns of its row names it.
void markBond(TowerRecord& tower, const std::string& bond, size_t columns) {
    for (size_t i = 0; i < columns; ++i)
        if (tower.csv->Fate[i] == bond) {
            tower.fateData[i] = 1;
            return;
        }
}
}

void Roster::initFate(const Json& bonds) {
    FateData.clear();
    for (auto& [id, tower] : towers) tower.fateData = {};
    for (const auto& bond : read<std::vector<std::string>>(bonds)) {
        FateData.insert(bond);
        if (!tables().fateCsv.find(bond)) continue;
        for (auto& [id, tower] : towers) markBond(tower, bond, 3);
    }
}

void Roster::updateFate(const Json& bonds) {
    for (const auto& bond : read<std::vector<std::string>>(bonds)) {
        FateData.insert(bond);
        const FateRow* row = tables().fateCsv.find(bond);
        if (!row) continue;
        for (const std::string& prototype : row->Tower)
            for (auto& [id, tower] : towers)
                if (tower.csv->Prototype == prototype) markBond(tower, bond, 5);
    }
}
