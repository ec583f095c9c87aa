#include "src/screens/ChangeCharacterUI.h"

#include "src/account/Account.h"
#include "src/account/GuildHelper.h"
#include "src/screens/TeamEditor.h"
#include "src/screens/Widgets.h"

namespace {
Ref<Node> makeEditor() {
    PlayerData& player = account().player;
    std::vector<Candidate> heroes;
    for (const auto& [id, hero] : player.towers)
        heroes.push_back({.id = id,
                          .might = int(hero.battlePower()),
                          .attack = hero.csv->AtkType,
                          .stars = hero.csv->Level,
                          .portrait = [&hero] { return showPortrait(hero); },
                          .explain = [&hero] { openScreen("ItemView", hero.csv->ID); }});
    std::ranges::stable_sort(heroes, {},
                             [&](const Candidate& one) { return player.towers.at(one.id).csv->Type; });
    TeamEditor::Ids team;
    for (const TowerRecord* hero : player.getMainTowerTeam()) team.push_back(hero->ID);
    player.hasNewTower = false;
    return TeamEditor::create(std::move(heroes), team, [](const auto& chosen, std::function<void()> leave) {
        server().changeTower(chosen, accepted([] {}, std::move(leave)));
    });
}

void teach(Node& editor) {
    if (GuildHelper::needGuildChangeCharacter())
        dynamic_cast<TeamEditor&>(editor).teach(
            [] { GuildHelper::setTollgateId(GuildHelper::ChangeCharacter); });
}
}

Screen makeTeamScreen() {
    return {.show = [](const Json&) { return makeEditor(); }, .afterShowUI = teach};
}
