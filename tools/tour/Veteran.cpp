#include "tools/tour/Veteran.h"

#include "base/Require.h"
#include "server/Realm.h"
#include "src/account/GuildHelper.h"

namespace {
constexpr int LEVELS = 20; ///< won with all stars
constexpr Point CLOSE{604, 832};

/// Fights against the weakest of three, until one side has fallen.
void fightWithLegion(Player& player) {
    player.tap("tiaozhan");
    player.see("legions", "BarCCNode1", 5);
    player.see("legions fight", "", 6);
    for (int seconds = 0; !player.sees("TitName1"); ++seconds) {
        require(seconds < 300, "the legions do not come to an end");
        player.pass(1);
    }
    player.see("legion's result", "goldnumber", 3);
}

/// Its lessons lead through it.
void visitLegion(Player& player) {
    player.see("the legion opens", "", 4);
    player.tap(Point{320, 230});
    player.see("legion", "guanlijuntuan");
    player.tap("guanlijuntuan");
    player.see("armies", "UpgradeButton");
    player.tap("UpgradeButton");
    player.see("a trained army", "", 0.4);
    player.tap("Cancel");
    player.see("opponents", "tiaozhan");
    fightWithLegion(player);
    player.tap(Point{320, 224});
    player.see("after the battle", "guanlijuntuan");
    player.tap("PlayerInformation");
    player.see("an opponent's armies", "infoButton");
    player.tap(Point{320, 20});
    player.tap("guanlijuntuan");
    player.tap("ChangeCharacter");
    player.see("lords", "Tip");
    player.tap(CLOSE);
    player.see("armies again", "UpgradeButton");
    player.tap(CLOSE);
    player.tap("chakanjiangli");
    player.see("prizes of the legion", "paihang1");
    player.tap(CLOSE);
    player.tap("gongxunshangdian");
    player.see("merit shop", "CardNumber");
    player.tap(CLOSE);
    player.see("the legion again", "tiaozhan");
    player.tap(CLOSE);
}
}

void makeVeteran(const std::filesystem::path& servers) {
    RealmFile file(servers);
    Accounts accounts(file, 0);
    Account player = *accounts.find(accounts.newUin() - 1);
    player.gold = 200'000, player.gem = 5000, player.merit = 1000, player.exp = 100'000;
    player.items["DJ011"] = 3;
    player.towers.clear(), player.team.clear(), player.legion.clear();
    for (int type = 1; type <= 15; ++type) {
        const int step = 1 + type * 7 % 10, level = 10 + type * 2;
        OwnedTower tower{player.newID(), towerID(type, step), level, {}};
        for (int slot = 1; slot <= 3; ++slot)
            tower.equipment[size_t(slot) - 1] = {player.newID(), equipID(type, slot, step, 1),
                                                 equipExperience(level)};
        player.corps[tower.id] = level / 2;
        if (type <= 5) player.team.push_back(tower.id);
        player.towers.push_back(tower);
    }
    for (int level = 1; level <= LEVELS; ++level) player.levels[level].stars = 0b111;
    for (int lesson = GuildHelper::LevelUp; lesson < GuildHelper::PvpCorps; ++lesson)
        player.steps[text("Tollgate", lesson)] = 1;
    player.steps["Endless"] = 1;
    accounts.save(player);
}

void visitAsVeteran(Player& player) { visitLegion(player); }
