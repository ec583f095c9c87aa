/*
 * Turns the server's reply and the battle's data into a panel for victory or defeat and lays it
 * over the scene. showPVPResult reads the reply, lets winPanel or losePanel load the layout with
 * its own music and effects, then fills in what both share: money, icons, names and might. The
 * panel's cancel button plays its sound and calls the given way out.
 */
#include "src/battle/pvp/PVPResult.h"

#include "engine/Layout.h"
#include "src/account/GuildHelper.h"
#include "src/account/HeadData.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/MaskLayer.h"
#include "src/common/Sounds.h"

namespace {
struct ResultReply {
    // All four are read after a defeat too, though only the money is shown then.
    int gain_score = field("gain_score"), gain_money = field("gain_money");
    int self_rank = field("self_rank"), enemy_rank = field("enemy_rank");
};

// Members are looked up by name, so each layout must hold nodes with these names. Both panels
// share these, and the victory layout adds those of WinPanel.
struct ResultPanel : Layout {
    Node &BoxNode1 = member("BoxNode1"), &BoxNode2 = member("BoxNode2"), &guang = member("guang");
    Label &TitName = member("TitName"), &TitName1 = member("TitName1");
    Label &UpNumber2 = member("UpNumber2"), &DownNumber2 = member("DownNumber2"); ///< might
    Label& goldnumber = member("goldnumber");
};

struct WinPanel : ResultPanel {
    Node& beiguang = member("beiguang");
    Node &ArrowYellow = member("ArrowYellow"), &ArrowBlue = member("ArrowBlue");
    Label &UpNumber1 = member("UpNumber1"), &DownNumber1 = member("DownNumber1"); ///< ranks
    Label& Medalnumber = member("Medalnumber");
};

Ref<ResultPanel> winPanel(const ResultReply& brought, int rankBefore, const Callback& leave) {
    playMusic("music/sound_pvp_victory.mp3", false);
    const auto panel = load<WinPanel>(CCBResource::UI::PVPRESULT1,
                                      {{"ClickCancel", leave}, {"onComplete", [](Layout& shown) {
                                                                    shown.get<Node>("SLguang").add(
                                                                        createCCSEffect("eff_pvp_Victory"));
                                                                }}});
    panel->Medalnumber.setText(text(brought.gain_score));
    panel->UpNumber1.setText(text(brought.self_rank));
    panel->DownNumber1.setText(text(brought.enemy_rank));
    // A smaller number is a better rank: from 12 to 9 is a rise, while an unchanged rank is not.
    // Without a rise the ranks and arrows are hidden and the other animation plays.
    const bool risen = brought.self_rank < rankBefore;
    for (Node* node : std::initializer_list<Node*>{&panel->UpNumber1, &panel->DownNumber1,
                                                   &panel->ArrowYellow, &panel->ArrowBlue})
        node->setVisible(risen);
    panel->playAnimation(risen ? "play" : "stop");
    const auto twinkle = createCCSEffect("eff_ui_victory_Twinkle");
    twinkle->setScale(1.2f);
    panel->guang.add(twinkle);
    panel->beiguang.add(createCCSEffect("eff_ui_NewRole_Light"));
    return panel;
}

Ref<ResultPanel> losePanel(const Callback& leave) {
    playMusic("music/sound_pvp_fail.mp3", false);
    const auto panel = load<ResultPanel>(CCBResource::UI::PVPRESULT2, {{"ClickCancel", leave}});
    panel->guang.add(createCCSEffect("eff_ui_Failure_Lightning"));
    return panel;
}
}

void showPVPResult(Node& scene, const PVPData& data, bool win, const Json& reply,
                   std::function<void()> leave) {
    const auto brought = read<ResultReply>(reply);
    // Owns the way out, since the button is pressed long after this function has returned.
    const Callback onCancel = [leave = std::move(leave)] {
        playButtonSound();
        leave();
    };
    const auto panel = win ? winPanel(brought, data.self.rank, onCancel) : losePanel(onCancel);
    // Filled through the common base, so these labels must exist in both layouts.
    panel->goldnumber.setText(text(brought.gain_money));
    panel->BoxNode1.add(HeadData::showIcon("", data.self.icon));
    panel->BoxNode2.add(HeadData::showIcon("", data.enemy.icon));
    panel->TitName.setText(data.self.dis_name);
    panel->TitName1.setText(data.enemy.dis_name);
    panel->UpNumber2.setText(text(data.self.pvp_atk));
    panel->DownNumber2.setText(text(data.enemy.pvp_atk));
    showOnMask(panel, &scene, 100);
    // In the guided battle the lesson is set whether it was won or lost.
    if (GuildHelper::needGuildPvpBattle()) GuildHelper::setTollgateId(Lessons::PvpBattle);
}
