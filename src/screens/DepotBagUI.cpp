#include "src/screens/AllScreens.h"

#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Global.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/screens/Gains.h"
#include "src/screens/ItemCells.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"
#include "src/screens/WorldMap.h"

namespace {
constexpr int PRECIOUS = 3; ///< stars from which on a sale is asked about

enum Tab { Equipment = 1, Materials };

struct Bag : Layout {
    Bag();

private:
    void choose(Tab tab);
    /// Shows what the bag holds now. Nothing is selected then.
    void fill();
    void fillEquipment();
    void fillMaterials();

    void toggle(const std::string& uuid);
    void toggleAll();
    void showSelection();
    void sell();
    void sendSale();

    bool isSelected(const std::string& uuid) const { return std::ranges::count(mSelected, uuid) > 0; }

    Tab mTab = Equipment;
    Ref<ListView> mList;
    std::vector<std::string> mPieces;   ///< uuids, as they stand in the list
    std::vector<std::string> mSelected; ///< in the order in which they were touched
};

Bag::Bag() {
    Callbacks callbacks{{"onClickCancel", closing()},
                        {"onClickAllSelect1", pressed([this] { toggleAll(); })},
                        {"onClickCancelSell", pressed([this] {
                             mSelected.clear();
                             showSelection();
                         })},
                        {"onClickChooseYes", pressed([this] { sell(); })},
                        {"onClickBattle", pressed([] { MainUI::showUI("TreasureUI"); })},
                        {"onClickUpgradeButton", pressed([] { WorldMap::show(); })}};
    onTabs(callbacks, "T0", Materials, [this](int tab) {
        if (tab != mTab) choose(Tab(tab));
    });
    setCallbacks(callbacks);
    get<Label>("TTFQuantity").setText(getMessage("HintUiDepot_bag_1"));
    get<Label>("TTFAllSellPrice").setText(getMessage("HintUiDepot_bag_2"));
    choose(Equipment);
}

void Bag::choose(Tab tab) {
    mTab = tab;
    showTab(*this, "T0", tab);
    fill();
}

void Bag::fill() {
    mSelected.clear();
    mPieces.clear();
    mTab == Equipment ? fillEquipment() : fillMaterials();
    showSelection();
}

void Bag::fillEquipment() {
    std::vector<const Equip*> pieces;
    for (const auto& [uuid, piece] : account().equip) pieces.push_back(&piece);
    std::ranges::sort(pieces, {}, [](const Equip* piece) {
        const EquipRow& row = *piece->csv;
        return std::tuple(row.Slot, row.Class, -row.Star, -piece->level(), -piece->progress.inside,
                          -row.attack().at(piece->level()), row.Sort);
    });
    std::vector<ListEntry> rows;
    for (const Equip* piece : pieces) {
        const std::string& uuid = mPieces.emplace_back(piece->UUID);
        rows.push_back({EQUIP_CELL,
                        [this, uuid] {
                            const auto cell = makeEquipCell(account().equip.at(uuid), EquipUse::Sells);
                            cell->get<Node>("SelectItemYes").setVisible(isSelected(uuid));
                            return cell;
                        },
                        [this, uuid] { toggle(uuid); }});
    }
    get<Node>("NoEquipment").setVisible(rows.empty());
    mList = fillPanel(*this, get<Node>("Size"), std::move(rows), 140);
}

void Bag::fillMaterials() {
    std::vector<ListEntry> rows;
    for (const Backpack::Counts* things : {&account().player.towerPiece, &account().player.mMaterials})
        for (const auto& [id, count] : *things)
            rows.push_back({STACK_CELL, [id, count] { return makeStackCell(id, count); }});
    get<Node>("CCNode1").setVisible(rows.empty());
    mList = fillPanel(*this, get<Node>("Size2"), std::move(rows), 340);
}

// --- Selling ---

void Bag::toggle(const std::string& uuid) {
    playButtonSound();
    if (!std::erase(mSelected, uuid)) mSelected.push_back(uuid);
    showSelection();
}

void Bag::toggleAll() {
    if (mSelected.size() == mPieces.size())
        mSelected.clear();
    else
        std::ranges::copy_if(mPieces, std::back_inserter(mSelected),
                             [this](const std::string& uuid) { return !isSelected(uuid); });
    showSelection();
}

void Bag::showSelection() {
    int price = 0;
    for (const std::string& uuid : mSelected) price += account().equip.at(uuid).csv->SellPrice;
    get<Label>("Quantity").setText(text(mSelected.size()));
    get<Label>("AllSellPrice").setText(text(price));
    const bool all = !mPieces.empty() && mSelected.size() == mPieces.size();
    get<Node>("AllSelectYes1").setVisible(all);
    for (const char* button : {"Disselect", "ChooseYes"}) get<Button>(button).setEnabled(!mSelected.empty());
    for (size_t row = 0; row < mPieces.size(); ++row)
        if (const auto* cell = dynamic_cast<Layout*>(mList->cell(int(row))))
            cell->get<Node>("SelectItemYes").setVisible(isSelected(mPieces[row]));
}

void Bag::sell() {
    if (std::ranges::any_of(mSelected, [](const std::string& uuid) {
            return account().equip.at(uuid).csv->Star >= PRECIOUS;
        }))
        showMessageConfirmCancel("SellInfo", {*this, [this] { sendSale(); }});
    else
        sendSale();
}

void Bag::sendSale() {
    const int64_t before = account().player.mGold;
    const auto paid = [before] {
        const int64_t gain = account().player.mGold - before;
        if (gain > 0) showGain({{"gold", gain}}, Global::centerPoint());
    };
    const auto refresh = [this] {
        const Ref<ListView> old = mList;
        fill();
        scrollLike(*old, *mList);
    };
    server().sellItem(mSelected, accepted({nobody, paid}, {*this, refresh}));
}
}

Screen makeDepotBagUI() {
    return {.show = [](const Json&) { return load<Bag>(CCBResource::UI::DEPOT_BAG); }};
}
