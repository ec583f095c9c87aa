#pragma once
#include "server/Account.h"

struct Realm;

/// Much begins anew at fixed times, whoever plays: the tries of levels at 03:00, the limited shop at
/// midnight, the merit shop at 20:00. No job waits for these turns. An account catches up at its next
/// request, with every turn once however long it was away. What a clock that was ahead has turned is not
/// turned again at once when it is set right, and all later turns come in their time.
void turnClocks(Realm& realm, Account& account);

/// The number of the local day that is under way when days begin at this hour.
int64_t dayNumber(int64_t time, int hour);
/// Whether this day is between two dates like "2026/1/31", both included; an empty one is no limit.
bool isBetween(const std::string& first, const std::string& last, int64_t day);
/// When that day begins.
int64_t dayStart(int64_t day, int hour);
/// The number of the week in the endless ranking.
int64_t weekNumber(const Realm& realm, int64_t time);

/// Lets the stamina come back that is due.
void regainStamina(Account& account, int64_t now);
int64_t secondsToStamina(const Account& account, int64_t now);

/// Daily stamina, which can be claimed once in each of three periods.
struct StaminaGift {
    bool ready;
    int64_t end;    ///< of the running period; 0 between them
    int64_t change; ///< when it gets ready, or ends
};
StaminaGift staminaGift(const Account& account, int64_t now);

/// Sends each prize in a mail of its own. Merit cannot be attached: it is credited at once, and its mail
/// tells so.
void sendMails(const Realm& realm, Account& account, int64_t time, const std::string& title,
               const std::string& content, const Prizes& prizes);
