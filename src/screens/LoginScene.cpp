#include "src/screens/LoginScene.h"

#include "engine/Layout.h"
#include "src/account/DeviceSettings.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BattleFlow.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/BackKey.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/DiskTrouble.h"
#include "src/common/Global.h"
#include "src/common/LoadingScene.h"
#include "src/common/MessageBox.h"
#include "src/common/Module.h"
#include "src/common/ResourceManager.h"
#include "src/common/Sounds.h"
#include "src/net/Endpoints.h"
#include "src/screens/ActivityStageUI.h"
#include "src/screens/CreateUserUI.h"
#include "src/screens/MainUI.h"
#include "src/screens/NativeHandler.h"
#include "src/screens/Purchase.h"
#include "src/screens/UserAgreementUI.h"

struct LoginScene::Buttons : Layout {
    Node& ConfirmButton = member("ConfirmButton");   ///< for guests
    Node& FackbookButton = member("FackbookButton"); ///< for the players of a platform,
    Node& PlatformName = member("PlatformName");     ///< with its caption
    Node& ExtraButton = member("ExtraButton");       ///< for those of a second one,
    Node& PlatformNameExtra = member("PlatformNameExtra");
    Node& OSLogin_T = member("OSLogin_T"); ///< which has another caption when it is the only one
    Node& UpdateNode = member("UpdateNode");
    ProgressTimer& UpdateBar = member("UpdateBar");
    Label& Percent = member("Percent");
    Node& Later = member("Later"); ///< as long as the update is on its way

    void hideButtons() {
        for (Node* button : {&ConfirmButton, &FackbookButton, &ExtraButton}) button->setVisible(false);
    }
    void showProgress(int percent) {
        UpdateBar.setPercentage(float(percent));
        Percent.setText(text(percent, '%'));
        Later.setVisible(percent < 100);
    }
};

namespace {
void setCaption(Node& place, const std::string& caption, bool outlined) {
    place.removeChildren();
    const auto label = make<Label>(caption, 30);
    if (outlined) label->setOutline({20, 62, 100}, 2);
    place.add(label);
    place.setVisible(true);
}

/// What the game server says of a player who logs in, besides the account.
struct Welcome {
    bool new_user = field("new_user", false);
    std::string rand_name = field("rand_name", "");
    int rand_icon = field("rand_icon", 0);
};
}

Ref<LoginScene> LoginScene::create() {
    server().logOut();
    engine().device.platformRegisterCallback(hearPlatform);
    applyVolumes();
    playMusic("music/Main_BGM.mp3");
    return new LoginScene();
}

LoginScene::LoginScene() {
    setSize(engine().window());
    onKey(goBackByKey);
    if (engine().store.getInteger("firstLogin"))
        onEnter([this] { login(); });
    else
        UserAgreementUI::show(*this, [this] {
            engine().store.set("firstLogin", 1);
            login();
        });
}

void LoginScene::login() {
    const auto logInBy = [](void (Device::*platformLogin)()) {
        return pressed([=] {
            server().showConnecting(); // until the platform answers
            (engine().device.*platformLogin)();
        });
    };
    const auto asGuest = [this] { server().Login({*this, [this](const Reply& reply) { enter(reply); }}); };
    mButtons = load<Buttons>(CCBResource::UI::LOGIN, {{"onClickGamecenter", pressed(asGuest)},
                                                      {"onClickFacebook", logInBy(&Device::platformLogin)},
                                                      {"onClickExtra", logInBy(&Device::platformLoginOS)},
                                                      {"onClickLater", pressed([this] { skipUpdate(); })}});
    mButtons->hideButtons();
    mButtons->UpdateNode.setVisible(false);
    mButtons->setPosition(Global::centerPoint());
    add(mButtons);

    checkVersion();
}

void LoginScene::checkVersion() {
    const auto decide = [this](bool isNew) {
        server().removeConnecting();
        isNew ? showMessageConfirm("HintHasUpdate", {*this, [this] { update(); }}) : showButtons();
    };
    const auto hear = [=, this](const Reply& reply) {
        if (!reply) return showMessageConfirm(reply.error, {*this, [this] { checkVersion(); }});
        struct Version {
            int code = field("code", 0);
            std::string base_url = field("base_url", ""), packname = field("packname", "");
        };
        const auto version = read<Version>(reply.data);
        mCode = version.code;
        server().showConnecting();
        ResourceManager::checkUpdate(version.base_url, version.packname, {*this, decide});
    };
    server().checkDevice({*this, hear});
}

void LoginScene::update() {
    mButtons->showProgress(0);
    mButtons->UpdateNode.setVisible(true);
    const auto end = [this](bool ok) {
        if (!ok) return offerToSkip();
        Module::readData();
        engine().director.replace(create()); // in its new looks
    };
    ResourceManager::update({*this, [this](int percent) { mButtons->showProgress(percent); }}, {*this, end});
}

/// An update that comes slowly, or not at all, must not keep the player from playing.
void LoginScene::skipUpdate() {
    ResourceManager::stopUpdate();
    mButtons->UpdateNode.setVisible(false);
    showButtons();
}

void LoginScene::offerToSkip() {
    if (++mFailures == 1) {
        const std::string trouble = diskTrouble(engine().files.writable("tmpdir"));
        return showMessageConfirm(trouble.empty() ? getMessage("HintConnectionError") : trouble,
                                  {*this, [this] { update(); }});
    }
    showMessageConfirmCancel("HintUpdateFails", {*this, [this] { update(); }},
                             {*this, [this] { skipUpdate(); }});
}

void LoginScene::showButtons() {
    NativeHandler::listen();
    const int mode = config().GuestMode;
    const bool guest = mode == 2 || (mode == 1 && mCode == 0);
    const bool platform = mode != 2 && mode != 3, second = mode == 3 || mode == 4;
    mButtons->ConfirmButton.setVisible(guest);
    mButtons->FackbookButton.setVisible(platform);
    mButtons->ExtraButton.setVisible(second);
    if (platform) setCaption(mButtons->PlatformName, config().PlatformName, !second);
    if (second && platform) setCaption(mButtons->PlatformNameExtra, config().PlatformNameExtra, false);
    mButtons->OSLogin_T.setVisible(!platform);

    if (guest + platform + second > 1) return;
    Node& only = guest      ? mButtons->ConfirmButton
                 : platform ? mButtons->FackbookButton
                            : mButtons->ExtraButton;
    only.setPosition(mButtons->size().width / 2, only.position().y);
}

void LoginScene::hearPlatform(const PlatformAccount& account) {
    if (!engine().store.getInteger("firstLogin")) return; // the agreement comes first
    const std::string known = server().thirdParty.id;
    const bool loggedIn = account.ok && !account.uid.empty();
    if (loggedIn && account.uid == known && engine().device.AppChannel() == "appstore") return;

    // A logout or another player begins anew; at the login nobody is known yet.
    Ref<LoginScene> scene = dynamic_cast<LoginScene*>(&engine().director.scene());
    if (!scene || !known.empty()) engine().director.replace(scene = create());
    server().removeConnecting();
    if (loggedIn)
        server().Login(account, {*scene, [scene = scene.get()](const Reply& reply) { scene->enter(reply); }});
}

void LoginScene::enter(const Reply& reply) {
    if (!reply) return showMessageConfirm(reply.error);
    newAccount();
    account().beginsWithNotices = true;
    account().apply(reply.data);
    // The server may know heroes that this game does not. Nobody plays without any.
    if (account().player.getMainTowerTeam().empty()) return showMessageConfirm("HintNetRequestError");
    const auto welcome = read<Welcome>(reply.data);
    if (!welcome.new_user) return loadStage();
    mButtons->hideButtons();
    CreateUserUI::show(welcome.rand_name, welcome.rand_icon, {*this, [this] { loadStage(); }});
}

void LoginScene::loadStage() {
    fetch({"stage"}, [this] { loadUser(); });
}

void LoginScene::loadUser() {
    fetch({"backpack", "mission", "achievement", "step_guide", "gift_close", "rank_reward_show", "shop",
           "lottery", "shop_url_pic", "competitive"},
          [this] {
              const Json user{
                  {"uin", server().Uin}, {"name", server().getDisplayName()}, {"ver", versionText()}};
              engine().device.setTestinUserInfo(user.dump());
              goOn();
          });
}

/// Nobody plays with half of what he has: his bag would be empty, and all lessons would begin anew.
void LoginScene::fetch(const std::vector<std::string>& parts, std::function<void()> next) {
    server().getUserInfo(parts, {*this, [=, this](const Reply& reply) {
                                     if (!reply) {
                                         showButtons();
                                         return showMessageConfirm(reply.error);
                                     }
                                     account().apply(reply.data);
                                     next();
                                 }});
}

void LoginScene::goOn() {
    openStore();
    ActivityStageUI::update();
    if (account().tollgate.getLastUnlock() <= 1) {
        account().tollgate.setTollgate(1);
        showButtons(); // the way back in, should the server refuse the battle
        return BattleFlow::normalStart();
    }
    TowerMng::load(LoadingScene::loadCCS, LoadingScene::loadPlist);
    MainUI::show();
}
