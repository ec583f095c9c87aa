#include "src/screens/AllScreens.h"

#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/common/RewardBox.h"
#include "src/net/Endpoints.h"
#include "src/screens/Gains.h"
#include "src/screens/Widgets.h"

namespace {
enum MailTab { SystemMails = 1, Notices };
constexpr float MAIL_ROW = 136;

/// What it brings; most bring one thing, some nothing.
Prizes prizesOf(const MailRecord& mail) {
    return ::prizesOf(&PrizeCodes::mail, mail.attach_type, mail.attach_id, mail.attach_count);
}

struct MailPanel : Layout {
    MailPanel();

private:
    Node &List = member("List"), &NoMail = member("NoMail");
    Button& StartButton = member("StartButton");

    void choose(MailTab tab);
    /// Shows the mails of the last fetch, newest first.
    void refresh();
    Ref<Node> makeCell(const MailRecord& mail);

    void claim(const MailRecord& mail, Point place);
    void claimAll();
    void open(const MailRecord& notice);

    MailTab mTab = SystemMails;
    Ref<ListView> mRows;
};

MailPanel::MailPanel() {
    setCallbacks({{"onClickCancel", closing(Behavior::CloseMailPage)},
                  {"onClickT01Button", pressed([this] { choose(SystemMails); })},
                  {"onClickT02Button", pressed([this] { choose(Notices); })},
                  {"onClickStartButton", pressed([this] { claimAll(); }, Behavior::ClickGetAllAttach)}});
    get<Label>("Limits").setText(getMessage("HintUiNewMail_1"));
    refresh();
    uiRegisterListener(*this, {{MSG_MAIL, [this] { refresh(); }}});
}

void MailPanel::choose(MailTab tab) {
    if (tab == SystemMails) server().logEvent(Behavior::ClickSystemMailTab, false);
    mTab = tab;
    mRows = nullptr;
    refresh();
}

void MailPanel::refresh() {
    const MailData& data = account().mail;
    const MailLists& lists = data.getMailData();
    for (const auto& [tab, mails] :
         {std::pair{SystemMails, &lists.system_mail}, {Notices, &lists.notice_mail}}) {
        const auto unread = std::ranges::count_if(
            *mails, [&](const MailRecord& mail) { return !data.isMailRead(mail.mail_id); });
        get<Node>(text("TabPoint", int(tab))).setVisible(unread > 0);
        get<Label>(text("TabText", int(tab))).setText(text(unread));
    }
    showTab(*this, "T0", mTab);
    for (const MailTab tab : {SystemMails, Notices})
        get<Button>(text("Tab", int(tab))).setEnabled(tab != mTab);

    auto mails = mTab == SystemMails ? lists.system_mail : lists.notice_mail;
    std::ranges::stable_sort(mails, std::greater(), &MailRecord::mail_time);
    std::vector<ListEntry> rows;
    for (const MailRecord& mail : mails) rows.push_back({MAIL_ROW, [this, mail] { return makeCell(mail); }});
    const Ref<ListView> before = mRows;
    mRows = fillPanel(*this, List, std::move(rows), 240);
    if (before) scrollLike(*before, *mRows);
    NoMail.setVisible(mails.empty());
    get<Label>("CCLabelEmpty").setText(getMessage(mTab == SystemMails ? "MailNoReceived" : "MailNoNews"));
    StartButton.setEnabled(!mails.empty());
}

Ref<Node> MailPanel::makeCell(const MailRecord& mail) {
    const bool notice = mTab == Notices, read = account().mail.isMailRead(mail.mail_id);
    const auto cell = load(CCBResource::UI::MAIL_TAB);
    const auto claimIt = [this, mail](Layout& shown) { claim(mail, shown.toWindow({84, MAIL_ROW / 2})); };
    cell->setCallbacks(
        {{"onClickReceiveButton", pressed(claimIt, Behavior::ClickAttachMailGet)},
         {"onClickItemButton", pressed([this, mail] { open(mail); }, Behavior::ClickLookupSystemEmail)}});
    cell->get<Label>("name").setText(getMessage("MailResource"));
    writeInside(cell->get<Label>("text"), mail.title);
    cell->get<Label>("time").setText(getMailAge(engine().clock.seconds() - mail.mail_time));
    cell->get<Node>("ReceiveButton").setVisible(!notice);
    cell->get<Node>("ItemButton").setVisible(notice);
    cell->get<Node>("Unread").setVisible(notice && !read);
    const Prizes prizes = prizesOf(mail);
    const auto icon = prizes.empty() ? nullptr : showItemIcon(prizes[0].id, 0);
    cell->get<Node>("Attachment").setVisible(bool(icon));
    if (icon) cell->get<Node>("ButtonNode").add(icon);
    cell->get<Label>("Quantity").setText(text("x", mail.attach_count));
    return cell;
}

void MailPanel::claim(const MailRecord& mail, Point place) {
    const auto claimed = [mail, place] {
        account().mail.sync();
        showGain(prizesOf(mail), place);
    };
    server().getMailAttach(mail.mail_id, accepted({nobody, claimed}));
}

void MailPanel::claimAll() {
    Prizes prizes;
    for (const MailRecord& mail : account().mail.getMailData().system_mail)
        std::ranges::copy(prizesOf(mail), std::back_inserter(prizes));
    const auto claimed = [prizes] {
        if (!prizes.empty()) showPrizes(prizes);
        celebrateHeroes(prizes);
        account().mail.sync();
    };
    server().getMassAttachMail(Endpoints::SystemMail, accepted({nobody, claimed}));
}

void MailPanel::open(const MailRecord& notice) {
    showMailContent(notice.content);
    if (!account().mail.isMailRead(notice.mail_id)) account().mail.setMailRead(notice.mail_id);
}
}

Screen makeMailUI() {
    return {.show = [](const Json&) -> Ref<Node> {
                server().logEvent(Behavior::ClickMailPage);
                return load<MailPanel>(CCBResource::UI::MAIL_MAIN);
            },
            .beforeShowUI = [](Late<> goOn) { account().mail.sync(std::move(goOn)); }};
}
