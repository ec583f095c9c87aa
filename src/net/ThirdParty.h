#pragma once
#include "engine/Device.h"

/// What is known of the account at the platform through which the player has logged in. Guests have none.
struct ThirdParty {
    ThirdParty() = default;
    explicit ThirdParty(const PlatformAccount& account);

    std::string id;          ///< empty for a guest
    std::string displayName; ///< of the platform, then that of the player's record
    std::string uid;         ///< by which the store knows the player, from the player's record
    std::map<std::string, std::string> mExData; ///< `avtar`, the address of a picture, and what payments need

    /// One of these texts; empty when the platform has not given it.
    std::string extra(const char* name) const;
};
