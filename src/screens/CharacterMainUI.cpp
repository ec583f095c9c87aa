#include "src/screens/AllScreens.h"

#include "src/account/GuildHelper.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "src/net/Endpoints.h"
#include "src/screens/MainUI.h"
#include "src/screens/OilDialog.h"
#include "src/screens/Purchase.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Unlocks.h"

namespace {
constexpr Color RED{255, 0, 0};

/// A level that opens something, and what tells that the one before is to be cleared.
struct Gate {
    int level;
    const char* hint;
};
constexpr Gate OIL{OPENS_OIL, "HintUnlockWeaponOil"}, FORGE{OPENS_FORGE, "HintUnlockEquipUpgrade"};

void playSound(const char* name) { engine().audio.playEffect(tables().AudioCsv.at(name).Path); }

using Stats = std::array<double, 6>;
Stats statsOf(const TowerRecord& hero) {
    return {hero.calcAttack(), hero.calcHitPoint(), hero.calcCriticalLv(),
            hero.calcHitLv(),  hero.calcPDefence(), hero.calcMDefence()};
}

struct EquipPanel : Layout {
    Label &EquipName = member("EquipName"), &lv1 = member("lv1"), &SkillName = member("SkillName");
    Label &BarNumber = member("BarNumber"), &FullLevel = member("FullLevel");
    ProgressTimer& Bar = member("Bar");
    Node &EqupIcon = member("EqupIcon"), &SkillIcon = member("SkillIcon"),
         &SkillButton = member("SkillButton");
    Node &Botton1 = member("Botton1"), &strongest = member("strongest");
    Node& syntheticButton = member("syntheticButton");
    Node &ButtonEffect = member("ButtonEffect"), &addPoint = member("addPoint");

    void show(const TowerRecord& hero, int slot);
};

struct CharacterMain : Layout {
    CharacterMain();
    void begin(const Json& argument);
    /// Goes on to the forge that the player has left, or with a lesson that has led here.
    void arrive();

private:
    /// Points to what a lesson wants next.
    void teach();
    void focus(int slot);
    /// The forge for a piece that can still become a better one.
    void openForge(const Json& argument);

    Label &TowerName = member("TowerName"), &CharacterLevel = member("CharacterLevel");
    Label &CCLabelPower = member("CCLabelPower"), &RolePower = member("RolePower");
    Label &UpgradeGold = member("UpgradeGold"), &BlueBarT = member("BlueBarT");
    Node &Gold = member("Gold"), &UPbg = member("UPbg"), &FullScale = member("FullScale");
    Node &advanced = member("advanced"), &FullOrder = member("FullOrder");
    Button &UpgradeButton = member("UpgradeButton"), &EvolveButton = member("EvolveButton");
    Node &oButtonNode = member("oButtonNode"), &EvolveNode = member("EvolveNode");
    Node &Figure = member("Tower"), &MaterialNode = member("MaterialNode");
    Node &CCSpriteStaff = member("CCSpriteStaff"), &CCSpriteSword = member("CCSpriteSword");
    Node &ChangeCharacter = member("ChangeCharacter"), &ChangeNode = member("ChangeNode");

    static constexpr std::array STATS{"Damage", "AttackSpeed", "CritRate", "Hit", "PhysicalTTF", "MagicTTF"};

    void bind();
    void addEquip(int slot);
    /// Opens one that may change the team, or what it wears.
    void open(const char* screen, const Json& argument = {}) {
        openOver(*this, screen, argument, [this] { focus(mSlot); });
    }

    /// Who has come from another screen is back there once the team stands.
    void changeTeam() {
        openOver(*this, "ChangeCharacterUI", {}, [this] { isEmbedded() ? close(*this) : focus(mSlot); });
    }

    /// Whether it lies over another screen instead of in the menu.
    bool isEmbedded() const { return dynamic_cast<const MaskLayer*>(parent()); }

    void refresh();
    void refreshLevelUp();
    void refreshAdvance();
    void showStats();
    void showFigure();

    /// Sends the levels that were bought here, and goes on if the screen is still there.
    void sendLevels(std::function<void()> goOn) { account().unsentLevels.send({*this, std::move(goOn)}); }
    /// Buys one level, for now only here.
    bool levelUp();
    /// Leads to the shop, or offers a purchase where the screen lies over another.
    void offerGold();
    void clearBoosts();
    /// Levels and better pieces for the hero in front.
    void upgradeAll();
    void advance();
    /// Sends something that changes the hero, and shows what came of it.
    void change(const std::function<void(const OnReply&)>& request, const char* sound,
                std::function<void()> celebrate);

    const TowerRecord* mHero = nullptr;
    int mSlot = 1;
    std::optional<Stats> mBefore; ///< while the button is held
    bool mBusy = false;
    const Color mPlain = UpgradeGold.color();
    const Ref<Layout> mPieces = load(CCBResource::UI::BAR_LEVEL);
    std::array<Ref<EquipPanel>, 3> mEquips;
    int mVoice = 0;
    Json mForge; ///< to open once the screen is there
};

// --- What a hero wears ---

void EquipPanel::show(const TowerRecord& hero, int slot) {
    const Equip& piece = hero.mEquips.at(size_t(slot) - 1);
    EquipName.setText(getMessage(text("EquipName_", piece.csv->ID)));
    lv1.setText(text("LV", piece.level()));
    put(EqupIcon, showEquipmentIcon(piece.csv->ID));
    put(SkillIcon, showSkillIcon(piece.csv->Skill));
    SkillName.setText(getMessage(text("TowerSkillName_", piece.csv->Skill)));

    const EquipProgress& progress = piece.progress;
    const bool full = progress.level >= piece.csv->MaxLevel; // nothing more can be added
    Bar.setPercentage(full ? 100 : float(100 * progress.inside) / float(progress.required));
    BarNumber.setText(text(progress.inside, "/", progress.required));
    BarNumber.setVisible(!full);
    FullLevel.setVisible(full);

    const bool last = piece.csv->NextEquip.size() <= 1;
    strongest.setVisible(last);
    Botton1.setVisible(!last);
    glow(ButtonEffect, piece.needShowCombineEffect(), "eff_ui_synthetic_light");
    glow(addPoint, hero.getBestEquip(slot), "eff_ui_Inscription_Equipment");
}

// --- The screen ---

CharacterMain::CharacterMain() {
    bind();
    get<Label>("CCSpritePower").setText(getMessage("HintUiCharacter_1"));
    get<Label>("TTFLevel").setText(getMessage("HintUiCharacter_2"));
    get<Node>("BarNode").add(mPieces);
    clearBoosts();
    ChangeCharacter.setVisible(account().player.towers.size() >= 5);
    for (int slot = 1; slot <= 3; ++slot) addEquip(slot);
    uiRegisterListener(*this, {{MSG_PLAYER, [this] { refresh(); }}});
    onExit([] { settleLevels(); });
}

void CharacterMain::bind() {
    const auto tell = [this](const char* place, const char* message) {
        return [this, place, message] { showToast(get<Node>(place), getMessage(message)); };
    };
    Callbacks callbacks{{"onClickCancel", pressed([this] {
                             settleLevels({*this, [this] { close(*this); }});
                         })},
                        {"onClickChangeCharacter", pressed([this] {
                             settleLevels({*this, [this] { changeTeam(); }});
                         })},
                        {"onClickEvolveButton", pressed([this] { upgradeAll(); })},
                        {"onClickEvolveButton2", pressed([this] { advance(); })},
                        {"onClickPiecesIcon", [this] { openScreen("ItemView", mHero->csv->ID); }},
                        {"onClickPowerIcon", tell("PowerIcon1", "DamageRate")},
                        {"onClickSpeedIcon", tell("SpeedIcon1", "HealthPoint")},
                        {"onClickCritcalIcon", tell("CritcalIcon1", "CritRate")},
                        {"onClickHitRateIcon", tell("HitRateIcon1", "HitRate")},
                        {"onClickPhysicalIcon", tell("PhysicalIcon1", "ArmorClass")},
                        {"onClickMagicIcon", tell("MagicIcon1", "SpellResistance")},
                        {"onClickTowerPowerIcon", tell("TowerPowerIcon", "PlyerpowerRate")},
                        {"onClickStarIcon", tell("StarIcon", "Star")},
                        {"onClickAttackTypeIcon", [this] {
                             const bool magic = mHero->csv->AtkType == AttackType::Magic;
                             showToast(get<Node>("CCSpriteLevel"),
                                       getMessage(magic ? "Tower_Atktype1" : "Tower_Atktype"));
                         }}};
    onTeam(callbacks, [this](int slot) {
        if (mBusy) return;
        const auto greet = [this, slot] {
            playButtonSound();
            const TowerRecord& hero = *account().player.getMainTowerTeam().at(size_t(slot) - 1);
            showToast(get<Node>("Mouth"), getMessage(text("TowerDescription_", hero.csv->Prototype)));
            engine().audio.stopEffect(mVoice);
            mVoice = engine().audio.playEffect(text("music/", hero.randTowerSoliloquy()));
            if (slot != mSlot) focus(slot);
        };
        slot == mSlot ? sendLevels(greet) : settleLevels({*this, greet});
    });
    setCallbacks(callbacks);
    constexpr int FADE = 1;
    repeatWhileHeld(
        UpgradeButton, 0.25,
        [this] {
            if (!mBefore) {
                stopAction(FADE);
                clearBoosts();
                mBefore = statsOf(*mHero);
            }
            return levelUp();
        },
        [this] {
            mBefore.reset();
            run(sequence(delay(1), call([this] { clearBoosts(); })), FADE);
        });
}

void CharacterMain::openForge(const Json& argument) {
    const auto place = argument.at("slot").get<size_t>() - 1;
    const EquipRow* const before = mHero->mEquips.at(place).csv;
    if (before->targets().empty()) return;
    openOver(*this, "EquipCombineUI", argument, [this, place, before] {
        focus(mSlot);
        if (mHero->mEquips[place].csv == before) return;
        playSound("WeaponChange");
        playOnce(mEquips[place]->get<Node>("CenterNode"), "eff_ui_refresh");
    });
}

void CharacterMain::addEquip(int slot) {
    const auto gate = [this](const Gate& opens, Node& button, std::function<void()> action) {
        if (account().tollgate.getLastUnlock() < opens.level)
            return showToast(button, fillText(getMessage(opens.hint), opens.level - 1));
        sendLevels(action);
    };
    const auto& panel = mEquips[size_t(slot) - 1] = load<EquipPanel>(CCBResource::UI::CHARACTER_EQUIP);
    EquipPanel* const shown = panel.get();
    panel->setCallbacks(
        {{"onClickEquipButton", pressed([this, slot] {
              sendLevels([this, slot] { open("EquipmentUI", {{"hero", mHero->ID}, {"slot", slot}}); });
          })},
         {"onClickBotton1",
          [=, this] {
              gate(FORGE, shown->Botton1, [this, slot] { openForge({{"hero", mHero->ID}, {"slot", slot}}); });
          }},
         {"onClicksyntheticButton",
          [=, this] { gate(OIL, shown->syntheticButton, [this, slot] { showOils(*mHero, slot); }); }},
         {"onClickSkillButton", [this, shown, slot] {
              const std::string& skill = mHero->mEquips.at(size_t(slot) - 1).csv->Skill;
              showToast(shown->SkillButton, getMessage(text("TowerSkillDescription_", skill)));
          }}});
    get<Node>(text("EquipNode", slot)).add(panel);
}

void CharacterMain::focus(int slot) {
    const auto team = account().player.getMainTowerTeam();
    mSlot = std::clamp(slot, 1, int(team.size()));
    mHero = team.at(size_t(mSlot) - 1);
    for (int i = 1; i <= 5; ++i) get<Node>(text("T0", i, "HL")).setVisible(i == mSlot);
    showFigure();
    refresh();
}

void CharacterMain::begin(const Json& argument) {
    if (!argument.is_object()) return focus(argument.is_number() ? argument.get<int>() : 1);
    const auto team = account().player.getMainTowerTeam();
    const auto hero = std::ranges::find(team, argument.at("hero").get<std::string>(), &TowerRecord::ID);
    if (hero == team.end()) return focus(1);
    focus(int(hero - team.begin()) + 1);
    mForge = argument;
}

void CharacterMain::arrive() {
    if (const Json forge = std::exchange(mForge, nullptr); !forge.is_null()) return openForge(forge);
    teach();
}

void CharacterMain::teach() {
    if (mSlot == 1 && showClipOnUI(UpgradeButton, GuildHelper::needLevelUp)) return;
    if (showClipOnUI(ChangeCharacter, GuildHelper::needGuildChangeCharacter)) return;
    if (mSlot == 1 && showClipOnUI(mEquips[0]->syntheticButton, GuildHelper::needGuildEquipAddExp)) return;
    if (showClipOnUI(mEquips[0]->Botton1, GuildHelper::needGuildEquipCompose))
        focus(account().player.getComTowerIndex());
}

void CharacterMain::showFigure() {
    const auto hero = createArmature(*mHero);
    hero->play("Idle");
    put(Figure, hero);
}

void CharacterMain::refresh() {
    const TowerRow& row = *mHero->csv;
    TowerName.setText(getMessage(text("TowerName_", row.ID)));
    TowerName.setColor(nameColor(row));
    for (int i = 1; i <= 6; ++i) get<Node>(text("CharacterStar", i)).setVisible(i <= row.Level);
    CCSpriteStaff.setVisible(row.AtkType == AttackType::Magic);
    CCSpriteSword.setVisible(row.AtkType != AttackType::Magic);
    showTeam(*this);
    const bool joins = GuildHelper::needGuildChangeCharacter(); // the lesson adds the fifth
    get<Node>("TowerNode5").setVisible(!joins);
    if (joins) get<Node>("UpgradeT05").setVisible(false);
    glow(ChangeNode, account().player.hasNewTower, "eff_ui_main_Upgrade02");
    for (int slot = 1; slot <= 3; ++slot) mEquips[size_t(slot) - 1]->show(*mHero, slot);
    const auto piece = showTowerPieceIcon(row.UpgradeMaterial);
    piece->setScale(0.5f);
    put(MaterialNode, piece);
    const int held = account().player.getTowerPieceCount(row.UpgradeMaterial),
              needed = row.UpgradeMaterialNumbers ? row.UpgradeMaterialNumbers : 100;
    BlueBarT.setText(text(held, "/", needed));
    mPieces->get<ProgressTimer>("ProgressBar_1")
        .setPercentage(std::min(100.f, 100 * float(held) / float(needed)));
    showStats();
    refreshLevelUp();
    refreshAdvance();
}

void CharacterMain::showStats() {
    const Stats stats = statsOf(*mHero);
    for (size_t i = 0; i < STATS.size(); ++i) {
        get<Label>(STATS[i]).setText(text(int(stats[i])));
        if (mBefore && stats[i] > (*mBefore)[i])
            get<Label>(text("StatusBoost", i + 1)).setText(text("+", int(stats[i]) - int((*mBefore)[i])));
    }
    CharacterLevel.setText(text(mHero->upgradeLevel));
    RolePower.setText(text(int(mHero->battlePower())));
    CCLabelPower.setText(text(int(account().player.battlePower())));
}

void CharacterMain::clearBoosts() {
    for (size_t i = 1; i <= STATS.size(); ++i) get<Label>(text("StatusBoost", i)).setText("");
}

void CharacterMain::refreshLevelUp() {
    const UpgradeCheck check = mHero->canUpgrade(account().player.mGold);
    const bool full = check == UpgradeCheck::FullLevel;
    for (Node* part : std::array<Node*, 3>{&Gold, &UPbg, &UpgradeGold}) part->setVisible(!full);
    FullScale.setVisible(full);
    UpgradeButton.setEnabled(!full);
    UpgradeGold.setColor(check == UpgradeCheck::TooLittleGold ? RED : mPlain);
    if (!full) UpgradeGold.setText(text(getUpgradeCost(mHero->upgradeLevel)));
    glow(oButtonNode, check == UpgradeCheck::Possible, "eff_ui_light02");
}

void CharacterMain::refreshAdvance() {
    const AdvanceCheck check = mHero->canAdvance();
    const bool last = check == AdvanceCheck::LastStep;
    EvolveButton.setEnabled(!last);
    advanced.setVisible(!last);
    FullOrder.setVisible(last);
    glow(EvolveNode, check == AdvanceCheck::Possible, "eff_ui_light");
}

// --- Raising ---

bool CharacterMain::levelUp() {
    if (mBusy) return false;
    const PlayerData& player = account().player;
    const UpgradeCheck check = mHero->canUpgrade(player.mGold);
    if (mHero->upgradeLevel >= player.mLevel) {
        const bool full = check == UpgradeCheck::FullLevel;
        showToast(UpgradeButton, getMessage(full ? "HintCharacterFullLevel1" : "HintCharacterUpgrade"));
        return false;
    }
    if (check == UpgradeCheck::TooLittleGold) {
        sendLevels([this] {
            showMessageConfirmCancel("HintInsufficientGold_2", {*this, [this] { offerGold(); }});
        });
        return false;
    }
    playSound("LevelUp");
    const bool lesson = GuildHelper::needLevelUp();
    const std::string id = mHero->ID;
    account().unsentLevels.buy(
        {.raise = [id](int levels) { account().player.towers.at(id).upgradeLevel += levels; },
         .request = [id](int levels, const OnReply& done) { server().characterUpgrade(id, levels, done); }},
        getUpgradeCost(mHero->upgradeLevel));
    playOnce(Figure, "eff_ui_upgrade");
    if (lesson) {
        GuildHelper::setTollgateId(Lessons::LevelUp);
        teach();
    }
    return !lesson;
}

void CharacterMain::offerGold() {
    isEmbedded() ? showAddGoldConfirm() : void(openScreen("ShopUI", ShopTab::Gold));
}

void CharacterMain::change(const std::function<void(const OnReply&)>& request, const char* sound,
                           std::function<void()> celebrate) {
    mBusy = true;
    const auto done = [this, sound, celebrate = std::move(celebrate)] {
        playSound(sound);
        showFigure();
        celebrate();
    };
    request(accepted({*this, done}, {*this, [this] { mBusy = false; }}));
}

void CharacterMain::upgradeAll() {
    if (mBusy) return;
    sendLevels([this] {
        std::vector<size_t> better; // slots for which the bag holds something
        for (const int slot : {1, 2, 3})
            if (mHero->getBestEquip(slot)) better.push_back(size_t(slot));
        const UpgradeCheck check = mHero->canUpgrade(account().player.mGold);
        if (better.empty() && check != UpgradeCheck::Possible)
            return showMessageConfirm(check == UpgradeCheck::TooLittleGold ? "HintInsufficientGold"
                                      : check == UpgradeCheck::FullLevel   ? "HintCharacterFullLevel1"
                                                                           : "HintCharacterUpgrade");
        change([this](const OnReply& done) { server().CharacterAutoUpgrade1(mHero->ID, done); }, "LevelUp",
               [this, better, check] {
                   for (const size_t slot : better)
                       playOnce(mEquips[slot - 1]->EqupIcon, "eff_ui_Upgrade_righticon");
                   if (check == UpgradeCheck::Possible && !better.empty()) playOnce(Figure, "eff_ui_upgrade");
               });
    });
}

void CharacterMain::advance() {
    if (mBusy) return;
    sendLevels([this] {
        if (mHero->canAdvance() == AdvanceCheck::Possible)
            change([this](const OnReply& done) { server().characterAdvance(mHero->ID, done); }, "Upgrade",
                   [this] { playOnce(Figure, "eff_ui_transformation")->setScale(2.5f); });
        else if (MaterialNode.children().size() == 1)
            playOnce(MaterialNode, "eff_Advanced_MaterialInsufficient_words");
    });
}
}

Screen makeCharacterMainUI() {
    return {.show = [](const Json& argument) -> Ref<Node> {
                const auto screen = load<CharacterMain>(CCBResource::UI::CHARACTER_MAIN);
                screen->begin(argument);
                return screen;
            },
            .afterShowUI = [](Node& screen) { dynamic_cast<CharacterMain&>(screen).arrive(); }};
}
