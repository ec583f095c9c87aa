#include "src/screens/AllScreens.h"

#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/screens/ItemCells.h"
#include "src/screens/Widgets.h"

namespace {
constexpr std::array SLOT_OF_TAB{1, 3, 2}; ///< main hand, hat, off-hand

struct ReplaceList : Layout {
    void show(const std::string& hero, int slot);

private:
    void choose(int tab);
    void fill();
    void wear(const std::string& uuid);

    const TowerRecord& hero() const { return account().player.towers.at(mHero); }
    const Equip& worn() const { return hero().mEquips.at(size_t(SLOT_OF_TAB.at(size_t(mTab) - 1)) - 1); }

    std::string mHero;
    int mTab = 0;
};

void ReplaceList::show(const std::string& hero, int slot) {
    mHero = hero;
    Callbacks callbacks{{"onClickCancel", closing()}};
    onTabs(callbacks, "T0", int(SLOT_OF_TAB.size()), [this](int tab) { choose(tab); });
    setCallbacks(callbacks);
    choose(int(std::ranges::find(SLOT_OF_TAB, slot) - SLOT_OF_TAB.begin()) + 1);
}

void ReplaceList::choose(int tab) {
    if (tab == std::exchange(mTab, tab)) return;
    showTab(*this, "T0", tab);
    fill();
}

void ReplaceList::fill() {
    std::vector<ListEntry> rows{{EQUIP_CELL, [this] { return makeEquipCell(worn(), EquipUse::Wears); }}};
    auto stored = account().equip.getEquips(hero().csv->Type, worn().csv->Slot);
    std::ranges::stable_sort(stored, std::greater(), [](const Equip* piece) { // the best is at hand
        return piece->csv->rank(piece->level());
    });
    for (const Equip* piece : stored)
        rows.push_back({EQUIP_CELL, [this, uuid = piece->UUID] {
                            return makeEquipCell(account().equip.at(uuid), EquipUse::Gives,
                                                 [this, uuid] { wear(uuid); });
                        }});
    fillPanel(*this, get<Node>("Size"), std::move(rows));
}

void ReplaceList::wear(const std::string& uuid) {
    server().replaceEquipment(mHero, worn().UUID, uuid, accepted({*this, [this] { fill(); }}));
}
}

Screen makeEquipmentUI() {
    return {.show = [](const Json& argument) -> Ref<Node> {
        const auto list = load<ReplaceList>(CCBResource::UI::DEPOT_EQUIPMENT);
        list->show(argument.at("hero").get<std::string>(), argument.at("slot").get<int>());
        return list;
    }};
}
