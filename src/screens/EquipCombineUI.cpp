#include "src/screens/EquipCombineUI.h"

#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/ItemIcon.h"
#include "src/screens/AllScreens.h"
#include "src/screens/MainUI.h"
#include "src/screens/SourceGuide.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
/// Pieces in the bag, the least experienced first: what is used up loses its experience.
std::vector<const Equip*> stored(const std::string& id, const Equip* besides = nullptr) {
    auto pieces = account().equip.getEquipsByID(id, besides);
    std::ranges::stable_sort(pieces, {}, &Equip::exp);
    return pieces;
}
const Equip* cheapest(const std::string& id) {
    const auto pieces = stored(id);
    return pieces.empty() ? nullptr : pieces[0];
}

/// The recipe of a piece; null for what only levels give.
const EquipRow* recipe(const std::string& id) {
    const EquipRow* const row = tables().EquipCsv.find(id);
    return row && row->inputs[0].count ? row : nullptr;
}
bool canBeMadeNow(const std::string& id) {
    const EquipRow* const row = recipe(id);
    const Equip* const base = row ? cheapest(row->inputs[0].id) : nullptr;
    return base && holdsInputs(*row, account().heldInputs(*base));
}

/// Where the second and third input of a recipe show.
struct Place {
    const char *icon, *enough, *tooFew, *box;
};
constexpr std::array PLACES{Place{"Drop4", "Ttiaojian3", "Ttiaojian4", "Box4"},
                            Place{"Drop3", "Ttiaojian1", "Ttiaojian2", "Box3"}};

void shake(Node& node) {
    const Point place = node.position();
    std::vector<Ref<Action>> moves;
    for (int round = 0; round < 4; ++round)
        for (const Point way : {Point{-4, 0}, {4, 0}, {0, 4}, {0, -4}})
            moves.push_back(moveTo(0.025, place + way));
    moves.push_back(moveTo(0.025, place));
    constexpr int SHAKE = 1;
    if (!node.isRunning(SHAKE)) node.run(sequence(std::move(moves)), SHAKE);
}

struct Forge : Layout {
    void open(const Json& argument);
    void teach();

private:
    /// A piece that the worn one can become, and then, one by one, the inputs that the player has turned to.
    using Steps = std::vector<std::string>;
    Steps& steps() { return mBranches[mBranch]; }
    const Steps& steps() const { return mBranches[mBranch]; }
    /// Of the steps, three at most show.
    size_t firstShown() const { return steps().size() > 3 ? steps().size() - 3 : 0; }

    const Equip& worn() const { return account().player.towers.at(mHero).mEquips.at(size_t(mSlot) - 1); }
    const EquipRow& target() const { return tables().EquipCsv.at(steps().back()); }
    /// The piece that becomes the target; null when there is none.
    const Equip* base() const { return isWorn() ? &worn() : cheapest(target().inputs[0].id); }
    bool isWorn() const { return steps().size() == 1; }
    int held(const EquipInput& input) const {
        return input.kind == EquipInput::Equipment ? int(stored(input.id, base()).size())
                                                   : account().player.getMaterialNumber(input.id);
    }

    bool holdsInputs() const {
        return ::holdsInputs(target(), [this](const EquipInput& input) { return held(input); });
    }

    void bind();
    void show(bool glides = true);
    void showSteps(bool glides);
    void showInputs();
    void showGains();

    void goBackTo(size_t step);
    void switchBranch();
    void turnTo(const std::string& input);
    void showSources(const std::string& item);
    void forge();
    void celebrate();

    std::string mHero;
    int mSlot = 1;
    std::vector<Steps> mBranches;
    size_t mBranch = 0;
    bool mBusy = false; ///< something moves, and no button works
};

void Forge::open(const Json& argument) {
    mHero = argument.at("hero").get<std::string>();
    mSlot = argument.at("slot").get<int>();
    for (const EquipRow* row : worn().csv->targets()) mBranches.push_back({row->ID});
    // The way back is good as long as the hero wears the same.
    const auto left = argument.value("branches", std::vector<Steps>());
    if (std::ranges::equal(
            left, mBranches, {}, [](const Steps& one) { return one.at(0); },
            [](const Steps& one) { return one.at(0); })) {
        mBranches = left;
        mBranch = argument.value("branch", size_t(0));
    }
    bind();
    show(false);
}

void Forge::bind() {
    const auto button = [this](std::function<void()> action) {
        return pressed([this, action = std::move(action)] {
            if (!mBusy) action();
        });
    };
    Callbacks callbacks{{"onClickCancel", button([this] { close(*this); })},
                        {"onClickItem1", button([this] { openScreen("ItemView", target().ID); })},
                        {"onClickItem2", button([this] {
                             const std::string& id = target().inputs[0].id;
                             recipe(id) ? void(openScreen("ItemView", id)) : showSources(id);
                         })},
                        {"onClickItem4", button([this] { turnTo(target().inputs[1].id); })},
                        {"onClickItem3", button([this] { turnTo(target().inputs[2].id); })},
                        {"onClickItem8", button([this] { switchBranch(); })},
                        {"onClickStartGame", button([this] { forge(); })}};
    for (size_t i = 0; i < 3; ++i)
        callbacks.emplace(text("onClickEqiup", i), button([this, i] { goBackTo(firstShown() + i); }));
    setCallbacks(callbacks);
}

// --- What shows ---

void Forge::show(bool glides) {
    get<Label>("Tname").setText(getMessage(text("EquipName_", target().ID)));
    fillItemIcon(get<Node>("Drop1"), target().ID);
    showSteps(glides);
    showInputs();
    showGains();
}

void Forge::showSteps(bool glides) {
    const size_t count = steps().size() - firstShown();
    for (size_t i = 0; i < 3; ++i) {
        get<Node>(text("Step", i + 1)).setVisible(i < count);
        if (i < count) fillItemIcon(get<Node>(text("ADrop", i + 1)), steps()[firstShown() + i]);
    }
    get<Node>("Jiantou").setVisible(count > 1);
    get<Node>("Jiantou2").setVisible(count > 2);
    const bool forks = isWorn() && mBranches.size() > 1;
    get<Node>("Other").setVisible(forks);
    if (forks) fillItemIcon(get<Node>("ABox2"), mBranches[1 - mBranch][0]);

    Node& frame = get<Node>("Xuanzhong");
    const Point place = get<Node>(text("ADrop", count)).position();
    if (!glides) return frame.setPosition(place);
    mBusy = true;
    frame.run(sequence(::moveTo(0.25, place), call([this] { mBusy = false; })));
}

void Forge::showInputs() {
    const EquipInput& first = target().inputs[0];
    fillItemIcon(get<Node>("Drop2"), first.id);
    get<Label>("Tzhuangbei").setText(isWorn() ? getMessage("HintEquiped") : "");
    get<Label>("Ttiaojian5").setVisible(!isWorn());
    get<Label>("Ttiaojian5").setText(text(base() ? 1 : 0, "/1"));

    for (size_t i = 0; i < PLACES.size(); ++i) {
        const EquipInput& input = target().inputs[i + 1];
        const auto& [icon, enough, tooFew, box] = PLACES[i];
        const bool isEnough = held(input) >= input.count;
        get<Node>(text("ketuhuki", i + 1)).setVisible(input.count > 0);
        get<Node>(enough).setVisible(isEnough);
        get<Node>(tooFew).setVisible(!isEnough);
        get<Label>(isEnough ? enough : tooFew).setText(text(held(input), "/", input.count));
        if (input.count) fillItemIcon(get<Node>(icon), input.id);
        glow(get<Node>(box), input.count && canBeMadeNow(input.id), "eff_ui_Inscription_Equipment");
    }
    glow(get<Node>("ButtonEffectNode"), holdsInputs(), "eff_ui_button_time");
}

void Forge::showGains() {
    const Equip* const from = base();
    const Equip before = from ? *from : Equip(target().inputs[0].id);
    const Equip after(target().ID, before.exp);
    const auto old = equipStats(*before.csv), better = equipStats(*after.csv);
    static constexpr std::array VALUES{"Damage", "AttackSpeed", "CritRate"};
    for (size_t i = 0; i < VALUES.size(); ++i) {
        const double was = old[i].second.at(before.level()), is = better[i].second.at(after.level());
        const int gain = int(std::floor(is - was));
        std::string shown = text(gain < 0 ? "" : "+", gain);
        if (mSlot == 1 && i == 2 && was > 0) { // speed is a small number
            const int hundredths = int(std::lround(10'000 * (is - was) / was));
            shown = text("+", hundredths / 100, ".", padded(hundredths % 100, 2), "%");
        }
        get<Label>(text("Stat", i + 1)).setText(better[i].first);
        get<Label>(VALUES[i]).setText(shown);
    }
}

// --- The way through the recipes ---

void Forge::goBackTo(size_t step) {
    if (step + 1 >= steps().size()) return;
    steps().resize(step + 1);
    show();
}

void Forge::switchBranch() {
    mBranch = 1 - mBranch;
    steps().resize(1);
    show();
}

void Forge::turnTo(const std::string& input) {
    if (!recipe(input)) return showSources(input);
    steps().push_back(input);
    show();
}

void Forge::showSources(const std::string& item) {
    const auto remember = [this] {
        if (dynamic_cast<MainUI*>(&engine().director.scene()))
            engine().own<LeftForge>().argument = {
                {"hero", mHero}, {"slot", mSlot}, {"branches", mBranches}, {"branch", mBranch}};
    };
    showCard(makeSourceGuide(item, {*this, remember}));
}

// --- The work ---

void Forge::forge() {
    const Equip* const from = base();
    bool ready = from;
    if (!from) shake(get<Node>("Drop2"));
    std::vector<std::string> usedUp;
    for (size_t i = 0; i < PLACES.size(); ++i) {
        const EquipInput& input = target().inputs[i + 1];
        if (held(input) < input.count) {
            shake(get<Node>(PLACES[i].icon));
            ready = false;
        } else if (input.kind == EquipInput::Equipment) {
            const auto pieces = stored(input.id, from);
            for (int n = 0; n < input.count; ++n) usedUp.push_back(pieces[size_t(n)]->UUID);
        }
    }
    if (!ready) return;
    if (GuildHelper::needGuildEquipCompose()) GuildHelper::setTollgateId(Lessons::EquipCompose);
    server().combine(isWorn() ? mHero : "", from->UUID, target().ID, usedUp,
                     accepted({*this, [this] { celebrate(); }}));
}

void Forge::celebrate() {
    mBusy = true;
    Node& centre = get<Node>("CenterNode");
    if (target().inputs[2].count) playOnce(centre, "eff_UI_linght_line2");
    const auto end = [this] {
        mBusy = false;
        if (isWorn()) return close(*this);
        steps().pop_back();
        show();
    };
    const auto unite = [this, end] {
        engine().audio.playEffect(tables().AudioCsv.at("EquipCompose").Path);
        playOnce(get<Node>("Box1"), "eff_ui_light_ball", {*this, end});
    };
    playOnce(centre, "eff_ui_light_line", {*this, unite});
}

void Forge::teach() {
    if (holdsInputs()) showClipOnUI(get<Node>("StartGame"), GuildHelper::needGuildEquipCompose);
}
}

Screen makeEquipCombineUI() {
    return {.show = [](const Json& argument) -> Ref<Node> {
                const auto forge = load<Forge>(CCBResource::UI::FORGE);
                forge->open(argument);
                return forge;
            },
            .afterShowUI = [](Node& forge) { dynamic_cast<Forge&>(forge).teach(); }};
}
