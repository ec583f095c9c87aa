#include "src/screens/LegionCards.h"

#include "engine/Engine.h"
#include "src/account/HeadData.h"
#include "src/common/CCBResource.h"
#include "src/screens/Screens.h"
#include "src/screens/Widgets.h"

namespace {
/// The lord himself, dressed as he goes into battle.
Ref<Node> showLord(const LordRecord& lord) {
    return showPortrait({lord.lord_no, lord.lord_lvl, wornEquips(lord.tower(), lord.equipment)});
}
}

Ref<Node> showCorpsElementClippingIcon(const LordRecord& lord) {
    engine().frames.load("ui/towerCorps.plist");
    const auto emblem = make<Sprite>(lord.getCorpsIcon());
    emblem->setScale(1.2f);
    return emblem;
}

Candidate candidateOf(const LordRecord& lord) {
    return {.id = lord.lord_id,
            .might = int(lord.getBattlePower()),
            .attack = lord.tower().AtkType,
            .portrait = [lord] { return showCorpsElementClippingIcon(lord); },
            .explain = [number = lord.lord_no] { openScreen("ItemView", number); },
            .level = lord.corps_level};
}

void showPvpPlayerInfo(const PvpUserRecord& player, const Late<>& challenge) {
    const auto card = load(CCBResource::UI::PVP_INFO,
                           {{"onClickCancel", closing()}, {"infoButton", pressed([=](Layout& self) {
                                                               close(self);
                                                               challenge();
                                                           })}});
    card->get<Node>("infoButton").setVisible(bool(challenge));
    card->get<Node>("SpriteNode1").add(HeadData::showIcon(player.avtar, player.icon));
    card->get<Label>("name").setText(player.dis_name);
    card->get<Label>("zhandouli").setText(text(player.pvp_atk));
    card->get<Label>("Number1").setText(text(player.rank));
    for (size_t i = 0; i < std::min<size_t>(5, player.formation.size()); ++i) {
        const LordRecord& lord = player.formation[i];
        Candidate army = candidateOf(lord);
        army.portrait = [&lord] { return showLord(lord); };
        army.soldiers = text(lord.csv().BroNumber, '/', lord.csv().BroNumber);
        const auto place = load(CCBResource::UI::CHANGETOWER_TAB);
        fillTeamCard(*place, &army);
        card->get<Node>(text("CCNode", i + 1)).add(place);
    }
    showCard(card);
}

bool countDownToEvening(Label& label) {
    constexpr int DAY = 24 * 3600;
    const int left = secondsToEvening() % DAY;
    label.setText(clockText(left));
    return left == 0;
}
