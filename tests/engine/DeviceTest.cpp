#include "base/Require.h"
#include "tests/engine/Headless.h"

using testing::ElementsAre;
using testing::HasSubstr;

class DeviceTest : public Headless {
protected:
    std::vector<std::string> heard;

    Device& device() { return engine().device; }
    void startAgain() {
        running.reset();
        running =
            std::make_unique<Engine>(Engine::Options{folder, {640, 960}, &clock, folder / "device.json"});
    }
    void listenToStore() {
        device().iapRegisterScriptHandler([this](int code, const std::string& transaction,
                                                 const std::string& product, const std::string& receipt) {
            EXPECT_THAT(receipt, HasSubstr(transaction));
            heard.push_back(text(code, ' ', product));
            last = transaction;
        });
        steps(2);
    }
    std::string last; ///< transaction
};

TEST_F(DeviceTest, SettingsComeFromAFileAndTheEnvironment) {
    writeFile(folder / "device.json", R"({"AppChannel": "mi", "ScaleFactor": 1.5, "Wifi": false})");
    setenv("DEVICE_AppChannel", "pp", 1);
    setenv("DEVICE_RunningMode", "1", 1);
    startAgain();
    unsetenv("DEVICE_AppChannel");
    unsetenv("DEVICE_RunningMode");
    EXPECT_EQ(device().AppChannel(), "pp");
    EXPECT_EQ(device().getRunningMode(), 1);
    EXPECT_EQ(device().rtGetScaleFactor(), 1.5);
    EXPECT_FALSE(device().netIsWifiConnected());
}

TEST_F(DeviceTest, TheDeviceKeepsItsId) {
    const std::string id = device().getUUID();
    EXPECT_GE(id.size(), 16u);
    startAgain();
    EXPECT_EQ(device().getUUID(), id);
}

TEST_F(DeviceTest, AccountsAreToldOfLater) {
    device().platformRegisterCallback(
        [&](const PlatformAccount& account) { heard.push_back(text(account.ok, ' ', account.uid)); });
    device().platformLogout(); // nobody was logged in
    device().platformLogin();
    EXPECT_TRUE(heard.empty());
    steps(1);
    device().settings.PlatformUser = "other";
    device().platformLoginOS();
    device().platformLogout();
    device().settings.PlatformUser = "";
    device().platformLogin();
    steps(1);
    EXPECT_THAT(heard, ElementsAre("true player", "true other", "false ", "false "));
}

TEST_F(DeviceTest, AnUnfinishedPurchaseComesAgainToWhoeverListens) {
    listenToStore();
    device().iapPurchase("krovant.6");
    EXPECT_TRUE(heard.empty());
    steps(1);
    const std::string transaction = last;
    device().settings.StoreAnswer = -1;
    device().iapPurchase("krovant.30");
    steps(1);
    listenToStore(); // after another login
    EXPECT_THAT(heard, ElementsAre("0 krovant.6", "-1 krovant.30", "0 krovant.6"));

    heard.clear();
    startAgain();
    listenToStore();
    EXPECT_THAT(heard, ElementsAre("0 krovant.6"));
    EXPECT_EQ(last, transaction);
    device().iapFinishTransaction(transaction);

    heard.clear();
    startAgain();
    listenToStore();
    EXPECT_TRUE(heard.empty());
}

TEST_F(DeviceTest, NotificationsAreCountedByTheDayTheyAppear) {
    clock.time = fromCalendar({2026, 3, 5, 20, 0, 0, 0});
    struct Case {
        double delay;
        std::string tag, time, day;
        int count;
    };
    for (const auto& [delay, tag, time, day, count] : {Case{60, "Stren", "", "202635", 1},
                                                       {120, "Stren", "", "202635", 2},
                                                       {5 * 3600, "Stren", "", "202636", 1},
                                                       {0, "", "18:00:00", "202636", 1},
                                                       {0, "Late", "21:30:00", "202635", 1}}) {
        device().iosLocalNotification(delay, "come back", tag, time);
        EXPECT_EQ(engine().store.getText("Push" + tag), day);
        EXPECT_EQ(engine().store.getInteger("PushNum" + tag), count);
    }
}

TEST_F(DeviceTest, InTheBackgroundSettingsAreSafeOnDisk) {
    device().register_msg_handler([&] { engine().store.set("seen", 1); },
                                  [&] { heard.push_back("foreground"); }, [&] { heard.push_back("active"); },
                                  [&] { heard.push_back("warning"); });
    for (const AppEvent event : {AppEvent::Background, AppEvent::Foreground, AppEvent::Active})
        device().raise(event);
    EXPECT_TRUE(heard.empty());
    steps(1);
    EXPECT_THAT(heard, ElementsAre("foreground", "active"));
    EXPECT_EQ(Store(folder / "settings.json").getInteger("seen"), 1);
}

/// Wherever an error comes from, it ends in the one handler, with the place that threw it.
TEST_F(DeviceTest, ErrorsAreReportedWithTheirTrace) {
    struct Case {
        std::string error;
        std::function<void()> raise;
    };
    const std::vector<Case> cases{
        {"vector::_M_range_check", [&] { engine().later([] { std::vector<int>().at(3); }); }},
        {"no exception", [&] { engine().later([] { throw 7; }); }},
        {"no cell at 3", [&] { engine().guard([] { require(false, "no cell at ", 3); }); }},
    };
    for (const Case& one : cases) {
        startAgain();
        std::string error, trace;
        int after = 0;
        engine().onError(
            [&](const std::string& text, const std::string& where) { error = text, trace = where; });
        one.raise();
        engine().later([&] { ++after; });
        steps(2);
        engine().guard([&] { ++after; });
        EXPECT_THAT(error, HasSubstr(one.error));
        EXPECT_THAT(trace, HasSubstr("DeviceTest.cpp"));
        EXPECT_TRUE(engine().halted() && engine().director.paused());
        EXPECT_EQ(after, 0);
    }
}
