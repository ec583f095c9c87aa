#include "server/endpoints/Endpoint.h"

namespace {
constexpr int64_t LIFETIME = 7 * 86400;
constexpr size_t MOST_LISTED = 30;

void throwAwayOld(ServerCall& call) {
    std::erase_if(call.account.mails,
                  [&](const StoredMail& mail) { return mail.mail_time + LIFETIME <= call.realm.now; });
}

Refusal getMail(ServerCall& call) {
    throwAwayOld(call);
    std::vector<StoredMail> listed = call.account.mails;
    if (listed.size() > MOST_LISTED) listed.resize(MOST_LISTED);
    call.account.mailsListed = int(listed.size());
    call.reply.add("friend_mail", std::vector<StoredMail>(), "system_mail", listed, "notice_mail",
                   call.realm.settings.noticeMails);
    return nullptr;
}

void open(Account& account, std::vector<StoredMail>::iterator mail) {
    if (mail->attach_type != StoredMail::None) grant(account, {mail->attach_id, mail->attach_count});
    if (mail - account.mails.begin() < account.mailsListed) --account.mailsListed;
    account.mails.erase(mail);
}

Refusal getMailAttach(ServerCall& call, const std::string& id) {
    throwAwayOld(call);
    auto& mails = call.account.mails;
    const auto mail = std::ranges::find(mails, id, &StoredMail::mail_id);
    if (mail == mails.end()) return "HintMailNotExist";
    open(call.account, mail);
    return nullptr;
}

/// Opens all that the game has shown.
Refusal getMassAttachMail(ServerCall& call, int kind) {
    enum { Friends = 1, System };
    if (kind != Friends && kind != System) return "HintInvalidParam";
    if (kind == System)
        while (call.account.mailsListed > 0) open(call.account, call.account.mails.begin());
    return nullptr;
}
}

std::vector<Endpoint> mailEndpoints() {
    return {
        {"get_mail", Tells::Nothing, getMail},
        {"get_mail_attach", Tells::Bonds, getMailAttach, {"mail_id"}},
        {"get_mass_attach_mail", Tells::Bonds, getMassAttachMail, {"type"}},
    };
}
