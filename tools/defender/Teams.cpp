#include "tools/defender/Teams.h"

#include "base/Files.h"
#include "base/Json.h"
#include "base/ProgramFolder.h"
#include "base/Text.h"
#include "src/account/PlayerAccount.h"

#include <cmath>

namespace {
struct Team {
    int level = field("level");
    double power = field("power");
    Json tower = field("tower"), fate = field("fate");
};

/// Of each player, in the order of levels.
std::vector<std::vector<Team>> readTeams() {
    const auto root = programFolder().parent_path();
    std::vector<std::vector<Team>> players;
    for (const std::string& line : splitAll(readFile(root / "tools/defender/teams.txt").value(), '\n')) {
        if (line.empty()) continue;
        const auto team = read<Team>(*parseJson(line));
        if (team.level == 1) players.emplace_back();
        players.back().push_back(team);
    }
    return players;
}

/// Raises the team to this might, or as far as heroes go.
void raiseTeam(double might) {
    PlayerData& player = account().player;
    for (int level = 2; player.battlePower() < might && level <= highestLevel(); ++level)
        for (auto& [id, hero] : player.towers) {
            hero.upgradeLevel = std::max(hero.upgradeLevel, level);
            for (Equip& piece : hero.mEquips)
                if (piece.level() < level) piece = Equip(piece.csv->ID, equipExperience(level), piece.UUID);
        }
}
}

std::string writeTeam(int level) {
    Json heroes = Json::array(), places = Json::array();
    for (const TowerRecord* tower : std::as_const(account().player).getMainTowerTeam()) {
        Json pieces = Json::array();
        for (const Equip& piece : tower->mEquips)
            pieces.push_back({{piece.UUID, {piece.csv->ID, piece.exp}}});
        heroes.push_back(
            {{"id", tower->ID}, {"no", tower->csv->ID}, {"lvl", tower->upgradeLevel}, {"equipment", pieces}});
        places.push_back({{"id", tower->ID}, {"pos", places.size() + 1}});
    }
    return Json{{"level", level},
                {"power", std::round(account().player.battlePower())},
                {"tower", {{"hero", heroes}, {"select", places}}},
                {"fate", account().player.FateData}}
        .dump();
}

double chooseTeam(const TollgateRow& level, double share, int player) {
    static const std::vector<std::vector<Team>> players = readTeams();
    const std::vector<Team>& teams = players[size_t(player) % players.size()];
    double wanted = level.ExpectationsCombat; // of beginners, who are stronger than that, what they have
    if (isNormalLevel(level.ID))
        for (const Team& team : teams)
            if (team.level <= level.ID) wanted = std::max(wanted, team.power);
    if (share < 1) wanted = std::min<double>(wanted * share, level.ExpectationsCombat);
    const auto enough = std::ranges::find_if(teams, [&](const Team& team) { return team.power >= wanted; });
    const Team& team = enough == teams.end() ? teams.back() : *enough;
    newAccount();
    account().player.initTower(team.tower);
    account().player.initFate(team.fate);
    raiseTeam(wanted); // the last hard levels ask for more than these players had
    const double might = wanted / level.ExpectationsCombat;
    return std::clamp(might * might, 0.5, 1.) * wanted / account().player.battlePower();
}
