#include "src/screens/TeamEditor.h"

#include "src/frame/CCBResource.h"
#include "src/frame/MessageBox.h"
#include "src/frame/Toast.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"

namespace {
constexpr float ROW = 168;
}

void fillTeamCard(const Layout& card, const Candidate* who) {
    put(card.get<Node>("TowerNode"), who ? who->portrait() : nullptr);
    card.get<Node>("Sword").setVisible(who && who->attack == AttackType::Physical);
    card.get<Node>("Staff").setVisible(who && who->attack == AttackType::Magic);
    for (int star = 1; star <= 6; ++star)
        card.get<Node>(text("Star", star)).setVisible(who && star <= who->stars);
    card.get<Label>("lv1").setText(who && who->level ? text("Lv", who->level) : "");
    card.get<Label>("power2").setText(who ? who->soldiers : "");
    card.get<Label>("Number").setText(text(who ? std::min(who->might, 99'999) : 0));
}

Ref<TeamEditor> TeamEditor::create(const char* file, std::vector<Candidate> candidates, const Ids& team,
                                   Save save) {
    const auto editor = load<TeamEditor>(file);
    editor->mCandidates = std::move(candidates);
    editor->mSave = std::move(save);
    const Callback leave = pressed([editor = editor.get()] { editor->leave(); });
    Callbacks callbacks{{"onClickCancel", leave}, {"juntuanshengji", leave}};
    for (size_t place = 0; place < PLACES; ++place) {
        if (place < team.size())
            if (const auto one = std::ranges::find(editor->mCandidates, team[place], &Candidate::id);
                one != editor->mCandidates.end())
                editor->mTeam[place] = &*one;
        editor->mCards[place] = load(CCBResource::UI::CHANGETOWER_TAB);
        editor->get<Node>(text("CCNode", place + 1)).add(editor->mCards[place]);
        editor->showPlace(place);
        callbacks.emplace(text("onClickButton", place + 1),
                          pressed([editor = editor.get(), place] { editor->empty(place); }));
    }
    editor->setCallbacks(callbacks);
    editor->get<Label>("Tip").setText(getMessage("HintCharacterChoose"));

    std::vector<ListEntry> rows;
    for (size_t first = 0; first < editor->mCandidates.size(); first += PLACES)
        rows.push_back({ROW, [editor = editor.get(), first] { return editor->makeRow(first); }});
    editor->mList = fillPanel(*editor, editor->get<Node>("Size"), std::move(rows));
    editor->refresh();
    return editor;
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
    if (mLearnt) {
        mCards.back()->get<Node>("TowerNode").setVisible(true);
        showClipOnUI(nullptr);
        return std::exchange(mLearnt, {})();
    }
    if (const size_t own = placeOf(&candidate); own < PLACES) return empty(own);
    const size_t free = placeOf(nullptr);
    if (free == PLACES) return showToast(*mCards[PLACES / 2], getMessage("HintTeamFull"));
    mTeam[free] = &candidate;
    showPlace(free);
    refresh();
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
        if (!one) return showMessageConfirmWithID("Characterchose");
        team.push_back(one->id);
    }
    mSave(team, [self = Ref(this)] { close(*self); });
}

void TeamEditor::teach(std::function<void()> learnt) {
    const auto* row = dynamic_cast<Layout*>(mList->cell(0));
    if (!row || mCandidates.size() < PLACES) return;
    mLearnt = std::move(learnt);
    mCards.back()->get<Node>("TowerNode").setVisible(false);
    showClipOnUI(&row->get<Node>("ChooseTower5"));
}
