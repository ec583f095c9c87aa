#include "src/screens/AllScreens.h"

#include "src/account/GuildHelper.h"
#include "src/account/HeadData.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/pvp/PVPScene.h"
#include "src/common/CCBResource.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/screens/Gains.h"
#include "src/screens/ItemView.h"
#include "src/screens/LegionCards.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"
#include "tables/Rules.h"

namespace {
constexpr size_t OPPONENTS = 3;

/// The ladder moves on without the player.
void askLadder(Late<> goOn) {
    if (!account().player.mUpdateFlag) return goOn();
    const auto hear = [goOn = std::move(goOn)](const Reply& reply) {
        if (reply) return goOn();
        MainUI::showUI("HomeUI");
        showMessageConfirm(reply.error);
    };
    server().getMainPvpInfo(GuildHelper::needGuildPvpBattle(), applied({nobody, hear}));
}

void challenge(int64_t uin, int rank) {
    account().player.mUpdateFlag = true; // a battle changes the ranks, and a refusal tells that they changed
    server().startBattle(GuildHelper::needGuildPvpBattle(), uin, rank, account().player.mPvpPlayerData.rank,
                         accepted([](const Json& reply) { PVPScene::start(reply); }));
}

/// Fetches the prize of the evening, which a card shows, and then closes that.
void collect(Layout& card, Button& yes, const Prizes& prizes, const Late<>& collected) {
    yes.setEnabled(false);
    const Late<> show{card, [=, &card] {
                          showGain(prizes, card.get<Node>("Drop3"));
                          card.run(sequence(delay(1), call([&card] { close(card); })));
                      }};
    const auto take = [=] {
        account().player.mPvpPlayerData.is_reward_ready = false;
        collected();
        show();
    };
    // A refused prize can be asked for again.
    const auto enable = [&yes] { yes.setEnabled(account().player.mPvpPlayerData.is_reward_ready); };
    server().getPvpReward(accepted({nobody, take}, {yes, enable}));
}

struct Hub : Layout {
    Hub();
    void refresh();
    void showChallenges();
    void teach();

private:
    Node &Size = member("Size"), &CCNode4 = member("CCNode4"), &CCNode5 = member("CCNode5");

    void showBest(int rank, const PvpUserRecord& player);
    void showOpponents();
    void changeOpponents();
    /// Shows the prize of the evening, and fetches it.
    void claim();

    Interval mCountdown;
};

Hub::Hub() {
    Callbacks callbacks{{"onClickCancel", showing("HomeUI")},
                        {"guanlijuntuan", showing("PvpLegionManagerUI")},
                        {"chakanjiangli", showing("PvpRewardListUI")},
                        {"gongxunshangdian", showing("PvpShopUI")},
                        {"onClickUpdateButton", pressed([this] { changeOpponents(); })},
                        {"lingqujiangli", pressed([this] { claim(); })}};
    for (int rank = 1; rank <= 3; ++rank)
        callbacks.emplace(text("onClickPlayerInfo", rank), pressed([rank] {
                              const auto& best = account().player.mPvpTop3Data;
                              if (const auto player = best.find(rank); player != best.end())
                                  showPvpPlayerInfo(player->second);
                          }));
    setCallbacks(callbacks);
    get<Label>("tiaozhancishu").setText(getMessage("HintUiPvp_Info_1"));
    mCountdown = every(1, [this](double) {
        if (countDownToEvening(get<Label>("chakanjiangli1"))) mCountdown.cancel();
    });
    countDownToEvening(get<Label>("chakanjiangli1"));
    refresh();
    showOpponents();
    uiRegisterListener(*this, {{MSG_PLAYER, [this] { showChallenges(); }}});
}

void Hub::showChallenges() {
    get<Label>("tiaozhancishu1").setText(text(account().player.mPvpPlayerData.daily_times));
}

void Hub::refresh() {
    const PlayerData& player = account().player;
    for (const auto& [rank, best] : player.mPvpTop3Data)
        if (find(text("Condition", rank))) showBest(rank, best);
    const PvpUserRecord& own = player.mPvpPlayerData;
    showChallenges();
    get<Label>("InfinityScore4").setText(text(own.pvp_atk));
    get<Label>("Number1").setText(text(own.rank));
    get<Label>("Name").setText(own.dis_name);
    put(get<Node>("Sprite6"), HeadData::showIcon(own.avtar, own.icon));
    CCNode4.setVisible(!own.is_reward_ready);
    CCNode5.setVisible(own.is_reward_ready);
}

void Hub::showBest(int rank, const PvpUserRecord& player) {
    get<Label>(text("Condition", rank)).setText(player.dis_name);
    get<Label>(text("InfinityScore", rank)).setText(text(player.pvp_atk));
    const auto portrait = HeadData::showIcon(player.avtar, player.icon);
    portrait->setScale(0.675f);
    put(get<Node>(text("SpriteNode", rank)), portrait);
}

void Hub::showOpponents() {
    Size.removeChildren();
    const auto& opponents = account().player.mPvpEnemyData;
    for (size_t i = 0; i < std::min(OPPONENTS, opponents.size()); ++i) {
        const PvpUserRecord& player = opponents[i];
        const auto fight = [uin = player.uin, rank = player.rank] { challenge(uin, rank); };
        const auto card = load(CCBResource::UI::PVPMAIN_TAB,
                               {{"tiaozhan", pressed(fight)}, {"PlayerInformation", pressed([=] {
                                                                   showPvpPlayerInfo(player, {nobody, fight});
                                                               })}});
        card->get<Label>("Name").setText(player.dis_name);
        card->get<Label>("Number1").setText(text(player.rank));
        card->get<Label>("zhandouli").setText(text(player.pvp_atk));
        card->get<Node>("SpriteNode1").add(HeadData::showIcon(player.avtar, player.icon));
        card->setPosition(float(i) * card->size().width, 0);
        Size.add(card);
    }
}

void Hub::changeOpponents() {
    if (account().player.mUpdateFlag) // who was overtaken needs his own rank, too
        return askLadder({*this, [this] {
                              refresh();
                              showOpponents();
                          }});
    server().getPvpEnemy(accepted({*this, [this] { showOpponents(); }}));
}

void Hub::claim() {
    const int rank = account().player.mDaily_pvp_rank;
    if (rank < 1) return showMessageConfirm("HintRewardNotAllowDraw");
    const Prizes prizes = prizesOf(pvpRankBand(rank));
    const auto box = load(CCBResource::UI::PVP_MSG);
    const Late<> claimed{*this, [this] { refresh(); }};
    Callbacks callbacks{{"onClickYes", pressed([=, shown = box.get()](Button& yes, ControlEvent) {
                             collect(*shown, yes, prizes, claimed);
                         })}};
    box->get<Label>("MessageContents").setText(fillText(getMessage("Hintpvp03"), text(EVENING, ":00"), rank));
    for (size_t i = 0; i < prizes.size(); ++i) {
        const auto& [id, count] = prizes[i];
        fillItemIcon(box->get<Node>(text("Drop", i + 2)), id);
        box->get<Label>(text("Amount", i + 2)).setText(text(count));
        callbacks.emplace(text("onClickItem", i + 2), explaining(prizes[i]));
    }
    box->setCallbacks(callbacks);
    showCard(box);
}

void Hub::teach() {
    const auto& cards = Size.children();
    if (GuildHelper::needGuildPvpCorps())
        showClipOnUI(get<Node>("guanlijuntuan"), GuildHelper::needGuildPvpCorps);
    else if (!cards.empty())
        showClipOnUI(dynamic_cast<Layout&>(*cards.back()).get<Node>("tiaozhan"), // the weakest
                     GuildHelper::needGuildPvpBattle);
}
}

Screen makePvpMainUI() {
    return {.show = [](const Json&) { return load<Hub>(CCBResource::UI::PVPMAIN); },
            .beforeShowUI = askLadder,
            .afterShowUI = [](Node& screen) { dynamic_cast<Hub&>(screen).teach(); }};
}
