#pragma once
#include "base/Record.h"
#include "tables/Messages.h"

class Files;

/// Settings of this build of the game. They stand in "config.json"; those of an update go before the packaged
/// ones, and what no file sets is as written here.
struct Config {
    int mDebugMode = field("mDebugMode", 0);          ///< 1: battles draw their debug lines and labels
    int mShowCloud = field("mShowCloud", 1);          ///< 1: clouds hide the worlds to come
    int UnlockTollgate = field("UnlockTollgate", 90); ///< last level on the map
    std::string ServerURL = field("ServerURL", "");   ///< host:port of the login server; none: the one inside
    std::string PlatformName =
        field("PlatformName", "4399账号登陆"); ///< caption of the platform's login button
    std::string PlatformNameExtra = field("PlatformNameExtra", ""); ///< the same for the second platform
    int MinorVersion = field("MinorVersion", 0);                    ///< follows the app's version
    int GuestMode = field("GuestMode", 0);                          ///< which login buttons there are, 0 to 4
    std::string LanguageID = field("LanguageID", systemLanguage()); ///< column of the text tables
    std::string CurrencyType = field("CurrencyType", "￥");
    bool CDKey = field("CDKey", true);            ///< whether gift codes can be entered
    bool AllowLink = field("AllowLink", false);   ///< whether settings and help lead to web pages
    bool HideNovice = field("HideNovice", false); ///< no packs for beginners
    std::string MoreInfo = field("MoreInfo", ""); ///< address of a web page, like the two below
    std::string UserAgreement = field("UserAgreement", "");
    std::string Weibo = field("Weibo", "");
    std::string PlatformCenter =
        field("PlatformCenter", ""); ///< caption of the entry to the platform's centre

    bool AllowShare = false; ///< as the login server says
};

Config& config();

/// Reads all files of settings along the search paths; also after an update.
void loadConfig(const Files& files);
