#include "src/screens/PlayerHeader.h"

#include "tables/Tables.h"
#include "tests/screens/ScreenTest.h"

using testing::ElementsAre;

TEST_F(ScreenTest, AHeaderFollowsThePlayerWhileItIsOnScreen) {
    writeFile(folder / "header.ccbi", R"(<layout><node name="Sprite6" visible="no"/><node name="BarNode1"/>
        <label name="level"/><label name="Name"/><label name="ExpLabel"/></layout>)");
    const auto menu = load("header"), map = load("header");
    showPlayer(*menu, HeadStyle::MainMenu);
    scene().add(menu);
    scene().add(map);
    showPlayer(*map, HeadStyle::WorldMap);
    const auto exp = [](int inside, int level) {
        return text(inside, " / ", tables().RoleExp.at(level).ExpRequired);
    };
    EXPECT_THAT(texts(), ElementsAre("1", "Ann", exp(0, 1), "1"));

    map->remove();
    const int first = tables().RoleExp.at(1).ExpRequired;
    account().apply(player({{"exp", first + 7}, {"dis_name", "Eve"}}));
    scene().add(map);
    EXPECT_THAT(texts(), ElementsAre("2", "Eve", exp(7, 2), "1"));
    account().apply(player({{"exp", first}}));
    EXPECT_THAT(texts(), ElementsAre("2", "Ann", exp(0, 2), "2"));
}
