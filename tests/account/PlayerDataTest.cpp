#include "src/account/DeviceSettings.h"
#include "src/common/GameEvents.h"
#include "tables/Rules.h"
#include "tables/Tables.h"
#include "tests/LoadedTables.h"
#include "tests/account/Player.h"

#include <SDL_mixer.h>

TEST_F(AccountTest, ExperienceMakesTheLevel) {
    const int first = tables().RoleExp.at(1).ExpRequired, last = int(tables().RoleExp.size());
    struct Case {
        int exp, level;
        double percent;
    };
    for (const Case& each : {Case{0, 1, 0},
                             {first - 1, 1, 100. * (first - 1) / first},
                             {first, 2, 0},
                             {mostExperience() + 1, last, 100},
                             {9'999'999, last, 100}}) {
        account().apply(player({{"exp", each.exp}}));
        EXPECT_EQ(account().player.mLevel, each.level) << each.exp;
        EXPECT_DOUBLE_EQ(account().player.mExpPercent, each.percent) << each.exp;
    }
    EXPECT_EQ(account().player.mLevelCompose, 1) << "only the first record counts as celebrated";
}

TEST_F(AccountTest, StaminaComesBackWithTheClock) {
    struct Case {
        int strength, wait, passed, after, toNext;
    };
    constexpr int FULL = FULL_STAMINA, POINT = STAMINA_SECONDS;
    for (const Case& each : {Case{FULL - 2, 10, 3 * POINT + 100, FULL, POINT - 90},
                             {57, 120, 60, 57, 60},
                             {57, 1, 1, 58, POINT},
                             {57, POINT, 3 * POINT, 60, POINT},
                             {FULL + 20, POINT, 1000, FULL + 20, 0}}) {
        newAccount();
        account().apply(player({{"strength", each.strength}, {"strength_cd", each.wait}}));
        clock.time += each.passed;
        account().player.updateStrength();
        account().player.updateStrength(); // no second counts twice
        EXPECT_EQ(account().player.mStrength, each.after);
        EXPECT_EQ(account().player.mLifeCountDownStr,
                  each.toNext ? text(each.toNext / 60, ':', padded(each.toNext % 60, 2)) : "");
    }
}

TEST_F(AccountTest, ScreensHearOfEachRecord) {
    const auto records = countEvents(MSG_PLAYER), gifts = countEvents(MSG_ENERGY);
    account().apply(player());
    account().apply(player({{"energy_status", 1}, {"energy_time", 60}}));
    account().apply(player({{"energy_status", 1}}));
    EXPECT_EQ(*records, 3);
    EXPECT_EQ(*gifts, 1);
}

TEST_F(AccountTest, NothingOutlivesTheAccount) {
    account().apply(player({{"exp", 5000}}));
    account().apply({{"update_shop", {{{"id", "Gold_1"}, {"remain_count", 1}}}}});
    newAccount();
    EXPECT_EQ(account().player.mLevelCompose, 0);
    EXPECT_FALSE(account().shop.isCanBuy("Gold_1"));
}

TEST_F(AccountTest, SwitchesSilenceTheDevice) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    engine().audio.open();
    for (const bool on : {false, true}) {
        toggle(Setting::Sound);
        EXPECT_EQ(Mix_Volume(0, -1) > 0, on);
        toggle(Setting::Music);
        EXPECT_EQ(Mix_VolumeMusic(-1) > 0, on);
    }
}

TEST_F(AccountTest, SwitchesBelongToTheDeviceAndIntroductionsToTheAccount) {
    EXPECT_TRUE(isOn(Setting::Music));
    toggle(Setting::Music);
    server().Uin = 7;
    setLockTollgatePlayer(102);
    newAccount();
    server().Uin = 8;
    EXPECT_FALSE(isOn(Setting::Music));
    EXPECT_TRUE(isOn(Setting::Sound));
    EXPECT_FALSE(getLockTollgatePlayer(102));
    server().Uin = 7;
    EXPECT_TRUE(getLockTollgatePlayer(102));
}
