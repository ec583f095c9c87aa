#include "src/screens/MainUI.h"

#include "base/Json.h"
#include "src/account/GuildHelper.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/BackKey.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/Global.h"
#include "src/common/GuildClipLayer.h"
#include "src/common/LoadingScene.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "src/net/Endpoints.h"
#include "src/screens/EquipCombineUI.h"
#include "src/screens/Gains.h"
#include "src/screens/Purchase.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Unlocks.h"

namespace {
constexpr auto HOME = "HomeUI";

/// The menu, if it is the scene in front.
MainUI* menu() { return dynamic_cast<MainUI*>(&engine().director.scene()); }

Ref<Action> popIn(std::function<void()> done) {
    return sequence(scaleTo(0.02, 0.08f), scaleTo(0.23, 1.05f, 1.06f), scaleTo(0.07, 0.98f, 0.97f),
                    scaleTo(0.07, 1.01f, 1.02f), scaleTo(0.06, 1), call([done = std::move(done)] {
                        if (done) done();
                    }));
}

void showNumber(Node& badge, Label& label, int number) {
    badge.setVisible(number > 0);
    label.setVisible(number > 0);
    label.setText(text(number));
}

Callback buying(ShopTab tab, Behavior event) {
    return pressed([tab] { MainUI::showUI("ShopUI", tab); }, event);
}
}

Callback showing(const char* screen) {
    return pressed([screen] { MainUI::showUI(screen); });
}

// --- Screens ---

void MainUI::show(const std::string& screen, const Json& argument) {
    engine().own<LeftForge>() = {};
    const Ref<MainUI> menu = new MainUI();
    LoadingScene::start(menu, [=, menu = menu.get()] {
        menu->build();
        if (screen == HOME && std::exchange(account().beginsWithNotices, false))
            return menu->switchTo("OptionUI", true, {}, false);
        showUI(screens().contains(screen) ? screen : HOME, argument);
    });
}

void MainUI::showUI(const std::string& name, const Json& argument, std::function<void()> after,
                    bool noAnimation) {
    MainUI* const main = menu();
    if (!main) return;
    if (name == main->mShowUI) { // another tab of it, at most
        if (!argument.is_null()) main->switchTo(name, argument, after, false);
        return;
    }
    const Screen* const screen = findScreen(name);
    if (!screen) return;
    const Late<> goOn{*main, [=] { main->switchTo(name, argument, after, !noAnimation); }};
    if (name == HOME && main->mPanel) {
        main->mPanel->setTouchable(false);
        main->mPanel->run(sequence(scaleTo(0.05, 1.05f), scaleTo(0.1, 0), call(goOn)));
    } else if (screen->beforeShowUI)
        screen->beforeShowUI(goOn);
    else
        goOn();
}

void MainUI::hide() {
    if (mHome) mHome->setVisible(false);
    if (mPanel) mPanel->remove();
    mPanel = nullptr;
    mShowUI = "";
}

void MainUI::switchTo(const std::string& name, const Json& argument, std::function<void()> after,
                      bool popsIn) {
    hide();
    mShowUI = name;
    mUI->MainTab.setVisible(name == HOME);
    const Screen& screen = screens().at(name);
    if (name == HOME) {
        if (!mHome) mUI->TabNode.add(mHome = screen.show(argument));
        mHome->setVisible(true);
        showTeam(); // other screens may have changed it
        account().player.mUpdateFlag = true;
    } else {
        mUI->TabNode.add(mPanel = screen.show(argument));
        // One that is no higher on tall phones hangs below the header.
        mPanel->setPosition(0, (size().height - mPanel->size().height) / 2);
    }
    if (mPanel && popsIn) {
        mPanel->setScale(0);
        if (screen.afterShowUI) after = [=, panel = mPanel.get()] { screen.afterShowUI(*panel); };
        mPanel->run(popIn(after));
    } else if (after) {
        after();
    }
    refreshBadges();
}

bool showClipOnUI(const Node& node, std::function<bool()> isDue) {
    if (!isDue()) return false;
    auto& shown = engine().own<Weak<GuildClipLayer>>();
    if (shown) shown->remove();
    const auto light = make<GuildClipLayer>(0.6f);
    light->setClipUI(node);
    light->onTap([light = light.get()] { light->remove(); });
    light->onUpdate([light = light.get(), node = Weak(&node), isDue = std::move(isDue)](double) {
        if (!node || !node->onStage() || !isDue()) light->remove();
    });
    engine().director.scene().add(light, 1001);
    shown = light;
    return true;
}

// --- What always shows ---

MainUI::MainUI() {
    setSize(engine().window());
    onKey(goBackByKey);
}

void MainUI::build() {
    buildHeader();
    buildBottom();
    mUI->setPosition(Global::centerPoint());
    add(mUI);
    const auto refresh = [this] {
        refreshBadges();
        const bool joined = mUI->Team.children().size() != account().player.getUnlockedSlots();
        if (joined && mShowUI == HOME) showTeam();
    };
    uiRegisterListener(*mUI, {{MSG_PLAYER, refresh},
                              {MSG_MAIL, [this] { refreshMail(); }},
                              {MSG_ENERGY, [this] { showEnergy(); }}});
    for (const char* pack : ShopData::STARTER_PACKS)
        uiRegisterListener(*mUI, {{MSG_SHOP_HIDE + std::string(pack), [this] { hideNovicePacks(); }}});
    countDown();
    mUI->every(1, [this](double) { countDown(); });
    playMusic("music/Main_BGM.mp3");
    account().mail.sync();
}

void MainUI::buildHeader() {
    mUI = load<Header>(CCBResource::UI::MAIN,
                       {{"onClickAddDynamicButton", pressed(showAddDynamicConfirm)},
                        {"onClickAddGoldButton", buying(ShopTab::Gold, Behavior::BuyGoldCoin)},
                        {"onClickAddDiamondButton", buying(ShopTab::Diamonds, Behavior::BuyDiamond)},
                        {"onClickChoose8", tellingStamina("Choose8", "HintRecover")}});
    showPlayer(*mUI, HeadStyle::MainMenu);
    mUI->keep();

    const auto leadTo = [](const char* screen) { return [screen] { showUI(screen); }; };
    addShortcut(mUI->xunbao, "eff_ui_Interface_Geocaching", leadTo("TreasureUI"));
    addShortcut(mUI->CCNodeShop, "eff_ui_Interface_Shop", leadTo("ShopUI"));
    addShortcut(mUI->xianshichuxiao, "eff_ui_Interface_Shop_temporary", leadTo("ShopTimerUI"));
    mPacks = &addShortcut(mUI->libao, "eff_ui_Interface_Geocaching02", [] { openScreen("NovicePacksUI"); });
    mEnergy = &addShortcut(mUI->tili, "eff_ui_Interface_Physical", {});
    mEnergy->onMovement([this](Armature& shortcut, Movement movement, const std::string& animation) {
        if (movement != Movement::Complete || animation != "claim") return;
        mClaiming = false;
        shortcut.play(0);
    });
    showEnergy();
    hideNovicePacks();
    if (account().tollgate.getLastUnlock() >= OPENS_TREASURE) return;
    mUI->xunbao.setVisible(false);
    mUI->tili.setPosition(mUI->xunbao.position());
}

void MainUI::buildBottom() {
    const auto tellWhen = [](Layout& bottom) {
        showToast(bottom.get<Node>("BagClosed"), fillText(getMessage("HintUnlockBag"), OPENS_BAG - 1));
    };
    mBottom = load<Bottom>(CCBResource::UI::BOTTOM, {{"onClickCharacter", showing("CharacterMainUI")},
                                                     {"onClickAtlas", showing("HandbookUI")},
                                                     {"onClickBag", showing("DepotBagUI")},
                                                     {"onClickBagClosed", tellWhen},
                                                     {"onClickMail", showing("MailUI")},
                                                     {"onClickSetting", showing("OptionUI")},
                                                     {"onClickReward", showing("RewardUI")}});
    const bool open = account().tollgate.getLastUnlock() >= OPENS_BAG;
    mBottom->BagBTN.setEnabled(open);
    mBottom->BagBTN.setOpacity(open ? 255 : 120);
    mBottom->get<Node>("BagClosed").setVisible(!open);
    mUI->BottomNode.add(mBottom);
    refreshBadges();
    refreshMail();
}

void MainUI::showTeam() {
    mUI->Team.removeChildren();
    const auto team = account().player.getMainTowerTeam();
    for (size_t i = 0; i < team.size(); ++i) {
        // In an arc, which keeps the outer ones below the shortcuts.
        const float place = float(i) - float(team.size() - 1) / 2, low = 19 * place * place;
        const auto figure = createArmature(*team[i]);
        figure->setPosition(place * 116, -low);
        figure->play("Idle");
        mUI->Team.add(figure, low);
    }
}

// --- Shortcuts ---

Armature& MainUI::addShortcut(Node& place, const char* name, std::function<void()> action) {
    const auto shortcut = playLoop(place, name);
    shortcut->setZ(-1);
    const auto button = make<Button>("", Size{84, 84});
    button->onClick([this, shortcut = shortcut.get(), action = std::move(action)] {
        if (std::exchange(mPressed, true)) return;
        playButtonSound();
        action ? press(*shortcut, action) : claimEnergy();
    });
    place.add(button);
    return *shortcut;
}

void MainUI::openTreasure() {
    Node &treasure = mUI->xunbao, &energy = mUI->tili;
    const Point own = energy.position();
    energy.setPosition(treasure.position());
    energy.run(::moveTo(0.4, own));
    treasure.setOpacity(0);
    treasure.run(sequence(delay(0.4), fadeIn(0.5), call([&treasure] {
                              engine().audio.playEffect("music/sound_Unlock1.mp3");
                              showClipOnUI(treasure, GuildHelper::needGuildTreasure);
                          })));
}

void MainUI::press(Armature& shortcut, const std::function<void()>& action) {
    shortcut.onMovement([this, action](Armature& pressed, Movement movement, const std::string&) {
        if (movement != Movement::Complete) return;
        pressed.play(0);
        mPressed = false;
        if (pressed.shown()) action(); // else the player has gone elsewhere meanwhile
    });
    shortcut.play(1);
}

void MainUI::claimEnergy() {
    if (!account().player.mDailyEnergyFlag) {
        mPressed = false;
        std::vector<std::string> times;
        for (const int line : {1, 2, 3, 4}) times.push_back(getMessage(text("HintNoEnergy", line)));
        return showMessageWithMultiLine(times);
    }
    server().logEvent(Behavior::getDailyEnergy);
    const auto claimed = [this](const Json& reply) {
        mClaiming = true;
        mEnergy->play(2);
        showGain({{"strength", read<int>(reply.at("energy"))}}, mUI->tili.toWindow({90, 0}));
    };
    server().getDailyEnergy(accepted({*this, claimed}, {*this, [this] { mPressed = false; }}));
}

void MainUI::showEnergy() {
    if (!mClaiming) mEnergy->play(account().player.mDailyEnergyFlag ? 1 : 0);
}

void MainUI::fetchDailyEnergy() { server().getUserInfo({"daily_energy"}, applied({})); }

void MainUI::countDown() {
    const PlayerData& player = account().player;
    const int64_t left = player.mSyncTimeDailyEnergy - engine().clock.seconds();
    Label& label = mUI->DynamicRewardRedLabel;
    label.setVisible(left >= 0 && !player.mDailyEnergyFlag);
    label.setText(text(left / 3600, ':', padded(left / 60 % 60, 2), ':', padded(left % 60, 2)));
    if (left < 0 && std::exchange(mFetched, player.mSyncTimeDailyEnergy) != player.mSyncTimeDailyEnergy)
        fetchDailyEnergy();
}

void MainUI::hideNovicePacks() {
    const ShopData& shop = account().shop;
    if (config().HideNovice || shop.finishBuyPacks()) {
        mUI->libao.setVisible(false);
        return mUI->xianshichuxiao.setPosition(mUI->libao.position().x, mUI->xianshichuxiao.position().y);
    }
    static constexpr std::array PICTURES{"NmainNovicePacks_T.png", "NmainHeroPacks_T.png",
                                         "NmainEnjoyPacks_T.png"};
    const int pack = shop.buyPlayerGoods().first;
    if (!pack) return;
    for (const char* bone : {"Layer2", "Layer4"})
        mPacks->bone(bone).setSkin(0, PICTURES.at(size_t(pack - 1)));
}

// --- Badges ---

void MainUI::refreshBadges() {
    const PlayerData& player = account().player;
    showNumber(mBottom->TipReward, mBottom->TipRewardNumber, player.getRewardNumber());
    mBottom->TipAtlas.setVisible(player.canComposeTower());
    mBottom->TipCharacter.setVisible(player.hasNewTower && player.getUnlockedSlots() >= 5);
    const auto canGrow = [&](const TowerRecord* hero) { return hero->canUpgradeORAdvanced(player.mGold); };
    glow(mBottom->CharacterEffectNode, std::ranges::any_of(player.getMainTowerTeam(), canGrow),
         "eff_ui_main_Upgrade");
}

void MainUI::refreshMail() {
    showNumber(mBottom->TipMail, mBottom->TipMailNumber, account().mail.newMailNumber());
}
