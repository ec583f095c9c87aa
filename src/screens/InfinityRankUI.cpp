#include "src/screens/AllScreens.h"

#include "src/account/GuildHelper.h"
#include "src/account/HeadData.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BattleFlow.h"
#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/common/LoadingScene.h"
#include "src/screens/FriendInfoUI.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
constexpr float ROW = 110;

struct RankPanel : Layout {
    RankPanel();
    void teach() { showClipOnUI(StartButton, GuildHelper::needGuildInfinity); }

private:
    Node &Layer = member("Layer"), &Pieces = member("Pieces");
    Button& StartButton = member("StartButton");

    void fetch();
    void refresh();
    void start();
};

/// The hero that the first one wins, or pieces of him.
std::string bestReward() {
    const EndlessRankRow& first = tables().EndlessRank.at(1);
    const TowerPieceRow* const piece = tables().TowerPieces.find(first.ToolsID[0]);
    return piece ? piece->Compose : first.ToolsID[0];
}

RankPanel::RankPanel() {
    setCallbacks({{"onClickCancel", closing()},
                  {"onClickStartButton", pressed([this] { start(); })},
                  {"onClickPiecesIcon", pressed([] { openScreen("WorldRandReward"); })}});
    if (const std::string hero = bestReward(); !hero.empty()) {
        const auto figure = createArmature(TowerRecord(hero));
        figure->setScale(0.3f);
        Pieces.add(figure);
    }
    refresh();
    fetch();
}

void RankPanel::fetch() {
    server().getInfinityWorldRank(accepted([](const Json& reply) { account().infinityRank.take(reply); },
                                           {*this, [this] { refresh(); }}));
}

Ref<Node> makeRow(const std::string& place, const InfinityRank::Entry& player, bool own) {
    const auto row = load(CCBResource::UI::RankItem,
                          {{"PlayerInformation",
                            pressed([player] { showFriendInfo(player.uin, player.avtar, player.icon); })}});
    bool medal = false;
    for (const auto& [name, its] : {std::pair{"RankFirst", "1"}, {"RankSecond", "2"}, {"RankThird", "3"}}) {
        row->get<Node>(name).setVisible(place == its);
        medal |= place == its;
    }
    row->get<Label>("RankNumber").setText(medal ? "" : place);
    row->get<Label>("InfinityScore1").setText(text(player.score));
    row->get<Label>("Name").setText(player.dis_name);
    row->get<Node>("PlayerIconNode").add(HeadData::showIcon(player.avtar, player.icon));
    row->get<Node>("MyBG").setVisible(!own);
    row->get<Node>("OthersBG").setVisible(own);
    return row;
}

void RankPanel::refresh() {
    const InfinityRank& rank = account().infinityRank;
    std::vector<ListEntry> rows;
    const auto add = [&](const std::string& place, const InfinityRank::Entry& player) {
        const bool own = player.uin == server().Uin;
        rows.push_back({ROW, [=] { return makeRow(place, player, own); }});
    };
    for (size_t i = 0; i < rank.worldRank.size(); ++i) add(text(i + 1), rank.worldRank[i]);
    // The player finds himself at the end in any case.
    if (rank.isKnown()) add(rank.place, rank.self(account().player));
    fillList(Layer, std::move(rows));
}

void RankPanel::start() {
    for (int world = 1; world <= 3; ++world) LoadingScene::downLoad(world);
    BattleFlow::startInfinity();
    if (GuildHelper::needGuildEndless()) GuildHelper::setGuildEndless();
}
}

namespace {
Ref<Node> showBands() {
    const auto panel = load(CCBResource::UI::WORLDRANK_REWARD);
    Callbacks callbacks{{"onClickYes", closing()}};
    panel->get<Label>("TTFTip").setText(getMessage("HintUiWorldRank_Reward"));
    for (const EndlessRankRow& band : tables().EndlessRank) {
        const Prizes prizes = prizesOf(band);
        for (size_t i = 1; i <= 3; ++i) {
            const bool given = i <= prizes.size();
            const std::string id = given ? prizes[i - 1].id : "";
            callbacks.emplace(text("onClickItem", band.ID, i), [id] {
                if (!id.empty()) openScreen("ItemView", id);
            });
            if (!given) continue;
            fillItemIcon(panel->get<Node>(text("1Drop", i, band.ID)), id);
            panel->get<Label>(text("ItemLevel", i, band.ID)).setText(text("x", prizes[i - 1].count));
        }
    }
    panel->setCallbacks(callbacks);
    return panel;
}
}

Screen makeWorldRandReward() {
    return {.show = [](const Json&) { return showBands(); }, .isCard = true};
}

Screen makeInfinityRankUI() {
    return {.show = [](const Json&) { return load<RankPanel>(CCBResource::UI::Rank); },
            .afterShowUI = [](Node& panel) { dynamic_cast<RankPanel&>(panel).teach(); }};
}
