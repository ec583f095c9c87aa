#include "src/screens/RaidUI.h"

#include "engine/Engine.h"
#include "src/account/Celebration.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/screens/Purchase.h"
#include "src/screens/Screens.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Prizes.h"
#include "tables/Tables.h"

namespace {
constexpr size_t IN_ROW = 4; ///< drops

struct SweptDrop {
    std::string drop_id = field("drop_id");
    int count = field("count");
};

struct Raid : Layout {
    Raid();

private:
    Node &Size = member("Size"), &Ready = member("Ready"), &Company = member("Company");
    Button &ActiveButtonGreen = member("ActiveButtonGreen"), &ActiveButtonRed = member("ActiveButtonRed");
    Button& Close = member("Close");
    Label &NumberTTF = member("NumberTTF"), &Tries = member("Tries");

    int triesLeft() const { return account().tollgate.getRemainTimes(mLevel.ID).left; }
    void refresh();
    void sweep(int count);
    void offerCards();

    /// Shows what each sweep has brought, and the sum.
    void show(const Json& sweeps);
    void addRow(Ref<Layout> cell, double seconds) { mRows.push_back({std::move(cell), seconds}); }
    void addDrops(std::span<const SweptDrop> drops);
    /// Shows one row after the other.
    void playBack(size_t shown = 1);
    void celebrate();

    struct Row {
        Ref<Layout> cell;
        double seconds; ///< until the next one
    };
    const TollgateRow& mLevel = account().tollgate.getCurrentCsv();
    const Point mOnce = ActiveButtonGreen.position(); ///< beside the other button
    std::vector<Row> mRows;
    bool mBusy = false;
};

Raid::Raid() {
    setCallbacks({{"onClickCancel", closing()},
                  {"onClickActiveButtonGreen", pressed([this] { sweep(1); })},
                  {"onClickActiveButtonRed", pressed([this] { sweep(triesLeft()); })}});
    get<Label>("RaidLabel").setText(getMessage("HintRaidReady"));
    get<Label>("NorecordTIF").setText(getMessage("HintUiRaid_2"));
    get<Label>("Company").setText(getMessage("HintUiRaid_3"));
    refresh();
    uiRegisterListener(*this, {{MSG_PLAYER, [this] { refresh(); }}});
}

void Raid::refresh() {
    const int left = triesLeft();
    ActiveButtonGreen.setVisible(left > 0);
    ActiveButtonRed.setVisible(left > 1);
    ActiveButtonGreen.setPosition(left > 1 ? mOnce : Point{size().width / 2, mOnce.y});
    Company.setVisible(left == 0);
    Tries.setText(text("x", left));
    NumberTTF.setText(text(account().player.getToolNumber(SWEEP_CARD)));
    for (Button* button : {&ActiveButtonGreen, &ActiveButtonRed, &Close}) button->setEnabled(!mBusy);
}

void Raid::sweep(int count) {
    const int left = triesLeft();
    if (left <= 0) return showMessageConfirm("ChallengeChance_1");
    int cost = 0;
    for (int i = 0; i < count; ++i) cost += getCost(mLevel, left - i, true);
    if (cost > account().player.mStrength) return showAddDynamicConfirm();
    if (count > account().player.getToolNumber(SWEEP_CARD)) return offerCards();
    server().Raid(mLevel.ID, count,
                  accepted({*this, [this](const Json& reply) { show(reply.at("drop_list")); }}));
}

void Raid::show(const Json& sweeps) {
    mBusy = true;
    refresh();
    Ready.setVisible(false);
    mRows.clear();
    const int count = int(sweeps.size());
    for (int i = 0; i < count; ++i) {
        const auto heading = load(CCBResource::UI::RAID_HEAD);
        heading->get<Label>("RaidTurns").setText(fillText(getMessage("Raid_Times"), i + 1));
        addRow(heading, 0.1);
        auto drops = read<std::vector<SweptDrop>>(sweeps.at(size_t(i)));
        drops.push_back({"gold", mLevel.Money});
        std::ranges::reverse(drops);
        addDrops(drops);
    }
    const auto sum = load(CCBResource::UI::RAID_SUM);
    sum->get<Label>("TTFJingyan1").setText(getMessage("HintUiRaidReward_2"));
    sum->get<Label>("TTFJingyan2").setText(text("+", mLevel.RoleExp * count));
    sum->get<Label>("TTFJingyan3").setText(getMessage("HintUiRaidReward_3"));
    sum->get<Label>("TTFJingyan4").setText(text("+", mLevel.EquipExp * count));
    addRow(sum, 0.8);
    playBack();
}

void Raid::offerCards() {
    showMessageConfirm("HintDJ012NotEnough", [] { openScreen("ShopUI", ShopTab::Tools); });
}

void Raid::addDrops(std::span<const SweptDrop> drops) {
    while (!drops.empty()) {
        const auto shown = drops.first(std::min(IN_ROW, drops.size()));
        drops = drops.subspan(shown.size());
        const auto strip = load(CCBResource::UI::RAID_DROPS);
        Node& row = strip->get<Node>("Drops");
        row.setPosition(row.position()
                        + Point{float(IN_ROW - shown.size()) * row.size().width / IN_ROW / 2, 0});
        for (size_t slot = 1; slot <= IN_ROW; ++slot)
            strip->get<Node>(text("Node", slot)).setVisible(slot <= shown.size());
        for (size_t slot = 1; const auto& [id, count] : shown) {
            if (const auto icon = showItemIcon(id)) strip->get<Node>(text("Drop", slot)).add(icon);
            strip->get<Label>(text("TTF", slot)).setText(text("x", count));
            strip->get<Button>(text("DropButton", slot)).onClick([this, item = id] {
                if (!mBusy) openScreen("ItemView", item);
            });
            ++slot;
        }
        addRow(strip, 0.3 + 0.1 * double(shown.size()));
    }
}

void Raid::playBack(size_t shown) {
    std::vector<ListEntry> rows;
    for (const Row& row : std::span(mRows).first(shown))
        rows.push_back({row.cell->size().height, [cell = row.cell] { return cell; }});
    const auto list = fillList(Size, std::move(rows));
    list->scrollToEnd();
    list->setScrollEnabled(shown == mRows.size());
    run(sequence(delay(mRows[shown - 1].seconds),
                 call([this, shown] { shown < mRows.size() ? playBack(shown + 1) : celebrate(); })));
}

void Raid::celebrate() {
    engine().audio.playEffect(tables().AudioCsv.at("Raidcomplete").Path);
    const auto place = make<Node>();
    showOnMask(place);
    const Late<> end{*this, [this] {
                         mBusy = false;
                         refresh();
                     }};
    playOnce(*place, "eff_ui_SweepComplete", {*place, [end, place = place.get()] {
                                                  place->parent()->remove();
                                                  end();
                                                  celebrateLevel();
                                              }});
}
}

void RaidUI::show() {
    playButtonSound();
    const TollgateData& levels = account().tollgate;
    if (!levels.canSweep()) return showMessageConfirm("HintCannotSweep");
    const auto [left, extra] = levels.getRemainTimes(levels.getCurrentID());
    if (!left && !extra) return showMessageConfirm("ChallengeChance_1");
    account().player.mLevelCompose = account().player.mLevel;
    showDialog(load<Raid>(CCBResource::UI::Raid));
}
