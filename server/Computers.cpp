#include "server/Computers.h"

#include "base/Random.h"
#include "base/Text.h"

namespace {
/// 1 for the best, near 0 for the last; there are more weak players than strong ones.
double skillOf(int number, int count) {
    const double place = 1 - double(number - 1) / count;
    return place * place;
}

/// Every pair of a first and a last name has a number. Neighbours have nothing in common.
std::string nameNumber(int64_t number, std::string_view language) {
    const auto& names = tables().NameCsv;
    const auto count = int64_t(names.size());
    const int64_t pair = number * 7919 % (count * count);
    const auto first = size_t(pair / count), last = size_t(pair % count);
    if (language == "CN") return names[first].FirstName + names[first].MidName + names[last].LastName;
    return names[first].EnglishFirst + names[last].EnglishLast;
}
}

Account computerPlayer(int number, int count, std::string_view language) {
    const double skill = skillOf(number, count);
    const int level = 8 + int(52 * skill), step = 1 + int(9 * skill);

    Account player;
    player.uin = number;
    player.name = nameNumber(number, language);
    player.icon = number % PORTRAITS + 1;
    player.levels[1 + int((lastNormalLevel() - 1) * skill)].stars = 0b111;
    player.endlessScore = computerScore(number, count);
    for (int i = 0; i < 5; ++i) {
        const int type = (number + 3 * i) % heroTypes().back() + 1;
        OwnedTower& tower =
            player.towers.emplace_back(OwnedTower{player.newID(), towerID(type, step), level, {}});
        for (int slot = 1; slot <= 3; ++slot)
            tower.equipment[size_t(slot) - 1] = {player.newID(), equipID(type, slot, step, 1 + number % 2),
                                                 equipExperience(level)};
        player.corps[tower.id] = 1 + int(52 * skill); // below the tower's level
        player.team.push_back(tower.id);
    }
    return player;
}

int64_t computerScore(int number, int count) { return 500 + int64_t(60000 * skillOf(number, count)); }

std::string randomName(Random& random, int computers, std::string_view language) {
    const auto names = int64_t(tables().NameCsv.size());
    return nameNumber(random.range(computers + 1, names * names), language);
}

bool isComputerName(std::string_view name, int computers, std::string_view language) {
    for (int number = 1; number <= computers; ++number)
        if (nameNumber(number, language) == name) return true;
    return false;
}
