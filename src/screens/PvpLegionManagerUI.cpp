#include "src/screens/AllScreens.h"

#include "engine/Engine.h"
#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/MessageBox.h"
#include "src/common/Toast.h"
#include "src/screens/LegionCards.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"

namespace {
constexpr size_t STATS = 6;

/// What a soldier can do, as a surface between six axes.
class Chart {
public:
    explicit Chart(const Layout& screen) {
        for (size_t i = 0; i < STATS; ++i) mEnds[i] = screen.get<Node>(text("point", i + 1)).position();
    }
    void show(const LordRecord& lord) {
        const auto stats = lord.getProp();
        for (size_t i = 0; i < STATS; ++i)
            mCorners[i] =
                mEnds[i] * std::min(1.f, float(lord.getRadar(i, stats[i].at(lord.corps_level))) / 100);
    }
    void draw(Renderer& renderer, const Transform& world) const {
        renderer.polygon(world, {}, mEnds, {255, 255, 255, 28});
        for (const float ring : {1 / 3.f, 2 / 3.f, 1.f}) {
            auto corners = mEnds;
            for (Point& corner : corners) corner = corner * ring;
            outline(renderer, world, corners, 1.5f, {255, 255, 255, 90});
        }
        for (const Point end : mEnds) renderer.line(world, {}, end, 1.5f, {255, 255, 255, 60});
        renderer.polygon(world, {}, mCorners, {255, 196, 60, 128});
        outline(renderer, world, mCorners, 2, {255, 216, 100});
    }

private:
    using Corners = std::array<Point, STATS>;
    static void outline(Renderer& renderer, const Transform& world, const Corners& corners, float width,
                        Color color) {
        for (size_t i = 0; i < STATS; ++i)
            renderer.line(world, corners[i], corners[(i + 1) % STATS], width, color);
    }

    Corners mEnds, mCorners;
};

struct Training : Layout {
    Training();
    /// Points to the way of the lesson, when it is due.
    void teach();

private:
    Node &xuanzhong1 = member("xuanzhong1"), &parameter = member("parameter");
    Button& UpgradeButton = member("UpgradeButton");

    void select(size_t place);
    void refresh();
    void showLord(const LordRecord& lord);

    enum class Check { Possible, HeroLevel, TooLittleGold, LastLevel };
    Check check() const;
    bool raise();

    void leave(const char* screen);

    const LordRecord& lord() const { return *account().player.getMainLordTeam().at(mPlace); }
    int cost() const { return tables().CorpsExp.at(lord().corps_level).LevelExp; }

    size_t mPlace = 0;
    Chart mChart{*this};
    std::array<Ref<Layout>, 5> mCards;
    bool mLesson = GuildHelper::needGuildPvpCorps();
};

Training::Training() {
    Callbacks callbacks{{"onClickCancel", pressed([this] { leave("PvpMainUI"); })},
                        {"onClickChangeCharacter", pressed([this] { leave("PvpLegionUI"); })}};
    for (size_t i = 0; i < mCards.size(); ++i) {
        mCards[i] = load(CCBResource::UI::CHANGETOWER_TAB);
        get<Node>(text("CCNode", i + 1)).add(mCards[i]);
        callbacks.emplace(text("onClickButton", i + 1), pressed([this, i] {
                              settleLevels({*this, [this, i] { select(i); }});
                          }));
    }
    for (int i = 1; const char* stat :
                    {"DamageRate", "HitRate", "CritRate", "SpellResistance", "ArmorClass", "HealthPoint"})
        callbacks.emplace(text("onClickIconButton", i++),
                          [stat](Button& button, ControlEvent) { showToast(button, getMessage(stat)); });
    setCallbacks(callbacks);
    repeatWhileHeld(
        UpgradeButton, 0.1, [this] { return raise(); },
        [this] {
            constexpr int SEND = 1;
            stopAction(SEND);
            run(sequence(delay(0.5), call([] { settleLevels(); })), SEND);
        });
    parameter.add(
        make<DrawNode>([this](Renderer& renderer, const Transform& world) { mChart.draw(renderer, world); }));
    onExit([] { settleLevels(); });
    select(0);
    uiRegisterListener(*this, {{MSG_PLAYER, [this] { refresh(); }}});
}

void Training::teach() {
    if (!mLesson) return;
    const auto team = account().player.getMainLordTeam();
    const auto taught = std::ranges::find(team, account().player.getPvpLvlIndex(), &LordRecord::lord_id);
    if (taught != team.end()) select(size_t(taught - team.begin()));
    showClipOnUI(UpgradeButton, GuildHelper::needGuildPvpCorps);
}

void Training::select(size_t place) {
    mPlace = place;
    for (size_t i = 0; i < mCards.size(); ++i) get<Node>(text("jiantou", i + 1)).setVisible(i == place);
    refresh();
}

void Training::refresh() {
    int might = 0;
    for (size_t i = 0; const LordRecord* one : account().player.getMainLordTeam()) {
        const Candidate army = candidateOf(*one);
        fillTeamCard(*mCards.at(i++), &army);
        might += army.might;
    }
    get<Label>("JuntuanzongzhanliTTF").setText(text(might));
    showLord(lord());

    const Check now = check();
    const bool last = now == Check::LastLevel, waits = now == Check::HeroLevel;
    const bool poor = now == Check::TooLittleGold;
    UpgradeButton.setEnabled(!last && !waits);
    get<Node>("UpgradeTitle1").setVisible(!last && !waits);
    get<Node>("UpgradeTitle2").setVisible(waits);
    get<Node>("FullLevel").setVisible(last);
    get<Node>("GoldNode").setVisible(!last && !waits);
    get<Node>("UpgradeGold1").setVisible(!poor);
    get<Node>("UpgradeGold2").setVisible(poor);
    for (const char* price : {"UpgradeGold1", "UpgradeGold2"}) get<Label>(price).setText(text(cost()));
}

void Training::showLord(const LordRecord& one) {
    const int level = one.corps_level;
    put(xuanzhong1, showCorpsElementClippingIcon(one));
    const bool grows = check() != Check::LastLevel;
    const auto gain = [grows](const auto& amount) { return grows ? text("+", amount) : ""; };
    get<Label>("level").setText(text("Lv", level));
    get<Label>("lv1").setText(text("Lv", level + 1));
    get<Node>("NextLevel").setVisible(grows);
    get<Label>("power1").setText(text(int(one.getBattlePower())));
    get<Label>("power2").setText(gain(int(one.csv().CP.perLevel)));
    for (int i = 1; const Growth& stat : one.getProp()) {
        get<Label>(text("benshen", i)).setText(text(int(stat.at(level))));
        get<Label>(text("RolePower", i++)).setText(gain(stat.perLevel));
    }
    mChart.show(one);
}

Training::Check Training::check() const {
    if (!tables().CorpsExp.find(lord().corps_level + 1)) return Check::LastLevel;
    if (lord().corps_level >= lord().lord_lvl) return Check::HeroLevel;
    return cost() > account().player.mGold ? Check::TooLittleGold : Check::Possible;
}

bool Training::raise() {
    const Check now = check();
    if (now == Check::TooLittleGold)
        showMessageConfirmCancel("HintInsufficientGold_2", [] { openScreen("ShopUI", ShopTab::Gold); });
    if (now != Check::Possible) return false;
    const std::string id = lord().lord_id;
    account().unsentLevels.buy(
        {.raise = [id](int levels) { account().player.lords.at(id).corps_level += levels; },
         .request =
             [id](int, const OnReply& done) {
                 server().upgradeCorps(id, account().player.lords.at(id).corps_level, done);
             }},
        cost());
    engine().audio.playEffect(tables().AudioCsv.at("LevelUp").Path);
    playOnce(xuanzhong1, "eff_ui_upgrade");
    if (!std::exchange(mLesson, false)) return true;
    GuildHelper::setTollgateId(Lessons::PvpCorps);
    showClipOnUI(get<Node>("Cancel"), GuildHelper::needGuildPvpBattle);
    return false;
}

void Training::leave(const char* screen) {
    settleLevels({*this, [screen] { MainUI::showUI(screen); }});
}

/// Only a whole team can be trained. Who has enough lords for one chooses them first.
void askTeam(const Late<>& goOn) {
    constexpr size_t TEAM = 5;
    const PlayerData& player = account().player;
    if (player.getMainLordTeam().size() >= TEAM) return goOn();
    if (player.lords.size() >= TEAM) return MainUI::showUI("PvpLegionUI");
    showMessageConfirm("HintCompetitiveHeroNotEnough");
}
}

Screen makePvpLegionManagerUI() {
    return {.show = [](const Json&) { return load<Training>(CCBResource::UI::PVP_TRAINING); },
            .beforeShowUI = askTeam,
            .afterShowUI = [](Node& screen) { dynamic_cast<Training&>(screen).teach(); }};
}
