#include "src/screens/OilDialog.h"

#include "engine/Engine.h"
#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/ItemIcon.h"
#include "src/common/MaskLayer.h"
#include "src/screens/MainUI.h"
#include "src/screens/Screens.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Prizes.h"
#include "tables/Tables.h"

namespace {
/// In a ring: small, large, middle.
constexpr std::array OILS{SMALL_OIL, LARGE_OIL, MEDIUM_OIL};
constexpr size_t SMALL = 0, LARGE = 1, MIDDLE = 2;

struct Oils : Layout {
    Oils();
    void open(const TowerRecord& hero, int slot);

private:
    Label &ItemName = member("ItemName"), &lv1 = member("lv1"), &lv2 = member("lv2");
    Label &CurExp = member("CurExp"), &TTF4 = member("TTF4"), &BarNumber = member("BarNumber");
    Node &EqupIcon = member("EqupIcon"), &UpArrow = member("UpArrow"), &centerPoint = member("centerPoint");
    ProgressTimer &Current = member("Current"), &Preview = member("Preview");
    Button &plusButton = member("plusButton"), &minusButton = member("minusButton");

    const Equip& piece() const { return mHero->mEquips.at(size_t(mSlot) - 1); }
    const char* chosen() const { return OILS[mChosen]; }
    static int owned(const char* oil) { return account().player.getToolNumber(oil); }
    /// As many as the piece can take.
    int most() const;

    void showLevel();
    void choose(size_t oil);
    /// Takes one more, or one less; false when that is the last time.
    bool step(int change);
    void spend();
    /// Shows the piece as it is now, and closes when no more oil sticks to it.
    void celebrate();

    const TowerRecord* mHero = nullptr;
    int mSlot = 1;
    size_t mChosen = SMALL;
    int mCount = 0;
    bool mTeaches = false; ///< until the first oil is used, or refused
};

Oils::Oils() {
    const auto turn = [this](size_t by) { return [this, by] { choose((mChosen + by) % OILS.size()); }; };
    setCallbacks({{"onClickCancel", closing()},
                  {"onClickEquipButton1", pressed(turn(2))},
                  {"onClickEquipButton2", pressed([] {})},
                  {"onClickEquipButton3", pressed(turn(1))},
                  {"onClickYes", pressed([this] { spend(); })}});
    repeatWhileHeld(plusButton, 0.1, [this] { return step(1); });
    repeatWhileHeld(minusButton, 0.1, [this] { return step(-1); });
}

void Oils::open(const TowerRecord& hero, int slot) {
    mHero = &hero;
    mSlot = slot;
    get<Label>("TipLabel").setText(getMessage("HintExpMax"));
    ItemName.setText(getMessage(text("EquipName_", piece().csv->ID)));
    EqupIcon.add(showEquipmentIcon(piece().csv->ID));
    showLevel();
    mTeaches = slot == 1 && GuildHelper::needGuildEquipAddExp();
    choose(owned(OILS[LARGE]) ? LARGE : owned(OILS[MIDDLE]) ? MIDDLE : SMALL);
}

void Oils::showLevel() { lv1.setText(text("LV", piece().level())); }

int Oils::most() const {
    const double each = tables().ToolCsv.at(chosen()).toolEff1;
    return std::min(owned(chosen()), int(std::ceil(experienceRoom(piece().exp, mHero->upgradeLevel) / each)));
}

void Oils::choose(size_t oil) {
    mChosen = oil;
    for (size_t place = 1; place <= OILS.size(); ++place) {
        const char* const shown = OILS[(oil + place + 1) % OILS.size()];
        const float scale = place == 2 ? 1 : 0.7f;
        Node& icon = get<Node>(text("EquipIcon", place));
        put(icon, make<Sprite>(tables().ToolCsv.at(shown).photo));
        icon.setScale(scale);
        get<Label>(text("Name", place)).setText(getMessage(text(shown, "_Name")));
        get<Label>(text("CCLabelTTF", place)).setText(text("x", owned(shown)));
    }
    mCount = 0;
    step(0);
}

bool Oils::step(int change) {
    const int limit = most();
    mCount = std::clamp(mCount + change, 0, limit);
    plusButton.setEnabled(mCount < limit);
    minusButton.setEnabled(mCount > 0);
    CurExp.setText(text(mCount));
    get<Label>("CCLabelTTF2").setText(text("x", owned(chosen()) - mCount));

    const int added = std::min(int(tables().ToolCsv.at(chosen()).toolEff1) * mCount,
                               experienceRoom(piece().exp, mHero->upgradeLevel));
    const EquipRow& row = *piece().csv;
    const EquipProgress before = piece().progress, after = row.progress(piece().exp + added);
    const bool rises = after.level > before.level;
    TTF4.setText(text("+", added));
    lv2.setText(text("LV", after.level));
    lv2.setVisible(rises);
    UpArrow.setVisible(rises);
    for (int line = 1; const auto& [name, growth] : equipStats(row)) {
        get<Label>(text("Stat", line)).setText(name);
        get<Label>(text("TTF", line)).setText(text(growth.at(before.level)));
        get<Label>(text("after", line++)).setText(rises ? text(growth.at(after.level)) : "");
    }
    const auto percent = [](const EquipProgress& progress) {
        return 100 * float(progress.inside) / float(std::max(progress.required, 1));
    };
    Current.setPercentage(rises ? 0 : percent(before));
    Preview.setPercentage(percent(after));
    BarNumber.setText(text(after.inside, "/", after.required));
    if (mTeaches)
        showClipOnUI(mCount ? get<Node>("MessageYes") : plusButton, GuildHelper::needGuildEquipAddExp);
    return mCount > 0 && mCount < limit;
}

void Oils::spend() {
    if (!mCount) return;
    const bool lesson = std::exchange(mTeaches, false);
    server().upgradeEquipment(mHero->ID, piece().UUID, {{chosen(), mCount}},
                              accepted({*this, [this, lesson] {
                                            if (lesson) GuildHelper::setTollgateId(Lessons::EquipAddExp);
                                            engine().audio.playEffect(tables().AudioCsv.at("WeaponOil").Path);
                                            celebrate();
                                            choose(mChosen);
                                        }}));
    mCount = 0;
    step(0);
}

void Oils::celebrate() {
    const auto effect = createCCSEffect("eff_ui_experience_props", {{"onEffect", [this] { showLevel(); }}},
                                        [this](Armature& played, Movement movement, const std::string&) {
                                            if (movement == Movement::Start) return;
                                            played.remove();
                                            if (piece().level() >= mHero->upgradeLevel) close(*this);
                                        });
    effect->setScale(2);
    centerPoint.add(effect);
}
}

void showOils(const TowerRecord& hero, int slot) {
    const auto dialog = load<Oils>(CCBResource::UI::CHARACTER_TIPS);
    showDialog(dialog);
    dialog->open(hero, slot);
}
