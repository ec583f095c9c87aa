#include "src/screens/AllScreens.h"

#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/screens/LegionCards.h"
#include "src/screens/MainUI.h"

namespace {
/// Sends the team if it is another one.
void save(const TeamEditor::Ids& chosen, const TeamEditor::Ids& before) {
    const auto leave = [] { MainUI::showUI("PvpLegionManagerUI"); };
    chosen == before ? leave() : server().changeCorps(chosen, accepted(leave));
}
}

Screen makePvpLegionUI() {
    return {.show = [](const Json&) -> Ref<Node> {
        PlayerData& player = account().player;
        std::vector<Candidate> lords;
        for (const auto& [id, lord] : player.lords) lords.push_back(candidateOf(lord));
        std::ranges::stable_sort(lords, {},
                                 [&](const Candidate& one) { return player.lords.at(one.id).tower().Type; });
        TeamEditor::Ids team;
        for (const LordRecord* lord : player.getMainLordTeam()) team.push_back(lord->lord_id);
        player.hasNewTower = false;
        return TeamEditor::create(CCBResource::UI::PVPLEGION, std::move(lords), team,
                                  [team](const auto& chosen, const auto&) { save(chosen, team); });
    }};
}
