/*
 * Builds the gifts by the kind their table row names and leads one finger at a time through
 * taking, dragging and letting go of them. A gift is made from its row and put on the layer, whose
 * touch handlers then find it. A touch that begins on a gift fixes the finger and the gift
 * together, and later events of other fingers are passed over until the release. Clearing ends a
 * held gift before it empties the layer.
 */
#include "src/battle/gifts/KillBonusItemFactor.h"

#include "src/battle/GameMap.h"
#include "src/battle/gifts/ItemKinds.h"
#include "src/battle/towers/TowerSelect.h"
#include "tables/Tables.h"

namespace {
template <class Kind> Ref<ItemBlock> create(Battle& battle, const KillPropRow& row) {
    return make<Kind>(battle, row);
}
const std::map<std::string_view, Ref<ItemBlock> (*)(Battle&, const KillPropRow&)> KINDS = {
    {"DragToTower", create<DragToTowerItem>},
    {"DragToMonster", create<DragToMonsterItem>},
    {"AddTower", create<AddTowerItem>},
    {"Click", create<ClickItem>},
};
}

KillBonusItemFactor::KillBonusItemFactor(Battle& battle) : mBattle(battle) {
    const auto cellAt = [this](const Touch& touch) {
        // While gifts are closed the finger is over no cell, so a gift dragged as the battle stops
        // is let go with null, just as when its touch is cancelled.
        return isOpen() ? mBattle.map->getGrid(MapPoint::fromWindow(touch.at)) : nullptr;
    };
    layer->setTouch({.began = [this](const Touch& touch) { return began(touch); },
                     .moved =
                         [=, this](const Touch& touch) {
                             if (touch.finger == mFinger) mTouchItem->moved(touch.at, cellAt(touch));
                         },
                     .ended =
                         [=, this](const Touch& touch) {
                             if (touch.finger == mFinger) release(cellAt(touch));
                         },
                     .cancelled =
                         [this](const Touch& touch) {
                             if (touch.finger == mFinger) release(nullptr);
                         }});
    battle.top->add(layer, 10);
}

ItemBlock* KillBonusItemFactor::createItemBlock(const KillPropRow& row) {
    // The row's UseType must match a key letter for letter; an unknown one gives null and leaves
    // the layer as it was.
    const auto kind = KINDS.find(row.UseType);
    if (kind == KINDS.end()) return nullptr;
    const Ref<ItemBlock> item = kind->second(mBattle, row);
    layer->add(item);
    return item.get();
}

ItemBlock* KillBonusItemFactor::createItemBlockById(const std::string& id) {
    const KillPropRow* const row = tables().KillPropCsv.find(id);
    return row ? createItemBlock(*row) : nullptr;
}

// With mTouched at its initial true, gifts answer only while the battle plays; once it is set to
// false they answer at any time.
bool KillBonusItemFactor::isOpen() const { return mBattle.isPlaying() || !mTouched; }

Claim KillBonusItemFactor::began(const Touch& touch) {
    if (mFinger || !isOpen()) return Claim::Ignore;
    const auto& items = layer->children();
    // Searched from the back, because the newest gift is the last child: where two overlap, the
    // newer one gets the touch.
    const auto found = std::find_if(items.rbegin(), items.rend(), [&](const Ref<Node>& item) {
        return dynamic_cast<ItemBlock&>(*item).takes(touch.at);
    });
    if (found == items.rend()) return Claim::Ignore;
    const Ref<ItemBlock> item = dynamic_cast<ItemBlock*>(found->get());
    // A gift may decline. Then no finger is held, but the touch is still claimed and goes no
    // further.
    if (item->began()) {
        mFinger = touch.finger;
        mTouchItem = item;
        mBattle.towerSelect->hideTowerSelect();
    }
    return Claim::Take;
}

void KillBonusItemFactor::release(Grid* cell) {
    mFinger.reset();
    // The member is emptied before the gift hears of its end, so whatever that call sets off finds
    // no gift held any more. With none held, nothing happens.
    if (const auto item = std::exchange(mTouchItem, nullptr)) item->ended(cell);
}

void KillBonusItemFactor::clear() {
    // The held gift must get its end while it is still on the layer; a null cell tells it that it
    // was dropped nowhere.
    release(nullptr);
    layer->removeChildren();
}
