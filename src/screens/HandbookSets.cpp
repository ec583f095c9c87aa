#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/common/Toast.h"
#include "src/screens/HandbookTabs.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
struct Step {
    int step, branch;
};
/// The first piece of each star, and those of the second branch.
constexpr std::array<Step, 6> STEPS{{{1, 1}, {2, 1}, {4, 1}, {7, 1}, {4, 2}, {7, 2}}};
constexpr Step BEST = STEPS[3];

std::string pieceOf(const TowerRow& kind, int slot, Step step) {
    return equipID(kind.Type, slot, step.step, step.branch);
}

struct SetsTab : HandbookTab {
    SetsTab();
    int count() const override { return int(mKinds.size()); }
    void fill(HandbookCell& cell, int entry) override { showInCell(cell, dressed(entry)); }
    void show(int entry) override;

private:
    /// In the best that he can wear.
    TowerRecord dressed(int entry) const;
    /// All that a slot can hold.
    void showLine(int slot);
    void showPiece(size_t i);

    const std::vector<const TowerRow*> mKinds = heroKinds();
    const TowerRow* mShown = nullptr;
    int mSlot = 1;
    std::string mSkill;
};

SetsTab::SetsTab() {
    Callbacks callbacks{{"onClickMain", pressed([this] { showLine(1); })},
                        {"onClickOff", pressed([this] { showLine(2); })},
                        {"onClickHead", pressed([this] { showLine(3); })},
                        {"onClickBack", pressed([this] {
                             get<Node>("NodeTab1").setVisible(true);
                             get<Node>("NodeTab2").setVisible(false);
                         })},
                        {"onClickEquipSkill", [this] {
                             showToast(get<Node>("NodeEquipSkill"),
                                       getMessage(text("TowerSkillDescription_", mSkill)));
                         }}};
    for (size_t i = 0; i < STEPS.size(); ++i)
        callbacks.emplace(text("onClickEquip", i + 1), pressed([this, i] { showPiece(i); }));
    setCallbacks(callbacks);
}

TowerRecord SetsTab::dressed(int entry) const {
    const TowerRow& kind = *mKinds.at(size_t(entry));
    const auto best = [&](int slot) { return Equip(pieceOf(kind, slot, BEST)); };
    return {kind.ID, 1, {best(1), best(2), best(3)}};
}

void SetsTab::show(int entry) {
    mShown = mKinds.at(size_t(entry));
    get<Node>("NodeTab1").setVisible(true);
    get<Node>("NodeTab2").setVisible(false);
    for (int slot = 1; slot <= 3; ++slot) {
        put(get<Node>(text("NodeBest", slot)), showEquipmentIcon(pieceOf(*mShown, slot, BEST)));
    }
    showInPane(get<Node>("NodeTower"), dressed(entry));
}

void SetsTab::showLine(int slot) {
    mSlot = slot;
    get<Node>("NodeTab1").setVisible(false);
    get<Node>("NodeTab2").setVisible(true);
    for (size_t i = 0; i < STEPS.size(); ++i) {
        put(get<Node>(text("NodeEquip", i + 1)), showEquipmentIcon(pieceOf(*mShown, slot, STEPS[i])));
    }
    showPiece(0);
}

void SetsTab::showPiece(size_t i) {
    const EquipRow& piece = tables().EquipCsv.at(pieceOf(*mShown, mSlot, STEPS.at(i)));
    get<Label>("TTF_EquipName").setText(getMessage(text("EquipName_", piece.ID)));
    get<Label>("TTF_EquipTip").setText(getMessage(text("EquipName_", piece.ID, "Describe")));
    Node& arrow = get<Node>("Arrow");
    arrow.setPosition(get<Node>(text("NodeEquip", i + 1)).position().x, arrow.position().y);
    mSkill = piece.Skill;
    put(get<Node>("NodeEquipSkill"), showSkillIcon(mSkill));
}
}

Ref<HandbookTab> makeSetsTab() { return load<SetsTab>(CCBResource::UI::HANDBOOK_TAB_EQUIP); }
