#include "src/screens/TreasureRewardUI.h"

#include "engine/Engine.h"
#include "engine/Shapes.h"
#include "engine/Sprite.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/ItemIcon.h"
#include "src/screens/Gains.h"
#include "src/screens/HomeUI.h"
#include "src/screens/ItemView.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
constexpr double BEAT = 0.2; ///< seconds from one thing to the next
constexpr int MOST = 100;    ///< from which on a number has no room in a badge

struct DrawnItem {
    std::string drop_id = field("drop_id");
    int count = field("count");
};

/// A number in the lower right corner of an icon.
Ref<Node> makeBadge(const Node& icon, int number) {
    engine().frames.load("ui/Mail.plist");
    const auto badge = make<Sprite>("NmailTabPoint.png");
    const auto label = make<Label>(text(number), 24);
    label->setPosition(badge->size().width / 2, badge->size().height / 2);
    badge->add(label);
    badge->setPosition(icon.size().width / 2 - 22, 22 - icon.size().height / 2);
    return badge;
}

/// The dark ground, on which all of it lies.
struct Treasure : ColorLayer {
    Treasure(const TreasureRow& draw, std::vector<DrawnItem> drops, Late<const Button&> again);

private:
    bool isSingle() const { return mDraw.Type == 1; }
    void addPanel();
    void showPrice();
    /// Lets the open chest sink to its place over the panel.
    void settle();
    void takeOut(size_t number);
    void fly(size_t number);
    void finish();
    void leave();

    const TreasureRow& mDraw;
    const std::vector<DrawnItem> mDrops;
    const Late<const Button&> mAgain;
    Ref<Armature> mChest;
    Ref<Layout> mPanel;
    bool mFinished = false;
};

Treasure::Treasure(const TreasureRow& draw, std::vector<DrawnItem> drops, Late<const Button&> again)
    : ColorLayer({0, 0, 0, 191}), mDraw(draw), mDrops(std::move(drops)), mAgain(std::move(again)) {
    setTouch({.ended =
                  [this](const Touch&) {
                      if (!mFinished) return;
                      server().logEvent(isSingle() ? Behavior::CloseSingleLottery
                                                   : Behavior::CloseTenLottery);
                      leave();
                  },
              .covers = true});
    addPanel();
    const std::string name = isSingle() ? "eff_box_settlement" : "eff_box_settlement02";
    mChest = loadArmature(text("Eff/UI/", name, '/', name, ".ExportJson"));
    mChest->setScale(3);
    mChest->setPosition(Global::centerPoint());
    mChest->onMovement([this](Armature&, Movement movement, const std::string&) {
        if (movement == Movement::Complete) settle();
    });
    add(mChest, 1); // its light lies behind the panel
    mChest->play("open");
    engine().audio.playEffect("music/openchest.mp3");
}

void Treasure::addPanel() {
    const auto share = [this] {
        engine().device.platformShare(getMessage("ShareTitleTreasure"), getMessage("ShareTemplate_T002"),
                                      [] {});
        server().logEvent(isSingle() ? Behavior::ShareSingleLottery : Behavior::ShareTenLottery);
    };
    Callbacks callbacks{
        {"onClickShare", pressed(share)},
        {"onClickBuyButton", pressed([this](Button& button, ControlEvent) { mAgain(button); })},
        {"onClickCancel", pressed([this] { leave(); })},
        {"onClickBoxNode2Button", pressed([] {})}};
    for (size_t i = 0; i < mDrops.size(); ++i)
        callbacks.emplace(text("onClickActiveButton", i + 1),
                          explaining({mDrops[i].drop_id, mDrops[i].count}));
    mPanel =
        load(isSingle() ? CCBResource::UI::TreasureReward1 : CCBResource::UI::TreasureReward10, callbacks);
    mPanel->setPosition(Global::centerPoint());
    mPanel->setVisible(false);
    add(mPanel, 2);
    mPanel->get<Label>("Label").setText(getMessage("TreasureHunt_2"));
    showPrice();
    if (config().AllowShare) return;
    mPanel->get<Node>("ShareNode").setVisible(false);
    mPanel->get<Node>("BuyNode").setPosition(0, 0);
}

void Treasure::showPrice() {
    const bool isMoney = mDraw.CostType == DrawPrice::Money;
    mPanel->get<Label>("number").setText(text(isMoney ? config().CurrencyType : "x", mDraw.CostCount));
    if (!isMoney)
        fillItemIcon(mPanel->get<Node>("CostItem"), make<Sprite>(tables().ToolCsv.at(mDraw.CostID).photo));
}

void Treasure::settle() {
    mChest->onMovement({});
    mChest->play("circulate");
    const Point place = fromWindow(mPanel->get<Node>("BoxNode").windowPosition());
    mChest->run(easeInOut(::moveTo(1, place), 2));
    mChest->run(scaleTo(1, 2));
    run(sequence(delay(1 + BEAT), call([this] { takeOut(0); })));
}

void Treasure::takeOut(size_t number) {
    if (number == mDrops.size()) return finish();
    const Late<> goOn{*this, [this, number] {
                          fly(number);
                          run(sequence(delay(BEAT), call([=, this] { takeOut(number + 1); })));
                      }};
    const std::string& id = mDrops[number].drop_id;
    kindOf(id) == PrizeKind::Tower ? showGetTowerEffect(id, goOn) : goOn();
}

void Treasure::fly(size_t number) {
    const auto& [id, count] = mDrops[number];
    const bool hasBadge = count > 1 && count < MOST;
    const auto icon = hasBadge ? showItemIcon(id) : showItemIcon(id, count);
    const Node* const slot = mPanel->find(text("itemNode", number + 1));
    if (!icon || !slot) return; // there may be more than the panel has places
    const auto thing = make<Node>();
    thing->add(icon);
    if (hasBadge) thing->add(makeBadge(*icon, count));
    thing->setPosition(mChest->position());
    thing->setScale(0.2f);
    thing->run(
        together(::moveTo(BEAT, fromWindow(slot->windowPosition())), scaleTo(BEAT, slot->scaleX() * 1.25f)));
    thing->run(sequence(delay(BEAT), scaleTo(0.12, slot->scaleX())));
    add(thing, 1000);
    engine().audio.playEffect(tables().AudioCsv.at("TreasureItem").Path);
}

void Treasure::finish() {
    mFinished = true;
    mPanel->setVisible(true);
    mPanel->setOpacity(0);
    mPanel->run(fadeIn(0.25));
}

void Treasure::leave() {
    remove();
    HomeUI::leadToTeam();
}
}

void showTreasure(const TreasureRow& draw, const Json& drop_list, Late<const Button&> again) {
    Weak<Treasure>& shown = engine().own<Weak<Treasure>>();
    if (shown) shown->remove();
    auto drops = read<std::vector<DrawnItem>>(drop_list);
    for (size_t i = drops.size(); i > 1; --i)
        std::swap(drops[i - 1], drops[size_t(engine().looks.range(0, int64_t(i) - 1))]);
    const auto treasure = make<Treasure>(draw, std::move(drops), std::move(again));
    engine().director.scene().add(treasure, 1000);
    shown = treasure;
}
