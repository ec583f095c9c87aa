#include "src/screens/NativeHandler.h"
#include "src/common/GameEvents.h"
#include "tables/Rules.h"
#include "tests/account/Player.h"

class NativeHandlerTest : public AccountTest {
protected:
    /// Leaves the app at this time on the 5th of March 2016. Tells for when a reminder of full stamina was
    /// left, as day, hour and minute.
    std::optional<std::array<int, 3>> leave(int hour, int minute, int strength) {
        clock.time = fromCalendar({2016, 3, 5, hour, minute, 0, 0});
        account().apply(player({{"strength", strength}}));
        log.clear();
        engine().device.raise(AppEvent::Background);
        steps(1);
        const auto told = std::ranges::find_if(log, [](const std::string& line) {
            return line.starts_with("notification") && line.find("Stren") != line.npos;
        });
        if (told == log.end()) return {};
        std::array<int, 3> at{};
        EXPECT_EQ(sscanf(told->c_str(), "notification\t20163%d\t%d:%d", &at[0], &at[1], &at[2]), 3);
        return at;
    }
};

TEST_F(NativeHandlerTest, PlayersAreRemindedByDayWhenTheirStaminaIsFull) {
    server().Session = "1";
    NativeHandler::listen();
    const auto left = countEvents(MSG_BACKGROUND);
    using At = std::array<int, 3>;
    EXPECT_EQ(leave(10, 0, FULL_STAMINA), std::nullopt);
    EXPECT_EQ(leave(10, 0, FULL_STAMINA - 1), (At{5, 10, STAMINA_SECONDS / 60}));
    EXPECT_EQ(leave(20, 0, 0), (At{6, 9, 0}));
    EXPECT_EQ(leave(21, 55, FULL_STAMINA - 10), (At{6, 9, 0}));
    EXPECT_EQ(leave(21, 55, FULL_STAMINA - 10), std::nullopt) << "the third for that day";
    EXPECT_EQ(leave(1, 0, FULL_STAMINA - 1), (At{5, 9, 0}));
    EXPECT_EQ(*left, 6);
    EXPECT_EQ(engine().store.getText("Push"), "201635") << "the invitation for the evening";
}
