#include "src/account/MailData.h"

#include "engine/Engine.h"
#include "src/account/PlayerAccount.h"
#include "src/common/GameEvents.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"

namespace {
constexpr const char* READ_MAILS = "mail"; ///< in the store: the ids, each with a 1
}

std::vector<const MailRecord*> MailData::all() const {
    std::vector<const MailRecord*> mails;
    for (const auto* list : {&mLists.friend_mail, &mLists.system_mail, &mLists.notice_mail})
        for (const MailRecord& mail : *list) mails.push_back(&mail);
    return mails;
}

int MailData::newMailNumber() const {
    return int(
        std::ranges::count_if(all(), [&](const MailRecord* mail) { return !isMailRead(mail->mail_id); }));
}

void MailData::setMailRead(const std::string& id) {
    mRead[id] = 1;
    engine().store.set(READ_MAILS, Json(mRead).dump());
    engine().events.send(MSG_MAIL);
}

void MailData::sync(Late<> done) {
    if (done) mDone = std::move(done);
    if (std::exchange(mBusy, true)) return;
    server().getMail({nobody, [player = Weak(&mAccount)](const Reply& reply) {
                          if (player) player->mail.take(reply);
                      }});
}

void MailData::take(const Reply& reply) {
    mBusy = false;
    mLists = read<MailLists>(reply.data.is_object() ? reply.data : Json::object());
    if (reply) {
        // Marks of mails that are gone are dropped.
        const Json marks = parseJson(engine().store.getText(READ_MAILS)).value_or(Json::object());
        mRead.clear();
        for (const MailRecord* mail : all())
            if (marks.contains(mail->mail_id)) mRead[mail->mail_id] = 1;
        engine().store.set(READ_MAILS, Json(mRead).dump());
    }
    engine().events.send(MSG_MAIL);
    std::exchange(mDone, {})();
}
