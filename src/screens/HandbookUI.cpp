#include "src/screens/AllScreens.h"

#include "engine/Engine.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/GameEvents.h"
#include "src/common/Sounds.h"
#include "src/screens/HandbookTabs.h"
#include "src/screens/Widgets.h"

namespace {
constexpr int COLUMNS = 5;
constexpr float ROW = 148;
constexpr std::array TABS{makeHeroesTab, makeMonstersTab, makeSetsTab, makePropsTab};

/// Where the player has left the handbook: engine().own<Bookmark>().
struct Bookmark {
    int tab = 1;
    std::array<int, TABS.size()> entries{}; ///< the chosen one of each tab
};

struct Handbook : PagedScreen {
    Handbook();

private:
    Node &Size = member("Size"), &NodeTop = member("NodeTop"), &TipReward = member("TipReward");

    Node& cell(int i) const override { return get<Node>(text("CCNode", i / COLUMNS + 1, i % COLUMNS + 1)); }
    void fill(Node& place, int entry) override;
    void choose(Node& place, int entry) override;
    void open(int tab);
    int& chosen() { return mBookmark.entries.at(size_t(mBookmark.tab) - 1); }

    Bookmark& mBookmark = engine().own<Bookmark>();
    Ref<HandbookTab> mTab;
};

HandbookCell& contentOf(const Node& place) { return static_cast<HandbookCell&>(*place.children().front()); }

void mark(const Node& place, bool focused) {
    const HandbookCell& cell = contentOf(place);
    cell.get<Node>("BG_Focus").setVisible(focused);
    cell.get<Node>("NodeBase").setScale(focused ? 1.1f : 1);
}

Handbook::Handbook() {
    Callbacks callbacks = turning(Size);
    callbacks.emplace("onClickCancel", closing());
    onTabs(callbacks, "T0", int(TABS.size()), [this](int tab) { open(tab); });
    setCallbacks(callbacks);
    const auto showBadge = [this] { TipReward.setVisible(account().player.canComposeTower()); };
    showBadge();
    uiRegisterListener(*this, {{MSG_PLAYER, showBadge}});
    open(mBookmark.tab);
}

void Handbook::open(int tab) {
    mBookmark.tab = tab;
    showTab(*this, "T0", tab);
    mTab = TABS.at(size_t(tab) - 1)();
    put(NodeTop, mTab);
    show(pagesOfRows(*this, Size, ROW, COLUMNS, mTab->count(), chosen()));
    mTab->show(chosen());
}

void Handbook::fill(Node& place, int entry) {
    const auto cell = load<HandbookCell>(CCBResource::UI::HANDBOOK_TAB_BG);
    cell->setVisible(false);
    cell->setPosition(place.size().width / 2, place.size().height / 2);
    place.add(cell);
    mark(place, entry == chosen());
    mTab->fill(*cell, entry);
}

void Handbook::choose(Node& place, int entry) {
    if (contentOf(place).isLocked) return;
    if (const Node* const before = cellOf(chosen())) mark(*before, false);
    mark(place, true);
    mTab->show(chosen() = entry);
}
}

// --- What the tabs share ---

void HandbookCell::popIn() {
    setVisible(true);
    setScale(0);
    run(easeInOut(scaleTo(0.4, 1), 1.4f));
}

std::vector<const TowerRow*> heroKinds() {
    std::vector<const TowerRow*> kinds;
    for (const TowerRow& row : tables().TowerCsv)
        if (row.ID == row.Prototype) kinds.push_back(&row);
    std::ranges::sort(kinds, {}, &TowerRow::Sort);
    return kinds;
}

void showInCell(HandbookCell& cell, const TowerRecord& hero) {
    showLater(cell.NodePos, hero.csv->ModelFile, [&cell, hero](bool) {
        cell.popIn();
        return createArmature(hero);
    });
}

void showInPane(Node& place, const TowerRecord& hero) {
    showLater(place, hero.csv->ModelFile, [hero](bool) {
        const auto figure = createArmature(hero);
        figure->setScale(1.8f);
        figure->play(0);
        return figure;
    });
}

void showPlate(const Layout& pane, int i, const std::string& name) {
    auto& label = pane.get<Label>(text("TTFLabel", i));
    label.setText(name);
    pane.get<Node>(text("BGLabel", i)).setSize({label.size().width + 26, label.size().height + 10});
}

std::vector<float> placesFor(size_t count) {
    if (count == 1) return {0.5f};
    return count == 2 ? std::vector{0.32f, 0.68f} : std::vector{0.2f, 0.5f, 0.8f};
}

Screen makeHandbookUI() {
    return {.show = [](const Json&) { return load<Handbook>(CCBResource::UI::HANDBOOK); }};
}
