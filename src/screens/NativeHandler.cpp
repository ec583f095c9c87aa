#include "src/screens/NativeHandler.h"

#include "engine/Engine.h"
#include "src/account/DeviceSettings.h"
#include "src/account/PlayerAccount.h"
#include "src/common/GameEvents.h"
#include "src/common/Module.h"
#include "src/net/Endpoints.h"
#include "src/screens/MainUI.h"
#include "tables/Messages.h"

namespace {
constexpr int FIRST_HOUR = 9, LAST_HOUR = 21; ///< in which reminders may come,
constexpr int MOST_A_DAY = 2;                 ///< and how many

void remind(double delay, const char* message, const std::string& tag) {
    const double now = engine().clock.now();
    Calendar day = toCalendar(now + delay);
    if (day.hour < FIRST_HOUR || day.hour > LAST_HOUR) {
        const double morning =
            fromCalendar({day.year, day.month, day.day + (day.hour > LAST_HOUR), FIRST_HOUR, 0, 0, 0});
        delay = morning - now;
        day = toCalendar(morning);
    }
    const Store& store = engine().store;
    const bool another = store.getText("Push" + tag) == text(day.year, day.month, day.day);
    if (another && store.getInteger("PushNum" + tag) >= MOST_A_DAY) return;
    engine().device.iosLocalNotification(delay, getMessage(message), tag);
}

void leave() {
    Module::leave();
    account().unsentLevels.send();
    server().logEvent(Behavior::HomeExit, {}, true);
    engine().events.send(MSG_BACKGROUND);
    engine().device.iosLocalNotification(0, getMessage("Push2"), "", "18:00:00");
    const int missing = FULL_STAMINA - account().player.mStrength;
    if (missing > 0 && isOn(Setting::Notifications) && !server().Session.empty())
        remind(missing * STAMINA_SECONDS, "Push1", "Stren");
}

void comeBack() {
    Module::enter();
    if (!server().Session.empty()) MainUI::fetchDailyEnergy();
}

void purgeCachedData() {
    engine().armatures.purge();
    engine().frames.purge();
    engine().files.forgetFound();
}
}

void NativeHandler::listen() { engine().device.register_msg_handler(leave, comeBack, {}, purgeCachedData); }
