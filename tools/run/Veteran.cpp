#include "tools/run/Veteran.h"

#include "server/Realm.h"
#include "src/account/GuildHelper.h"
#include "tables/Prizes.h"

void makeVeteran(const std::filesystem::path& servers, int levels, int taste) {
    RealmFile file(servers);
    Accounts accounts(file, 0);
    const Account* const newest = accounts.find(accounts.newUin() - 1);
    if (!newest) return;
    Account player = *newest;
    player.gold = 200'000, player.gem = 5000, player.merit = 1000, player.exp = 100'000;
    player.items[REFRESH_CARD] = 3;
    player.towers.clear(), player.team.clear(), player.legion.clear();
    for (const int type : heroTypes()) {
        const int step = 1 + (type * 7 + taste) % 10, level = 10 + type * 2;
        OwnedTower tower{player.newID(), towerID(type, step), level, {}};
        for (int slot = 1; slot <= 3; ++slot)
            tower.equipment[size_t(slot) - 1] = {player.newID(), equipID(type, slot, step, 1 + taste % 2),
                                                 equipExperience(level)};
        player.corps[tower.id] = level / 2;
        if ((type + taste - 1) % int(heroTypes().size()) < 5) player.team.push_back(tower.id);
        player.towers.push_back(tower);
    }
    for (int level = 1; level <= levels; ++level) player.levels[level].stars = 0b111;
    for (int level = 1; level <= taste % levels; ++level) player.levels[2000 + level].stars = 0b111;
    for (int lesson = Lessons::LevelUp; lesson < Lessons::PvpCorps; ++lesson)
        player.steps[Lessons::keyOf(lesson)] = 1;
    player.steps[Lessons::FIRST_ENDLESS_RUN] = 1;
    accounts.save(player);
}
