#include "src/account/GuildHelper.h"

#include "src/account/PlayerAccount.h"
#include "src/net/Endpoints.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"

namespace {
using Lessons::keyOf;
using enum Lessons::Step;

void finish(const std::string& key) {
    account().guideSteps[key] = 1;
    server().syncGuildStep(key, 1);
}

int lastLevel() { return account().tollgate.getLastUnlock(); }
/// Without it nobody could follow the lesson.
bool hasOil() {
    return std::ranges::any_of(tables().ToolCsv, [](const ToolRow& tool) {
        return tool.isOil() && account().player.getToolNumber(tool.toolID) > 0;
    });
}
bool isTeamFull() { return account().player.getUnlockedSlots() == 5; }
bool hasLegion() { return isTeamFull() && lastLevel() >= OPENS_LEGION; }
}

void GuildHelper::setTollgateId(int id) { finish(keyOf(id)); }
void GuildHelper::setGuildEndless() { finish(Lessons::FIRST_ENDLESS_RUN); }

bool GuildHelper::isDone(int id) { return account().guideSteps.contains(keyOf(id)); }

bool GuildHelper::getIsGuildById(int id) {
    const auto step = account().guideSteps.find(keyOf(id));
    return step != account().guideSteps.end() && step->second == 1;
}

bool GuildHelper::needLevelUp() {
    PlayerData& player = account().player;
    const auto team = player.getMainTowerTeam();
    return !isDone(Lessons::LevelUp) && !team.empty()
           && team[0]->canUpgrade(player.mGold) == UpgradeCheck::Possible;
}

bool GuildHelper::needGuildTreasure() { return !isDone(Treasure) && lastLevel() == OPENS_TREASURE; }

bool GuildHelper::needGuildChangeCharacter() {
    return isDone(Treasure) && !isDone(ChangeCharacter) && lastLevel() == OPENS_TREASURE && isTeamFull()
           && account().player.towers.size() < 6;
}

bool GuildHelper::needGuildEquipCompose() {
    return !isDone(EquipCompose) && lastLevel() >= OPENS_FORGE && account().player.getComTowerIndex() > 0;
}

bool GuildHelper::needGuildEquipAddExp() {
    const auto team = account().player.getMainTowerTeam();
    return isDone(Lessons::LevelUp) && !isDone(EquipAddExp) && lastLevel() >= OPENS_OIL && hasOil()
           && !team.empty() && team[0]->mEquips[0].level() < team[0]->upgradeLevel;
}

bool GuildHelper::needGuildInfinity() { return !isDone(Endless) && lastLevel() == OPENS_ENDLESS; }
bool GuildHelper::needGuildActivity() { return !isDone(Activity) && lastLevel() == OPENS_EVENTS; }

bool GuildHelper::needGuildPvpCorps() {
    return !isDone(PvpCorps) && hasLegion() && !account().player.getPvpLvlIndex().empty();
}

bool GuildHelper::needGuildPvpBattle() { return !isDone(PvpBattle) && hasLegion(); }

bool GuildHelper::needGuildEndless() {
    const auto& steps = account().guideSteps;
    return steps.contains(Lessons::READY_FOR_ENDLESS)
           && account().tollgate.getStar(Lessons::READIES_FOR_ENDLESS) > 0
           && !steps.contains(Lessons::FIRST_ENDLESS_RUN);
}
