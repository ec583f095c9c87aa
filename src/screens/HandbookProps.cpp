#include "src/common/CCBResource.h"
#include "src/common/Toast.h"
#include "src/screens/HandbookTabs.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
constexpr size_t GRADES = 3; ///< of a prop

struct PropsTab : HandbookTab {
    PropsTab();
    int count() const override { return int(mFamilies.size()); }
    void fill(HandbookCell& cell, int entry) override;
    void show(int entry) override;

private:
    const std::vector<std::vector<const KillPropRow*>> mFamilies = killPropFamilies();
    std::vector<const KillPropRow*> mShown;
};

PropsTab::PropsTab() {
    Callbacks callbacks;
    for (size_t i = 1; i <= GRADES; ++i)
        callbacks.emplace(text("onClickItem", i), [this, i] {
            showToast(get<Node>(text("NodePos", i)), getMessage(text(mShown.at(i - 1)->ID, "_Describe")));
        });
    setCallbacks(callbacks);
}

void PropsTab::fill(HandbookCell& cell, int entry) {
    // One behind the other, from the back.
    static constexpr std::array<std::array<Point, GRADES>, GRADES> PLACES{
        {{{{0, 0}}}, {{{-12, 8}, {12, -8}}}, {{{-4, 18}, {18, 2}, {-16, -14}}}}};
    const auto& family = mFamilies.at(size_t(entry));
    for (size_t i = 0; i < family.size(); ++i) {
        const auto prop = make<Sprite>(family[i]->ModelID);
        prop->setScale(family.size() > 1 ? 0.8f : 1);
        prop->setPosition(PLACES.at(family.size() - 1)[i] + Point{0, 42});
        cell.NodePos.add(prop);
    }
    cell.popIn();
}

void PropsTab::show(int entry) {
    mShown = mFamilies.at(size_t(entry));
    const std::string& id = mShown[0]->ID;
    const std::string family = id.substr(0, id.size() - 3);
    get<Label>("TTF_Name").setText(getMessage(text(family, "_Name")));
    get<Label>("TTF_Desc").setText(getMessage(text(family, "_Describe")));
    const auto places = placesFor(mShown.size());
    for (size_t i = 1; i <= GRADES; ++i) {
        Node &group = get<Node>(text("Node", i)), &place = get<Node>(text("NodePos", i));
        group.setVisible(i <= mShown.size());
        place.removeChildren();
        if (i > mShown.size()) continue;
        group.setPosition(places[i - 1] * get<Node>("NodeBase").size().width, group.position().y);
        const auto prop = make<Sprite>(mShown[i - 1]->ModelID);
        prop->setScale(1.2f);
        place.add(prop);
        showPlate(*this, int(i), getMessage(text(mShown[i - 1]->ID, "_Name")));
    }
}
}

Ref<HandbookTab> makePropsTab() { return load<PropsTab>(CCBResource::UI::HANDBOOK_TAB_ITEM); }
