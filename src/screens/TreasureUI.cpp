#include "src/screens/AllScreens.h"

#include "engine/Sprite.h"
#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/ItemIcon.h"
#include "src/common/Toast.h"
#include "src/net/Reply.h"
#include "src/screens/MainUI.h"
#include "src/screens/Purchase.h"
#include "src/screens/TreasureRewardUI.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
enum Payment { Coupons = 1, Money };
enum Draws { One = 1, Ten };

const TreasureRow& rowOf(Payment payment, Draws draws) {
    return tables().Treasure.at(text("Lottery_", int(payment), int(draws)));
}

void showPicture(Node& place, const std::string& tool) {
    fillItemIcon(place, make<Sprite>(tables().ToolCsv.at(tool).photo));
}

struct Hunt : Layout {
    Hunt();
    /// Points to the first draw while its lesson is due.
    void teach();

private:
    void addCell(Draws draws, const char* file, const char* name);
    /// Asks how many draws there have been, if that may have changed unseen.
    void fetch();
    void refresh();
    void showPrice(const Layout& cell, const TreasureRow& row);

    bool isFree(const TreasureRow& row) const {
        return row.CostType == DrawPrice::Item && row.Type == One && !account().player.mSingleDraws;
    }
    void draw(Payment payment, Draws draws, const Button& asked);
    void show(const TreasureRow& row, const Json& reply);

    std::map<Draws, Ref<Layout>> mCells;
};

Hunt::Hunt() {
    setCallbacks({{"onClickCancel", closing()}});
    addCell(One, CCBResource::UI::TreasureNew1, "TreasureHunt_12");
    addCell(Ten, CCBResource::UI::TreasureNew2, "TreasureHunt_13");
    refresh();
    fetch();
}

void Hunt::addCell(Draws draws, const char* file, const char* name) {
    const auto drawing = [this, draws](Payment payment) {
        return pressed([=, this](Button& button, ControlEvent) { draw(payment, draws, button); });
    };
    const auto cell =
        load(file, {{"onClickBuyButton1", drawing(Coupons)}, {"onClickBuyButton2", drawing(Money)}});
    cell->get<Label>("itemName").setText(getMessage(name));
    cell->get<Label>("ihavecard").setText(getMessage("TreasureHunt_14"));
    showPicture(cell->get<Node>("CostItemNodeConst"), rowOf(Coupons, draws).CostID);
    Node& place = get<Node>("Layer");
    cell->setPosition(0, place.size().height - float(draws) * cell->size().height);
    place.add(cell);
    mCells[draws] = cell;
}

void Hunt::teach() { showClipOnUI(mCells[One]->get<Node>("BuyButton1"), GuildHelper::needGuildTreasure); }

void Hunt::fetch() {
    server().getUserInfo({"lottery"}, accepted({*this, [this] { refresh(); }}));
}

void Hunt::refresh() {
    for (const auto& [draws, cell] : mCells) {
        const TreasureRow& coupons = rowOf(Coupons, draws);
        cell->get<Label>("mycardnumber").setText(text("x", account().player.getToolNumber(coupons.CostID)));
        showPrice(*cell, coupons);
        showPrice(*cell, rowOf(Money, draws));
    }
    const bool free = isFree(rowOf(Coupons, One));
    mCells[One]->get<Label>("free").setText(free ? getMessage("TreasureHunt_15") : "");
    mCells[One]->get<Node>("Cost1").setVisible(!free);
}

void Hunt::showPrice(const Layout& cell, const TreasureRow& row) {
    Label& number = cell.get<Label>(text("number", row.LotteryType));
    if (row.CostType == DrawPrice::Money) return number.setText(text(config().CurrencyType, row.CostCount));
    number.setText(text("x", row.CostCount));
    showPicture(cell.get<Node>(text("CostItemNode", row.LotteryType)), row.CostID);
}

void Hunt::draw(Payment payment, Draws draws, const Button& asked) {
    const TreasureRow& row = rowOf(payment, draws);
    const auto drawn = [self = Ref(this), &row](const Json& reply) { self->show(row, reply); };
    // What has been paid may come when the player is in a battle: there it is not shown.
    if (payment == Money) return pay(row.ID, {engine().director.scene(), drawn});

    const bool isLesson = GuildHelper::needGuildTreasure();
    if (!isFree(row) && !isLesson && account().player.getToolNumber(row.CostID) < row.CostCount)
        return showToast(asked, getMessage("HintOutOfGiftCard"));
    const auto hear = [=, self = Ref(this)](const Reply& reply) {
        if (reply && isLesson) GuildHelper::setTollgateId(Lessons::Treasure);
        accepted({nobody, drawn})(reply);
        if (reply.error == "HintNetError") self->fetch();
    };
    server().lotteryReward(row.ID, {nobody, hear});
}

void Hunt::show(const TreasureRow& row, const Json& reply) {
    refresh();
    const auto again = [self = Ref(this), &row](const Button& asked) {
        self->draw(Payment(row.LotteryType), Draws(row.Type), asked);
        server().logEvent(row.Type == One ? Behavior::NextSingleLottery : Behavior::NextTenLottery);
    };
    showTreasure(row, reply.at("drop_list"), {nobody, again});
}
}

Screen makeTreasureUI() {
    return {.show = [](const Json&) -> Ref<Node> { return load<Hunt>(CCBResource::UI::Treasure); },
            .afterShowUI = [](Node& panel) { dynamic_cast<Hunt&>(panel).teach(); }};
}
