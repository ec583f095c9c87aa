#include "server/Armies.h"

#include "server/Sections.h"

namespace {
/// A legion this many times as strong as another can still lose to it.
constexpr int64_t MOST_TIMES_STRONGER = 4;

int64_t might(const Account& account, const OwnedTower& tower) {
    return int64_t(tables().Corps.at(tower.no).CP.at(corpsLevel(account, tower)));
}

/// The tier of the ladder: the best ones go by rank, the others by per cent.
int tierOf(int64_t rank, int64_t lastRank) {
    std::string tier;
    for (const PvPDanRow& row : tables().PvPDanCsv) {
        tier = row.Template;
        if (std::stoi(row.DanTag2) >= (row.DanTag2.ends_with('%') ? 100 * rank / lastRank : rank)) break;
    }
    return std::stoi(tier);
}
}

bool isTeamOfFive(const Account& account, std::vector<std::string> team) {
    std::ranges::sort(team);
    return team.size() == 5 && std::ranges::adjacent_find(team) == team.end()
           && std::ranges::all_of(team, [&](const std::string& id) { return account.tower(id); });
}

std::vector<const OwnedTower*> legionOf(const Account& account) {
    std::vector<const OwnedTower*> towers;
    for (const std::string& id : account.legion.empty() ? account.team : account.legion)
        towers.push_back(account.tower(id));
    return towers;
}

int corpsLevel(const Account& account, const OwnedTower& tower) {
    return std::max(1, account.corps.get(tower.id));
}

int64_t might(const Account& account) {
    int64_t sum = 0;
    for (const OwnedTower* tower : legionOf(account)) sum += might(account, *tower);
    return sum;
}

int64_t trueMight(const Account& account) {
    double sum = double(might(account));
    for (const OwnedTower* tower : legionOf(account)) sum += tower->might();
    return int64_t(sum);
}

bool canBeat(const Account& legion, const Account& other) {
    return MOST_TIMES_STRONGER * trueMight(legion) >= trueMight(other);
}

JsonText lordRecord(const Account& account, const OwnedTower& tower) {
    const int level = corpsLevel(account, tower);
    const CorpsEquipRow& equipment = corpsEquip(tower.row().Type, level);
    const std::vector<const OwnedTower*> legion = legionOf(account);
    const auto place = std::ranges::find(legion, &tower) - legion.begin();
    return object("lord_id", tower.id, "lord_no", tower.no, "lord_lvl", tower.lvl, "lord_equip",
                  tower.equipment, "corps_level", level, "corps_pvp_atk", might(account, tower),
                  "corps_soldier_count", tables().Corps.at(tower.no).BroNumber, "soldier_equip",
                  std::tuple(equipment.BaseWeapon, equipment.BaseOffWeapon, equipment.BaseHat), "pos",
                  place < int(legion.size()) ? place + 1 : 0);
}

std::vector<JsonText> formation(const Account& account) {
    std::vector<JsonText> lords;
    for (const OwnedTower* tower : legionOf(account)) lords.push_back(lordRecord(account, *tower));
    return lords;
}

JsonText battleSide(const Account& account, int64_t rank, int64_t lastRank) {
    std::vector<JsonText> armies;
    for (const OwnedTower* tower : legionOf(account)) {
        std::vector<JsonText> equipment;
        for (const OwnedPiece& piece : tower->equipment)
            equipment.push_back(object("no", piece.id, "exp", piece.exp));
        armies.push_back(object("lord_no", tower->no, "lord_lvl", tower->lvl, "lord_equip", equipment,
                                "corps_level", corpsLevel(account, *tower), "corps_soldier_count_max",
                                tables().Corps.at(tower->no).BroNumber));
    }
    return object("dis_name", account.name, "icon", account.icon, "dan", tierOf(rank, lastRank), "pvp_atk",
                  might(account), "rank", rank, "fate", completeBonds(account), "formation", armies);
}
