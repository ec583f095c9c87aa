#include "server/endpoints/Endpoint.h"

namespace {
constexpr int64_t LIFETIME = MAIL_DAYS * 86400;

/// An update may have taken away what is attached. Such a mail waits until it is back.
bool canOpen(const ServerCall& call, const StoredMail& mail) {
    return mail.mail_time + LIFETIME > call.realm.now
           && (!mail.attach_type || kindOf(mail.attach_id) != PrizeKind::None);
}

Refusal getMail(ServerCall& call) {
    std::vector<StoredMail> listed;
    std::ranges::copy_if(call.account.mails, std::back_inserter(listed),
                         [&](const StoredMail& mail) { return canOpen(call, mail); });
    if (listed.size() > MOST_MAILS) listed.resize(MOST_MAILS);
    call.account.mailsListed = listed.empty() ? 0 : std::stoi(listed.back().mail_id);
    call.reply.add("friend_mail", std::vector<StoredMail>(), "system_mail", listed, "notice_mail",
                   call.realm.settings.noticeMails);
    return nullptr;
}

/// Takes out the mails that pass the test, and grants what is attached; answers how many there were.
size_t open(ServerCall& call, const std::function<bool(const StoredMail&)>& test) {
    return std::erase_if(call.account.mails, [&](const StoredMail& mail) {
        if (!canOpen(call, mail) || !test(mail)) return false;
        if (mail.attach_type) grant(call.account, {mail.attach_id, mail.attach_count});
        return true;
    });
}

Refusal getMailAttach(ServerCall& call, const std::string& id) {
    return open(call, [&](const StoredMail& mail) { return mail.mail_id == id; }) ? nullptr
                                                                                  : "HintMailNotExist";
}

/// Opens all that the game has shown.
Refusal getMassAttachMail(ServerCall& call, int kind) {
    enum { Friends = 1, System };
    if (kind != Friends && kind != System) return "HintInvalidParam";
    const int newest = kind == System ? call.account.mailsListed : 0;
    open(call, [&](const StoredMail& mail) { return std::stoi(mail.mail_id) <= newest; });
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
