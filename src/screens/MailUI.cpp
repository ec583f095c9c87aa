#include "src/screens/MailUI.h"

#include "src/account/Account.h"
#include "src/frame/CCBResource.h"
#include "src/frame/Effects.h"
#include "src/frame/ItemIcon.h"
#include "src/frame/MessageBox.h"
#include "src/frame/RewardBox.h"
#include "src/frame/Sounds.h"
#include "src/net/Endpoints.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"

namespace {
enum Tab { SystemMails = 1, Notices };
constexpr float ROW = 124;

Ref<Node> showAttachment(const MailRecord& mail) {
    switch (mail.attach_type) {
    case MailAttachment::None: return nullptr;
    case MailAttachment::Gold: return showGoldIcon(0);
    case MailAttachment::Diamonds: return showDiamondIcon(0);
    case MailAttachment::Stamina: return showPowerIcon(0);
    default: return showItemIcon(mail.attach_id);
    }
}

struct MailPanel : Layout {
    MailPanel();

private:
    Node &List = member("List"), &NoMail = member("NoMail");
    Button& StartButton = member("StartButton");

    void choose(Tab tab);
    /// Shows the mails of the last fetch, newest first.
    void refresh();
    void fetch();
    Ref<Node> makeCell(const MailRecord& mail);

    void claim(const MailRecord& mail, Point place);
    void claimAll();
    void open(const MailRecord& notice);

    Tab mTab = SystemMails;
    Ref<ListView> mRows;
};

MailPanel::MailPanel() {
    setCallbacks({{"onClickCancel",
                   [this] {
                       server().logEvent(Behavior::CloseMailPage);
                       playButtonSound();
                       MainUI::leave(*this);
                   }},
                  {"onClickT01Button", [this] { choose(SystemMails); }},
                  {"onClickT02Button", [this] { choose(Notices); }},
                  {"onClickStartButton", [this] { claimAll(); }}});
    get<Label>("Limits").setText(getMessage("HintUiNewMail_1"));
    get<Label>("CCLabelEmpty").setText(getMessage("MailNoReceived"));
    onExit([] { account().mail.RmCallback("MailUI"); });
    refresh();
}

void MailPanel::choose(Tab tab) {
    if (tab == mTab) return;
    if (tab == SystemMails) server().logEvent(Behavior::ClickSystemMailTab, false);
    playButtonSound();
    mTab = tab;
    mRows = nullptr;
    refresh();
}

void MailPanel::refresh() {
    const MailData& data = account().mail;
    const MailLists& lists = data.GetMailData();
    for (const auto& [tab, mails] :
         {std::pair{SystemMails, &lists.system_mail}, {Notices, &lists.notice_mail}}) {
        const auto unread = std::ranges::count_if(
            *mails, [&](const MailRecord& mail) { return !data.IsMailRead(mail.mail_id); });
        get<Node>(text("TabPoint", int(tab))).setVisible(unread > 0);
        get<Label>(text("TabText", int(tab))).setText(text(unread));
    }
    showTab(*this, "T0", mTab);

    auto mails = mTab == SystemMails ? lists.system_mail : lists.notice_mail;
    std::ranges::stable_sort(mails, std::greater(), &MailRecord::mail_time);
    std::vector<ListEntry> rows;
    for (const MailRecord& mail : mails) rows.push_back({ROW, [this, mail] { return makeCell(mail); }});
    const float scrolled = mRows ? mRows->offset().y - mRows->smallestOffset().y : 0;
    mRows = fillList(List, std::move(rows));
    mRows->setOffset({0, mRows->smallestOffset().y + scrolled});
    NoMail.setVisible(mails.empty());
    StartButton.setEnabled(!mails.empty());
}

void MailPanel::fetch() {
    account().mail.AddCallback("MailUI", [self = Weak(this)] {
        if (self) self->refresh();
    });
}

Ref<Node> MailPanel::makeCell(const MailRecord& mail) {
    const bool notice = mTab == Notices, read = account().mail.IsMailRead(mail.mail_id);
    const auto cell = load(CCBResource::UI::MAIL_TAB);
    cell->setCallbacks({{"onClickReceiveButton",
                         [this, mail, cell = cell.get()] {
                             claim(mail, cell->toWindow({84, ROW / 2}));
                         }},
                        {"onClickItemButton", [this, mail] { open(mail); }}});
    cell->get<Label>("name").setText(getMessage("MailResource"));
    cell->get<Label>("text").setText(mail.title);
    cell->get<Label>("time").setText(getMailAge(engine().clock.seconds() - mail.mail_time));
    cell->get<Node>("ReceiveButton").setVisible(!notice);
    cell->get<Node>("ItemButton").setVisible(notice);
    cell->get<Node>("Unread").setVisible(notice && !read);
    const auto icon = showAttachment(mail);
    cell->get<Node>("Attachment").setVisible(bool(icon));
    if (icon) cell->get<Node>("ButtonNode").add(icon);
    cell->get<Label>("Quantity").setText(text("x", mail.attach_count));
    return cell;
}

void MailPanel::claim(const MailRecord& mail, Point place) {
    server().logEvent(Behavior::ClickAttachMailGet);
    playButtonSound();
    server().GetMailAttach(mail.mail_id, [self = Ref(this), mail, place](const Reply& reply) {
        if (!reply) return showMessageConfirmWithID(reply.error);
        account().apply(reply.data);
        self->fetch();
        const auto icon = showAttachment(mail);
        if (!icon) return;
        const auto gain = loadEffect("ccbUI/RewardDailytast_Tower");
        gain->get<Label>("MoneyTTF").setText(text("+", mail.attach_count));
        icon->setScale(2);
        gain->get<Node>("TowerNode").add(icon);
        gain->setPosition(self->fromWindow(place));
        self->add(gain, 777);
    });
}

void MailPanel::claimAll() {
    server().logEvent(Behavior::ClickGetAllAttach);
    playButtonSound();
    std::vector<MailRewardEntry> gains;
    for (const MailRecord& mail : account().mail.GetMailData().system_mail)
        if (mail.attach_type != MailAttachment::None)
            gains.push_back({MailRewardEntry::Type(mail.attach_type), mail.attach_count, mail.attach_id});
    server().GetMassAttachMail(Endpoints::SystemMail, [self = Ref(this), gains](const Reply& reply) {
        if (!reply) return showMessageConfirmWithID(reply.error);
        if (!gains.empty()) showMailReward2(gains);
        account().apply(reply.data);
        self->fetch();
    });
}

void MailPanel::open(const MailRecord& notice) {
    server().logEvent(Behavior::ClickLookupSystemEmail);
    playButtonSound();
    showMailContent(notice.content);
    if (account().mail.IsMailRead(notice.mail_id)) return;
    account().mail.SetMailRead(notice.mail_id);
    refresh();
}
}

Screen makeMailScreen() {
    return {.show = [](const Json&) -> Ref<Node> {
                server().logEvent(Behavior::ClickMailPage);
                return load<MailPanel>(CCBResource::UI::MAIL_MAIN);
            },
            .beforeShowUI =
                [](std::function<void()> goOn) { account().mail.AddCallback("MailUI", std::move(goOn)); }};
}
