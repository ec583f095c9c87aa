#include "src/screens/TeamEditor.h"

#include "src/common/CCBResource.h"
#include "src/common/MessageBox.h"
#include "src/common/Toast.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"

namespace {
constexpr float HEROES_ROW = 168;
}

void fillTeamCard(const Layout& card, const Candidate* who) {
    put(card.get<Node>("TowerNode"), who ? who->portrait() : nullptr);
    card.get<Node>("Taken").setVisible(who);
    card.get<Node>("Vacant").setVisible(!who);
    card.get<Node>("Sword").setVisible(who && who->attack == AttackType::Physical);
    card.get<Node>("Staff").setVisible(who && who->attack == AttackType::Magic);
    for (int star = 1; star <= 6; ++star)
        card.get<Node>(text("Star", star)).setVisible(who && star <= who->stars);
    card.get<Label>("lv1").setText(who && who->level ? text("Lv", who->level) : "");
    card.get<Label>("power2").setText(who ? who->soldiers : "");
    card.get<Label>("Number").setText(who ? text(std::min(who->might, 99'999)) : "");
}

Ref<TeamEditor> TeamEditor::create(const char* file, std::vector<Candidate> candidates, const Ids& team,
                                   Save save) {
    const auto editor = load<TeamEditor>(file);
    editor->mCandidates = std::move(candidates);
    editor->mSave = std::move(save);
    editor->fill(team);
    return editor;
}

void TeamEditor::fill(const Ids& team) {
    const Callback save = pressed([this] { leave(); });
    Callbacks callbacks{{"onClickCancel", save}, {"juntuanshengji", save}};
    for (size_t place = 0; place < PLACES; ++place) {
        if (place < team.size())
            if (const auto one = std::ranges::find(mCandidates, team[place], &Candidate::id);
                one != mCandidates.end())
                mTeam[place] = &*one;
        mCards[place] = load(CCBResource::UI::CHANGETOWER_TAB);
        get<Node>(text("CCNode", place + 1)).add(mCards[place]);
        showPlace(place);
        callbacks.emplace(text("onClickButton", place + 1), pressed([this, place] { empty(place); }));
    }
    setCallbacks(callbacks);
    get<Label>("Tip").setText(getMessage("HintCharacterChoose"));

    std::vector<ListEntry> rows;
    for (size_t first = 0; first < mCandidates.size(); first += PLACES)
        rows.push_back({HEROES_ROW, [this, first] { return makeRow(first); }});
    mList = fillPanel(*this, get<Node>("Size"), std::move(rows));
    refresh();
}

Ref<Node> TeamEditor::makeRow(size_t first) {
    Callbacks callbacks;
    const size_t count = std::min(PLACES, mCandidates.size() - first);
    for (size_t i = 0; i < count; ++i) {
        const Candidate& candidate = mCandidates[first + i];
        callbacks.emplace(text("onClickChooseTower", i + 1),
                          pressed([this, &candidate] { choose(candidate); }));
        callbacks.emplace(text("onClickBotton", i + 1), candidate.explain);
    }
    const auto row = load(CCBResource::UI::CHANGETOWER_TAB2, callbacks);
    for (size_t i = 0; i < PLACES; ++i) {
        Node& place = row->get<Node>(text("CCNode", i + 1));
        place.setVisible(i < count);
        if (i >= count) continue;
        const Candidate& candidate = mCandidates[first + i];
        const auto card = load(CCBResource::UI::CHANGETOWER_TAB);
        fillTeamCard(*card, &candidate);
        row->get<Node>(text("Card", i + 1)).add(card);
        row->get<Node>(text("Selected", i + 1)).setVisible(placeOf(&candidate) < PLACES);
    }
    return row;
}

void TeamEditor::showPlace(size_t place) { fillTeamCard(*mCards[place], mTeam[place]); }

void TeamEditor::choose(const Candidate& candidate) {
    if (const size_t own = placeOf(&candidate); own < PLACES) return empty(own);
    const size_t free = placeOf(nullptr);
    if (free == PLACES) return showToast(*mCards[PLACES / 2], getMessage("HintTeamFull"));
    mTeam[free] = &candidate;
    showPlace(free);
    refresh();
    // At once, as a second tap would take him out again.
    if (const auto lesson = std::exchange(mLesson, {})) showClipOnUI(get<Node>("Cancel"), lesson);
}

void TeamEditor::empty(size_t place) {
    mTeam[place] = nullptr;
    showPlace(place);
    refresh();
}

void TeamEditor::refresh() {
    int might = 0;
    for (const Candidate* one : mTeam)
        if (one) might += one->might;
    get<Label>("PowerNumber").setText(text(std::min(might, 999'999)));
    for (size_t i = 0; i < mCandidates.size(); ++i)
        if (const auto* row = dynamic_cast<Layout*>(mList->cell(int(i / PLACES))))
            row->get<Node>(text("Selected", i % PLACES + 1)).setVisible(placeOf(&mCandidates[i]) < PLACES);
}

void TeamEditor::leave() {
    Ids team;
    for (const Candidate* one : mTeam) {
        if (!one) return showMessageConfirm("Characterchose");
        team.push_back(one->id);
    }
    mSave(team, {*this, [this] { close(*this); }});
}

void TeamEditor::teach(std::function<bool()> isDue) {
    const auto* row = dynamic_cast<Layout*>(mList->cell(0));
    if (!row || mCandidates.size() < PLACES) return;
    mLesson = isDue;
    const size_t own = placeOf(&mCandidates[PLACES - 1]);
    empty(std::min(own, PLACES - 1));
    showClipOnUI(row->get<Node>("ChooseTower5"), std::move(isDue));
}
