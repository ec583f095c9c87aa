#include "engine/Engine.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/common/Toast.h"
#include "src/screens/Gains.h"
#include "src/screens/HandbookTabs.h"
#include "src/screens/SourceGuide.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"

namespace {
/// The player's own, or one as he would come.
TowerRecord heroOf(const TowerRow& kind) {
    for (const auto& [id, hero] : account().player.towers)
        if (hero.csv->Prototype == kind.ID) return hero;
    return TowerRecord(kind.ID);
}

struct HeroesTab : HandbookTab {
    HeroesTab();
    int count() const override { return int(mKinds.size()); }
    void fill(HandbookCell& cell, int entry) override;
    void show(int entry) override;

private:
    void compose(const TowerRow& kind, const Ref<HandbookCell>& cell);

    const std::vector<const TowerRow*> mKinds = heroKinds();
    const TowerRow* mShown = nullptr;
};

HeroesTab::HeroesTab() {
    Callbacks callbacks{
        {"onClickGainPath", pressed([this] { showCard(makeSourceGuide(mShown->UpgradeMaterial)); })}};
    for (size_t i = 1; i <= 3; ++i)
        callbacks.emplace(text("onClickS", i, "Button"), [this, i] {
            const std::string& skill = heroOf(*mShown).mEquips.at(i - 1).csv->Skill;
            showToast(get<Node>(text("NodeSkill", i)), getMessage(text("TowerSkillDescription_", skill)));
        });
    setCallbacks(callbacks);
}

void HeroesTab::fill(HandbookCell& cell, int entry) {
    const TowerRow& kind = *mKinds.at(size_t(entry));
    const PlayerData& player = account().player;
    const TowerRecord hero = heroOf(kind);
    const bool owned = player.hasCategoryOfTower(kind.ID);
    const int pieces = player.getTowerPieceCount(kind.UpgradeMaterial);
    for (int quality = 2; quality <= 4; ++quality)
        cell.get<Node>(text("Boder_", quality - 1)).setVisible(owned && hero.csv->Level == quality);
    cell.get<Node>("NodeButton").setVisible(!owned && pieces >= kind.MadeUp);
    cell.get<Node>("NodeBar").setVisible(!owned && pieces < kind.MadeUp);
    cell.get<Label>("BlueBarT").setText(text(pieces, "/", kind.MadeUp));
    cell.get<ProgressTimer>("NodeBarBlue").setPercentage(100 * float(pieces) / float(kind.MadeUp));
    cell.get<Node>("PieceIcon").add(showTowerPieceIcon(kind.UpgradeMaterial));
    cell.setCallbacks({{"onClickControlButton", pressed([this, &kind](Layout& pressedCell) {
                            compose(kind, static_cast<HandbookCell*>(&pressedCell));
                        })}});
    showInCell(cell, hero);
}

void HeroesTab::show(int entry) {
    mShown = mKinds.at(size_t(entry));
    const TowerRecord hero = heroOf(*mShown);
    showInPane(get<Node>("NodeTower"), hero);
    get<Label>("TTF_Name").setText(getTowerName(mShown->ID));
    get<Label>("TTF_Name").setColor(nameColor(*hero.csv));
    get<Label>("TTF_Tip").setText(getMessage(text("TowerDescription_", mShown->ID)));
    get<Node>("CCSpriteSword").setVisible(mShown->AtkType == AttackType::Physical);
    get<Node>("CCSpriteStaff").setVisible(mShown->AtkType != AttackType::Physical);
    for (size_t i = 1; i <= 3; ++i) {
        put(get<Node>(text("NodeSkill", i)), showSkillIcon(hero.mEquips[i - 1].csv->Skill));
    }
}

void HeroesTab::compose(const TowerRow& kind, const Ref<HandbookCell>& cell) {
    if (account().player.hasCategoryOfTower(kind.ID)) return;
    server().composeTower(kind.ID, accepted({nobody, [&kind, cell] {
                                                 cell->get<Node>("NodeButton").setVisible(false);
                                                 showGetTowerEffect(kind.ID);
                                             }}));
}
}

Ref<HandbookTab> makeHeroesTab() { return load<HeroesTab>(CCBResource::UI::HANDBOOK_TAB_TOWER); }
