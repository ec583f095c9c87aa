#include "src/screens/AllScreens.h"

#include "engine/EditBox.h"
#include "src/account/DeviceSettings.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameScene.h"
#include "src/common/BackToLogin.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Global.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/common/RewardBox.h"
#include "src/common/TipsLayer.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"
#include "tables/Rules.h"

namespace {
enum Tab { Settings = 1, Help, Notices, About };

// --- Settings ---

void exchangeCode(const std::string& code) {
    if (code.empty()) return;
    server().exchangeCDKey(code, accepted([](const Json& reply) {
                               server().logEvent(Behavior::ClickCDKEYGet);
                               struct Gift {
                                   int type = field("type"), count = field("count", 1);
                                   std::string id = field("id", "");
                               };
                               const auto package = reply.find("package");
                               if (package == reply.end()) return;
                               Prizes prizes;
                               for (const Json& entry : *package) {
                                   account().apply(entry); // a hero brings himself along
                                   const auto gift = read<Gift>(entry);
                                   for (const Prize& prize :
                                        prizesOf(&PrizeCodes::gift, gift.type, gift.id, gift.count))
                                       prizes.push_back(prize);
                               }
                               showPrizes(prizes);
                           }));
}

Ref<Node> makeSettings(const Layout&) {
    server().logEvent(Behavior::ClickSettingPage);
    // Parts of the first two rows are named for what a touch does, those of the third for what is.
    const auto show = [](Layout& tab, Setting setting) {
        const int row = int(setting) + 1;
        const bool on = isOn(setting) == (setting == Setting::Notifications);
        tab.get<Node>(text("On", row)).setVisible(on);
        tab.get<Node>(text("Off", row)).setVisible(!on);
    };
    const auto switching = [show](Setting setting, Behavior event) {
        return pressed([=](Layout& tab) {
            toggle(setting);
            show(tab, setting);
            server().logEvent(event, int(isOn(setting)));
        });
    };
    const auto tab =
        load(CCBResource::UI::OPTION,
             {{"onClickActiveButton1", switching(Setting::Sound, Behavior::ClickSettingTab)},
              {"onClickActiveButton2", switching(Setting::Music, Behavior::ClickSoundBtn)},
              {"onClickActiveButton4", switching(Setting::Notifications, Behavior::ClickEnergyNotifyBtn)},
              {"onClickActiveButton5", pressed([] {
                   engine().device.platformLogout();
                   engine().director.replace(createLoginScene());
               })},
              {"onClickActiveButton6",
               pressed([](Layout& shown) { exchangeCode(cleanText(shown.get<EditBox>("Code").text())); },
                       Behavior::ClickInputCDKEY)}});
    for (const Setting setting : {Setting::Sound, Setting::Music, Setting::Notifications})
        show(*tab, setting);
    tab->get<Label>("Information_Text").setText(account().player.playerName);
    tab->get<Label>("PlayerID").setText(text("ID ", server().Uin));
    tab->get<Node>("Node6").setVisible(config().CDKey);
    return tab;
}

// --- Help ---

struct HelpTab : Layout {
    HelpTab() {
        for (int n = 1; Node* const caption = find(text("TTF", n)); ++n)
            dynamic_cast<Label&>(*caption).setText(getMessage(text("HintUiOpition_Help_", n)));
        // The arrows count as each other.
        setCallbacks({{"onClickLeft", [this] { turn(-1, Behavior::ClickNextHelpPage); }},
                      {"onClickRight", [this] { turn(1, Behavior::ClickBeforeHelpPage); }},
                      {"onClickDetail", [] {
                           if (!config().MoreInfo.empty()) engine().device.openUrl(config().MoreInfo);
                       }}});
        onSwipe(*this, [this](int way) {
            turn(way, way > 0 ? Behavior::ClickNextHelpPage : Behavior::ClickBeforeHelpPage);
        });
        show();
    }

private:
    void turn(int way, Behavior event) {
        if (!mPages.turn(way)) return;
        server().logEvent(event);
        show();
    }
    void show() {
        mPages.show(*this);
        for (int page = 1; page <= 8; ++page)
            get<Node>(text("PictureNode", page)).setVisible(page == mPages.page());
    }

    Pager mPages{config().AllowLink ? 8 : 7, 1}; ///< the last one leads out of the game
};

Ref<Node> makeHelp(const Layout&) {
    server().logEvent(Behavior::ClickHelpTab);
    return load<HelpTab>(CCBResource::UI::OPTION_HELP);
}

// --- Notices ---

constexpr Color BROWN{90, 52, 19}, PALE{138, 90, 43};

struct Notice {
    std::string id = field("id", ""), title = field("title", ""), pic_url = field("pic_url", "");
    std::string detail = field("detail", ""), sign = field("sign", ""), date = field("date", "");
};

/// Files by notice: engine().own<NoticePictures>().
struct NoticePictures : std::map<std::string, std::string> {};

/// Shows it as soon as it is there; each is fetched once.
void fetchPicture(const Ref<Node>& box, const Notice& notice) {
    auto& files = engine().own<NoticePictures>();
    if (const auto known = files.find(notice.id); known != files.end())
        return fillItemIcon(*box, make<Sprite>(known->second));
    engine().http.getPicture(notice.pic_url,
                             [&files, box = Weak(box), id = notice.id](const std::string& file) {
                                 if (file.empty()) return;
                                 files[id] = file;
                                 if (box) fillItemIcon(*box.get(), make<Sprite>(file));
                             });
}

/// A card as high as what it tells.
Ref<Node> makeCard(const Notice& notice, float width) {
    constexpr float EDGE = 24, GAP = 12;
    const auto card = make<NineSlice>("row.png");
    card->setAnchor({});
    float top = -EDGE; // until the height is known
    const auto put = [&](const Ref<Node>& part, float side) {
        part->setAnchor({side, 1});
        part->setPosition(EDGE + side * (width - 2 * EDGE), top);
        card->add(part);
        top -= part->size().height + GAP;
    };
    const auto write = [&](const std::string& words, float size, Color color, float side) {
        if (words.empty()) return;
        const auto label = make<Label>(words, size);
        label->setMaxWidth(width - 2 * EDGE);
        label->setColor(color);
        put(label, side);
    };
    write(notice.title, 25, BROWN, 0.5f);
    if (!notice.pic_url.empty()) {
        const auto box = make<Node>();
        box->setSize({width - 2 * EDGE, 200});
        put(box, 0.5f);
        fetchPicture(box, notice);
    }
    write(notice.detail, 20, BROWN, 0);
    write(notice.sign, 20, PALE, 1);
    write(notice.date, 20, PALE, 1);
    const float height = EDGE - GAP - top;
    for (const auto& part : card->children()) part->setPosition(part->position() + Point{0, height});
    card->setSize({width, height});
    return card;
}

Ref<Node> makeNotices(const Layout& screen) {
    server().logEvent(Behavior::ClickNoticePage);
    const auto place = make<Node>();
    place->setSize({568, 600});
    place->setAnchor({0.5f, 0.5f});
    const auto show = [&screen, place = place.get()](const Reply& reply) {
        const Size size = place->size();
        std::vector<ListEntry> cards;
        if (reply)
            for (const Json& notice : reply.data.value("notice_info", Json::array())) {
                const auto card = makeCard(read<Notice>(notice), size.width);
                cards.push_back({card->size().height + 12, [card] { return card; }});
            }
        if (!cards.empty()) return void(fillPanel(screen, *place, std::move(cards)));
        const auto note = make<Label>(getMessage(reply ? "MailNoNews" : reply.error), 26);
        note->setColor(PALE);
        note->setMaxWidth(size.width * 0.8f);
        note->setPosition(size.width / 2, size.height / 2);
        place->add(note);
    };
    server().getNotice({*place, show});
    return place;
}

// --- About ---

/// As much as the server takes of what has been typed.
std::string feedbackOf(const EditBox& entry) { return shorten(cleanText(entry.text()), LONGEST_FEEDBACK); }

void sendFeedback(Layout& dialog) {
    const std::string feedback = feedbackOf(dialog.get<EditBox>("Entry"));
    if (feedback.empty()) return;
    server().sendFeedback(feedback, accepted({dialog, [&dialog] {
                                                  close(dialog);
                                                  showMessageConfirm("FeedbackOK");
                                              }}));
}

void openFeedback() {
    const auto box = load(CCBResource::UI::FEED_BACK,
                          {{"onClickCancel", closing(Behavior::ClickConcelFeedback)},
                           {"onClickConfirm", pressed(sendFeedback, Behavior::ClickSendFeedBack)}});
    // The entry has one line only, so it stays out of sight and the label shows what is typed.
    Label& shown = box->get<Label>("Textbox");
    shown.setText(getMessage("HintInputMessageHere"));
    box->get<EditBox>("Entry").onEvent([&shown](EditBox& entry, EditBox::Event event) {
        const bool waits = entry.text().empty() && event == EditBox::Event::End;
        shown.setText(waits ? getMessage("HintInputMessageHere") : feedbackOf(entry));
    });
    box->setPosition(Global::centerPoint() + Point{0, 60});
    TipsLayer::create(box);
}

Ref<Node> makeAbout(const Layout&) {
    server().logEvent(Behavior::ClickAboutTab);
    const auto opening = [](std::string Config::*address) {
        return [address] {
            if (!(config().*address).empty()) engine().device.openUrl(config().*address);
        };
    };
    const auto tab = load(
        CCBResource::UI::OPTION_ABOUT2,
        {{"onClickFeedbackButtonRed", pressed(openFeedback)},
         {"onClickFeedbackButton1", pressed([] { GameScene::showComic(1); }, Behavior::ClickBackgroundStory)},
         {"onClickFeedbackButton2", pressed(opening(&Config::UserAgreement), Behavior::ClickUserAgreement)},
         {"onClickFeedbackButton3", pressed(opening(&Config::Weibo))},
         {"onClickFeedbackButton4",
          pressed([] { engine().device.platformShowCenter(); }, Behavior::ClickPlatformInfo)}});
    for (const auto& [label, words] :
         {std::pair{"VersionLabel", getMessage("Version_s_Name")},
          {"ProducersLabel", getMessage("Producers_s_Name")},
          {"IssuerLabel", getMessage("Issuer_s_Name")},
          {"Version", text(engine().device.AppVersion(), '.', config().MinorVersion)},
          {"Producers", getMessage("operator")},
          {"Issuer", getMessage("developers")},
          {"TTF2", config().PlatformCenter}})
        tab->get<Label>(label).setText(words);
    tab->get<Node>("VisibleNode").setVisible(config().AllowLink);
    tab->get<Node>("Node2").setVisible(!config().PlatformCenter.empty());
    return tab;
}

// --- The frame ---

struct OptionMain : Layout {
    bool mAfterLogin = false;

    OptionMain() {
        Callbacks callbacks{{"onClickCancel", pressed([this] { leave(); }, Behavior::CloseSettingPage)}};
        onTabs(callbacks, "T0", About, [this](int tab) { show(tab); });
        setCallbacks(callbacks);
    }
    void show(int tab) {
        showTab(*this, "T0", tab);
        static constexpr std::array MAKERS{makeSettings, makeHelp, makeNotices, makeAbout};
        fitPanel(*this, Content, Content.size().height);
        put(Content, MAKERS.at(size_t(tab) - 1)(*this));
    }

private:
    Node& Content = member("Node1");

    void leave() {
        const bool rewarded = mAfterLogin && account().player.getSignInItemNumber() > 0;
        rewarded ? MainUI::showUI("RewardUI", RewardTab::Login, {}, true) : close(*this);
    }
};
}

Screen makeOptionUI() {
    return {.show = [](const Json& afterLogin) -> Ref<Node> {
        const auto screen = load<OptionMain>(CCBResource::UI::OPTION_MAIN);
        screen->mAfterLogin = afterLogin == true;
        screen->show(screen->mAfterLogin ? Notices : Settings);
        return screen;
    }};
}
