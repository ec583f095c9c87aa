#include "engine/Device.h"

#include "base/Digest.h"
#include "base/Json.h"
#include "base/Require.h"
#include "engine/Engine.h"

#include <SDL_misc.h>
#include <unistd.h>

namespace {
constexpr const char* OPEN_PURCHASES = "OpenPurchases"; ///< in the store: products by transaction

Json openPurchases() { return parseJson(engine().store.getText(OPEN_PURCHASES)).value_or(Json::object()); }

void keepPurchases(const Json& open) {
    engine().store.set(OPEN_PURCHASES, open.dump());
    engine().store.flush();
}

Json givenSettings(const std::filesystem::path& path) {
    Json given = Json::object();
    if (const auto file = readFile(path)) {
        const auto json = parseJson(*file);
        require(json && json->is_object(), "broken settings in ", path.string());
        given = *json;
    }
    for (char** variable = environ; *variable; ++variable) {
        const std::string_view line = *variable;
        const size_t end = line.find('=');
        if (line.starts_with("DEVICE_")) given[std::string(line.substr(7, end - 7))] = line.substr(end + 1);
    }
    return given;
}
}

Device::Device(const std::filesystem::path& settingsFile)
    : settings(read<Settings>(givenSettings(settingsFile))) {}

std::string Device::getUUID() {
    Store& store = engine().store;
    if (store.getText("UUID").empty()) store.set("UUID", randomToken()), store.flush();
    return store.getText("UUID");
}

std::string Device::createDownloadDir(const std::string& name) { return engine().files.createFolder(name); }
void Device::deleteDownloadDir(const std::string& name) { engine().files.deleteFolder(name); }

void Device::register_msg_handler(std::function<void()> background, std::function<void()> foreground,
                                  std::function<void()> active, std::function<void()> memoryWarning) {
    mAppHandlers = {std::move(background), std::move(foreground), std::move(active),
                    std::move(memoryWarning)};
}

void Device::raise(AppEvent event) {
    engine().later([this, event] {
        if (const auto handler = mAppHandlers[size_t(event)]) handler();
        if (event == AppEvent::Background) engine().store.flush();
        if (event != AppEvent::Background && event != AppEvent::Foreground) return;
        mAway = event == AppEvent::Background;
        engine().audio.pauseMusic(mAway);
    });
}

void Device::logIn(const std::string& user) {
    mLoggedIn = !user.empty();
    tellAccount(mLoggedIn ? PlatformAccount{.ok = true, .uid = user, .name = user, .token = md5(user)}
                          : PlatformAccount());
}

void Device::platformLogout() {
    if (std::exchange(mLoggedIn, false)) tellAccount({});
}

void Device::platformRegisterCallback(std::function<void(const PlatformAccount&)> callback) {
    mAccountCallback = std::move(callback);
}

void Device::tellAccount(const PlatformAccount& account) {
    engine().later([this, account] {
        if (const auto callback = mAccountCallback) callback(account);
    });
}

void Device::iapPurchase(const std::string& payload, std::function<void(bool)> done) {
    logLine("IAPPurchase", payload);
    engine().later([done = std::move(done), ok = settings.StoreAnswer == 0] { done(ok); });
}

void Device::iapPurchase(double price, const std::string& order, const std::string& product,
                         const std::string& uid, std::function<void(int)> done) {
    logLine("IAPPurchase", price, order, product, uid);
    engine().later([done = std::move(done), code = settings.StoreAnswer] { done(code); });
}

void Device::iapPurchase(const std::string& product) {
    logLine("IAPPurchase", product);
    if (settings.StoreAnswer != 0) return tellPurchase(settings.StoreAnswer, "", product);
    const std::string transaction = randomToken(8);
    Json open = openPurchases();
    open[transaction] = product;
    keepPurchases(open);
    tellPurchase(0, transaction, product);
}

void Device::tellPurchase(int code, const std::string& transaction, const std::string& product) {
    engine().later([=, this] {
        const Json receipt{{"transaction", transaction}, {"product", product}};
        if (const auto handler = mStoreHandler) handler(code, transaction, product, receipt.dump());
    });
}

void Device::iapRegisterScriptHandler(StoreHandler handler) {
    mStoreHandler = std::move(handler);
    const Json open = openPurchases();
    for (const auto& [transaction, product] : open.items()) tellPurchase(0, transaction, product);
}

void Device::iapFinishTransaction(const std::string& transaction) {
    Json open = openPurchases();
    open.erase(transaction);
    keepPurchases(open);
}

void Device::iapValidateProducts(const std::vector<std::string>& products, std::function<void()> done) {
    logLine("IAPValidateProducts", Json(products).dump());
    engine().later(std::move(done));
}

void Device::iosLocalNotification(double delay, const std::string& message, const std::string& tag,
                                  const std::string& time) {
    const double now = engine().clock.now();
    Calendar day = toCalendar(now + delay);
    if (sscanf(time.c_str(), "%d:%d:%d", &day.hour, &day.minute, &day.second) == 3 && fromCalendar(day) < now)
        ++day.day;
    day = toCalendar(fromCalendar(day));

    Store& store = engine().store;
    const std::string date = text(day.year, day.month, day.day);
    const bool another = store.getText("Push" + tag) == date;
    store.set("PushNum" + tag, another ? store.getInteger("PushNum" + tag) + 1 : 1);
    store.set("Push" + tag, date);
    logLine("notification", date, text(padded(day.hour, 2), ':', padded(day.minute, 2)), tag, message);
}

void Device::platformShare(const std::string& title, const std::string& message, std::function<void()> done) {
    logLine("PlatformShare", title, message);
    engine().later(std::move(done));
}

void Device::openUrl(const std::string& address) {
    logLine("OpenUrl", address);
    if (address.starts_with("http://") || address.starts_with("https://")) SDL_OpenURL(address.c_str());
}

void Device::reportError(const std::string& message, const std::string& detail) {
    logLine("error report", message, detail.substr(0, detail.find('\n')));
}
