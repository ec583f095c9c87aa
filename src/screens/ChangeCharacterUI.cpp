#include "src/screens/AllScreens.h"

#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/screens/TeamEditor.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"

namespace {
Ref<Node> makeEditor() {
    PlayerData& player = account().player;
    std::vector<Candidate> heroes;
    for (const auto& [id, hero] : player.towers)
        heroes.push_back({.id = id,
                          .might = int(hero.battlePower()),
                          .attack = hero.csv->AtkType,
                          .portrait = [&hero] { return showPortrait(hero); },
                          .explain = [&hero] { openScreen("ItemView", hero.csv->ID); },
                          .stars = hero.csv->Level});
    std::ranges::stable_sort(heroes, {},
                             [&](const Candidate& one) { return player.towers.at(one.id).csv->Type; });
    TeamEditor::Ids team;
    for (const TowerRecord* hero : player.getMainTowerTeam()) team.push_back(hero->ID);
    player.hasNewTower = false;
    const auto editor =
        TeamEditor::create(CCBResource::UI::CHANGETOWER, std::move(heroes), team,
                           [](const TeamEditor::Ids& chosen, Late<> leave) {
                               const auto learn = [] {
                                   if (GuildHelper::needGuildChangeCharacter())
                                       GuildHelper::setTollgateId(Lessons::ChangeCharacter);
                               };
                               server().changeTower(chosen, accepted(learn, std::move(leave)));
                           });
    editor->get<Label>("TTFMyTeam").setText(getMessage("HintUiChangeTower_1"));
    return editor;
}

void teach(Node& editor) {
    if (GuildHelper::needGuildChangeCharacter())
        dynamic_cast<TeamEditor&>(editor).teach(GuildHelper::needGuildChangeCharacter);
}
}

Screen makeChangeCharacterUI() {
    return {.show = [](const Json&) { return makeEditor(); }, .afterShowUI = teach};
}
