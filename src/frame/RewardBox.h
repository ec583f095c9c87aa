#pragma once
#include "base/Json.h"

/// Boxes that show what the player has got, up to nine things at a time.

/// A thing from a gift code.
struct RewardEntry {
    enum Type : int { Gold = 1, Diamonds, Stamina }; ///< 4 to 7 are the item
    Type type = field("type");
    int count = field("count", 1);
    std::string id = field("id", "");
};
/// Shows the first nine that have a picture.
void showMessageShop(const std::vector<RewardEntry>& entries, std::function<void()> onYes = {});

/// A thing that came with a mail.
struct MailRewardEntry {
    enum Type : int { Gold = 1, Diamonds, Stamina }; ///< any other is the item
    Type m_type;
    int m_count;
    std::string id;
};
/// The button turns the pages, nine things each, and closes the box after the last.
void showMailReward2(const std::vector<MailRewardEntry>& entries);
