#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/ItemIcon.h"
#include "src/common/Toast.h"
#include "src/screens/HandbookTabs.h"
#include "src/screens/SourceGuide.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
constexpr size_t MOST = 3; ///< monsters, skills and heroes that a pane has room for

/// Standing still, or a lock for one whose art is not there.
Ref<Node> makeMonster(const MonsterRow& row, bool known, float scale) {
    if (!known) return make<Sprite>("mapLock.png");
    const auto monster = loadArmature(row.ModelFile);
    monster->setScale(scale);
    monster->play("Daiji");
    monster->stop();
    return monster;
}

float scaleOf(MonsterType type) {
    return type == MonsterType::Boss ? 1 : type == MonsterType::Elite ? 0.86f : 0.72f;
}

struct MonstersTab : HandbookTab {
    MonstersTab();
    int count() const override { return int(mFamilies.size()); }
    void fill(HandbookCell& cell, int entry) override;
    void show(int entry) override;

private:
    void showMonsters(const std::vector<const MonsterRow*>& family);
    /// Icons from this place on: skills from 1, heroes from 4.
    void showIcons(int first, const std::vector<Ref<Node>>& icons);

    const std::vector<std::vector<const MonsterRow*>> mFamilies = monsterFamilies();
    std::vector<const MonsterSkillRow*> mSkills; ///< those shown
    std::vector<std::string> mHunters;           ///< who hits this family harder
};

MonstersTab::MonstersTab() {
    Callbacks callbacks;
    for (size_t i = 0; i < MOST; ++i) {
        callbacks.emplace(text("onClickIcon", i + 1), [this, i] {
            showToast(get<Node>(text("Icon", i + 1)),
                      getMessage(text("MonsterSkillDescription_", mSkills.at(i)->ID)));
        });
        callbacks.emplace(text("onClickIcon", i + 1 + MOST), pressed([this, i] {
                              const TowerRow& hunter = tables().TowerCsv.at(mHunters.at(i));
                              showCard(makeSourceGuide(hunter.UpgradeMaterial));
                          }));
    }
    setCallbacks(callbacks);
}

void MonstersTab::fill(HandbookCell& cell, int entry) {
    const MonsterRow& first = *mFamilies.at(size_t(entry))[0];
    cell.isLocked = true;
    showLater(cell.NodePos, first.ModelFile, [&cell, &first](bool known) {
        cell.isLocked = !known;
        cell.popIn();
        return makeMonster(first, known, 0.65f);
    });
}

void MonstersTab::show(int entry) {
    const auto& family = mFamilies.at(size_t(entry));
    showMonsters(family);

    mSkills.clear();
    std::vector<Ref<Node>> icons;
    for (const MonsterRow* monster : family)
        for (const MonsterSkillRow* skill : monster->skills()) {
            const bool shown =
                std::ranges::any_of(mSkills, [&](const auto* other) { return other->Icon == skill->Icon; });
            if (shown || icons.size() == MOST) continue;
            mSkills.push_back(skill);
            icons.push_back(make<Sprite>(skill->Icon));
        }
    showIcons(1, icons);

    mHunters.clear();
    icons.clear();
    if (const int trait = family[0]->BeiKe)
        for (const int type : counterTypes(trait)) {
            if (icons.size() == MOST) break;
            mHunters.push_back(towerID(type, 1));
            icons.push_back(showTowerIcon(mHunters.back()));
        }
    showIcons(int(MOST) + 1, icons);

    const MonsterRow& first = *family[0];
    const int kind = first.Type == MonsterType::Boss         ? 1
                     : first.IsFlight == FlightType::Flying  ? 2
                     : first.IsFlight == FlightType::Stealth ? 4
                                                             : 3;
    for (int i = 1; i <= 4; ++i) get<Node>(text("NodeType", i)).setVisible(i == kind);
}

void MonstersTab::showMonsters(const std::vector<const MonsterRow*>& family) {
    const auto places = placesFor(family.size());
    const float width = get<Node>("NodeBase").size().width;
    for (size_t i = 1; i <= MOST; ++i) {
        Node &place = get<Node>(text("NodePos_", i)), &plate = get<Node>(text("Label", i));
        place.removeChildren();
        plate.setVisible(i <= family.size());
        if (i > family.size()) continue;
        const MonsterRow& monster = *family[i - 1];
        place.setPosition(places[i - 1] * width, place.position().y);
        plate.setPosition(places[i - 1] * width, plate.position().y);
        showPlate(*this, int(i), getMessage(text("MonsterName_", monster.ID)));
        showLater(place, monster.ModelFile,
                  [&monster](bool known) { return makeMonster(monster, known, scaleOf(monster.Type)); });
    }
}

void MonstersTab::showIcons(int first, const std::vector<Ref<Node>>& icons) {
    for (size_t i = 0; i < MOST; ++i) {
        const size_t number = size_t(first) + i;
        get<Node>(text("NodeIcon", number)).setVisible(i < icons.size());
        put(get<Node>(text("Icon", number)), i < icons.size() ? icons[i] : nullptr);
    }
}
}

Ref<HandbookTab> makeMonstersTab() { return load<MonstersTab>(CCBResource::UI::HANDBOOK_TAB_MONSTER); }
