#include "src/screens/ActivityStageUI.h"

#include "engine/Engine.h"
#include "engine/Sprite.h"
#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BattleFlow.h"
#include "src/common/CCBResource.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/common/Timer.h"
#include "src/screens/AllScreens.h"
#include "src/screens/MainUI.h"
#include "src/screens/Purchase.h"
#include "src/screens/Widgets.h"
#include "tables/Tables.h"

namespace {
constexpr float ROW = 196;
constexpr double RETRY_SECONDS = 60;

struct StagePanel : Layout {
    StagePanel();
    void choose(int tab);
    /// Points to the first battle while the lesson is due.
    void teach();

private:
    Node& Size = member("Size");

    void refresh();
    Ref<Node> makeCell(const TollgateRow& level, const TollgateRecord& stage);

    int mTab = 0;
    Ref<ListView> mList;
};

void start(const TollgateRow& level) {
    account().tollgate.setTollgate(level.ID);
    const int left = account().tollgate.getRemainTimes(level.ID).left;
    if (left <= 0) return showMessageConfirm("HintTollgateRestriction");
    getCost(level, left) <= account().player.mStrength ? BattleFlow::normalStart() : showAddDynamicConfirm();
}

StagePanel::StagePanel() {
    setCallbacks({{"onClickCancel", closing()},
                  {"onClickEasyButton", pressed([this] { choose(1); })},
                  {"onClickGeneralButton", pressed([this] { choose(2); })},
                  {"onClickDifficultButton", pressed([this] { choose(3); })}});
    uiRegisterListener(*this, {{MSG_ACTIVE_STAGE, [this] { refresh(); }}});
}

void StagePanel::choose(int tab) {
    if (std::exchange(mTab, tab) != tab) refresh();
}

void StagePanel::refresh() {
    showTab(*this, "T0", mTab);
    std::vector<ListEntry> rows;
    for (const TollgateRow& level : tables().TollgateScv) {
        const TollgateRecord* const stage = account().tollgate.find(level.ID);
        if (!stage || !isEventLevel(level.ID) || level.TollgateTap != mTab) continue;
        rows.push_back({ROW, [this, &level, stage = *stage] { return makeCell(level, stage); }});
    }
    mList = fillPanel(*this, Size, std::move(rows));
    if (onStage()) teach(); // what it has pointed to is gone
}

void StagePanel::teach() {
    const auto* const first = dynamic_cast<Layout*>(mList->cell(0));
    if (first && first->get<Node>("BuyButton1").visible())
        showClipOnUI(first->get<Node>("BuyButton1"), GuildHelper::needGuildActivity);
}

Ref<Node> StagePanel::makeCell(const TollgateRow& level, const TollgateRecord& stage) {
    const bool locked = !account().tollgate.isEventUnlocked(level.ID);
    const auto cell = load(CCBResource::UI::ACTIVITY_STAGE_TAB);
    Callbacks callbacks{{"onClickBuyButton1", pressed([&level] { start(level); })}};
    const char* const places[] = {"Material21", "Material12", "Material13"};
    for (size_t i = 0; i < std::size(places); ++i) {
        const std::string& drop = level.NormalDrop[i];
        const bool shown = !drop.empty();
        callbacks.emplace(text("onClickMaterialButton1", i + 1), pressed([=] {
                              if (shown && !locked) openScreen("ItemView", drop);
                          }));
        if (const auto icon = shown ? showTreasureIcon(drop) : nullptr) {
            icon->setScale(0.7f);
            cell->get<Node>(places[i]).add(icon);
        }
    }
    cell->setCallbacks(callbacks);

    cell->get<Label>("checkpoinkname").setText(getMessage("TollgateName_A"));
    cell->get<Label>("StartTime1").setText(getMessage(text("Activity", level.ID)));
    if (!stage.is_open) cell->get<NineSlice>("BG").setShade(Shade::Grey);
    for (const char* part : {"ActivityBlackMask", "MaskLockSpirite", "BlackMaskLabel"})
        cell->get<Node>(part).setVisible(locked);
    cell->get<Label>("BlackMaskLabel").setText(fillText(getMessage("ActivityUnlock"), level.Unlock));

    const bool ordinary = stage.remain_times > 0, extra = !ordinary && stage.addition_times > 0;
    cell->get<Label>("LeftNumber1")
        .setText(ordinary ? text(stage.remain_times, '/', level.Restrictions)
                 : extra  ? text(stage.addition_times, '/', level.ExtraTimes)
                          : "");
    cell->get<Node>("icon0").setVisible(ordinary || extra);
    cell->get<Node>("useout1").setVisible(!ordinary && !extra);

    cell->get<Node>("BuyButton1").setVisible(stage.is_open && !locked);
    return cell;
}
}

Screen makeActivityStageUI() {
    return {.show = [](const Json& tab) -> Ref<Node> {
                ActivityStageUI::update();
                const auto panel = load<StagePanel>(CCBResource::UI::ACTIVITY_STAGE);
                panel->choose(tabOf(tab, 1));
                return panel;
            },
            .afterShowUI = [](Node& panel) { dynamic_cast<StagePanel&>(panel).teach(); }};
}

namespace {
/// Whose stages are on their way: engine().own<Asking>().
struct Asking {
    Weak<PlayerAccount> account;
};
}

void ActivityStageUI::update() {
    auto& asking = engine().own<Asking>().account;
    if (asking.get() == &account()) return;
    asking = &account();
    server().getActivityStage([](const Reply& reply) {
        engine().own<Asking>() = {};
        const auto stages = reply.data.find("activity_tollgate");
        if (!reply || stages == reply.data.end())
            return Timer::addTimer("ActivityStageUI", RETRY_SECONDS, update);
        account().apply(reply.data);
        engine().events.send(MSG_ACTIVE_STAGE);
        int next = 0;
        for (const Json& stage : *stages)
            if (const int change = read<TollgateRecord>(stage).count_down; change > 0)
                next = next ? std::min(next, change) : change;
        if (next) Timer::addTimer("ActivityStageUI", next, update);
    });
}
