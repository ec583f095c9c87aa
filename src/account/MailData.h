#pragma once
#include "src/net/Connection.h"

struct MailRecord {
    std::string mail_id = field("mail_id"), title = field("title"), content = field("content");
    int64_t mail_time = field("mail_time");
    std::string source_name = field("source_name", "");
    int attach_type = field("attach_type", 0); ///< PrizeCodes::mail
    std::string attach_id = field("attach_id", "");
    int attach_count = field("attach_count", 0);
};

struct MailLists {
    std::vector<MailRecord> friend_mail = field("friend_mail", std::vector<MailRecord>()),
                            system_mail = field("system_mail", std::vector<MailRecord>()),
                            notice_mail = field("notice_mail", std::vector<MailRecord>());
};

/// The player's mails, as the last fetch has brought them, and which of them have been read on this device.
class MailData {
public:
    explicit MailData(struct PlayerAccount& account) : mAccount(account) {}

    const MailLists& getMailData() const { return mLists; }
    int newMailNumber() const;
    bool isMailRead(const std::string& id) const { return mRead.contains(id); }
    void setMailRead(const std::string& id);

    /// Fetches the mails unless that is under way. Screens hear MSG_MAIL when it is done, however it ends,
    /// and then the last who has asked for it is called back.
    void sync(Late<> done = {});

private:
    std::vector<const MailRecord*> all() const;
    void take(const Reply& reply);

    PlayerAccount& mAccount; ///< whose mails they are
    MailLists mLists = read<MailLists>(noFields());
    std::map<std::string, int> mRead; ///< 1 for each id
    Late<> mDone;
    bool mBusy = false;
};
