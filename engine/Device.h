#pragma once
#include "base/Record.h"

#include <filesystem>

/// Somebody who has logged in through the platform, or has tried to.
struct PlatformAccount {
    bool ok = false;
    std::string uid = "", name = "";
    std::vector<std::string> friends = {};
    std::string token = "", extraJson = "";
};

/// What happens to the app as a whole.
enum class AppEvent { Background, Foreground, Active, MemoryWarning };

/// The device that the game runs on, and the services around it: accounts, store, notifications, statistics.
/// This one is a desktop computer and answers everything by itself, as its settings say. Callbacks come in a
/// later step. Services that only listen go to the log.
class Device {
public:
    /// Come from a JSON file, or from the environment, which goes first: DEVICE_AppChannel=mi ./play
    struct Settings {
        std::string AppVersion = field("AppVersion", "1.0");
        std::string AppChannel = field("AppChannel", "appstore"); ///< of the store; picks the way of paying
        std::string AppBundleID = field("AppBundleID", "krovant");
        std::string ScriptFolder = field("ScriptFolder", "");
        std::string System = field("System", "linux");
        double ScaleFactor = field("ScaleFactor", 2.0); ///< pixels of the display to a point
        int RunningMode = field("RunningMode", 0);      ///< 1: a tap on the goal opens the battle console
        bool Wifi = field("Wifi", true);
        std::string UpdateKey = field("UpdateKey", ""); ///< public key of update packages, as PEM text
        std::string PlatformUser = field("PlatformUser", "player"); ///< who logs in; nobody: the login fails
        int StoreAnswer = field("StoreAnswer", 0);                  ///< 0 bought, -1 cancelled, -2 no network
    };
    explicit Device(const std::filesystem::path& settingsFile);
    Settings settings;

    // --- The app ---------------------------------------------------------------------------------------

    const std::string& AppVersion() const { return settings.AppVersion; }
    const std::string& AppChannel() const { return settings.AppChannel; }
    const std::string& AppBundleID() const { return settings.AppBundleID; }
    const std::string& ScriptFolder() const { return settings.ScriptFolder; }
    const std::string& System() const { return settings.System; }
    int getRunningMode() const { return settings.RunningMode; }
    /// Chooses the art folder, and whether worlds come as packages; nothing else.
    double rtGetScaleFactor() const { return settings.ScaleFactor; }
    bool netIsWifiConnected() const { return settings.Wifi; }
    /// The same in every run.
    std::string getUUID();

    /// Full path of a folder in the writable one, made when missing.
    std::string createDownloadDir(const std::string& name);
    /// Deletes it with all that it holds.
    void deleteDownloadDir(const std::string& name);

    /// Hears of the events of the app, in place of the handlers before.
    void register_msg_handler(std::function<void()> background, std::function<void()> foreground,
                              std::function<void()> active, std::function<void()> memoryWarning);
    /// Lets an event happen in the next step. Settings are safe on disk after Background.
    void raise(AppEvent event);
    /// Whether the player has left the app and not come back yet. On a computer it goes on meanwhile.
    bool isAway() const { return mAway; }

    // --- Accounts of the platform ----------------------------------------------------------------------

    /// Opens the login of the first or the second platform.
    void platformLogin() { logIn(settings.PlatformUser); }
    void platformLoginOS() { logIn(settings.PlatformUser); }
    void platformLogout();
    /// Hears of every login, logout and change of account, at any time.
    void platformRegisterCallback(std::function<void(const PlatformAccount&)> callback);

    // --- Store -----------------------------------------------------------------------------------------

    /// Buys by a description of the order in JSON.
    void iapPurchase(const std::string& payload, std::function<void(bool ok)> done);
    /// Buys a product; the registered handler hears of it.
    void iapPurchase(const std::string& product);
    /// Buys at a price; the code is -1 when the player has quit.
    void iapPurchase(double price, const std::string& order, const std::string& product,
                     const std::string& uid, std::function<void(int code)> done);
    void iapValidateProducts(const std::vector<std::string>& products, std::function<void()> done);

    /// Code 0 is bought, -1 cancelled, -2 no network. The receipt is JSON with the transaction and the
    /// product.
    using StoreHandler = std::function<void(int code, const std::string& transaction,
                                            const std::string& product, const std::string& receipt)>;
    /// Hears of purchases, and once more of all that were never finished.
    void iapRegisterScriptHandler(StoreHandler handler);
    void iapFinishTransaction(const std::string& transaction);

    // --- Out of the game -------------------------------------------------------------------------------

    /// Shows a text after so many seconds, or at a time of day ("18:00:00"). How many of a tag there are on
    /// the day of the last one is kept in the store under "Push" and "PushNum" with the tag.
    void iosLocalNotification(double delay, const std::string& text, const std::string& tag,
                              const std::string& time = "");
    void platformShare(const std::string& title, const std::string& text, std::function<void()> done);
    /// Opens a web page.
    void openUrl(const std::string& address);
    void platformShowCenter() { logLine("PlatformShowCenter"); }

    // --- Reports ---------------------------------------------------------------------------------------

    void reportError(const std::string& message, const std::string& detail);
    void setTestinUserInfo(const std::string& json) { logLine("setTestinUserInfo", json); }
    void analysisSetUID(const std::string& uin) { logLine("AnalysisSetUID", uin); }
    void analysisStartLevel(int level) { logLine("AnalysisStartLevel", level); }
    void analysisLogFinishLevel(int level) { logLine("AnalysisLogFinishLevel", level); }
    void analysisLogFailLevel(int level) { logLine("AnalysisLogFailLevel", level); }
    void analysisUse(const std::string& tool, int count) { logLine("AnalysisUse", tool, count); }
    void analysisLogEvent(const std::string& event) { logLine("AnalysisLogEvent", event); }

private:
    void logIn(const std::string& user);
    void tellAccount(const PlatformAccount& account);
    void tellPurchase(int code, const std::string& transaction, const std::string& product);

    std::array<std::function<void()>, 4> mAppHandlers; ///< by AppEvent
    std::function<void(const PlatformAccount&)> mAccountCallback;
    StoreHandler mStoreHandler;
    bool mLoggedIn = false, mAway = false;
};
