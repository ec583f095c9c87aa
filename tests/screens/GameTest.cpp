#include "src/screens/Game.h"
#include "tests/common/Screens.h"

TEST_F(Screens, AnUpdateWithABrokenFileKeepsNobodyOut) {
    engine().store.set("firstLogin", 1);
    engine().store.set("AppVersion", engine().device.AppVersion());
    for (const char* file : {"ccbUI/kit.xml", "ccbUI/login_3.ccbi", "plist/ui/CommonButton.plist"}) {
        std::filesystem::create_directories((folder / "tmpdir/res" / file).parent_path());
        writeFile(folder / "tmpdir/res" / file, "<layout");
    }
    Game game(".");
    EXPECT_TRUE(wait([] { return std::ranges::count(texts(), "Play") > 0; }));
    EXPECT_FALSE(engine().halted());
}

TEST_F(Screens, AnErrorIsTheLastThingThatTheServerHearsOf) {
    Game game(".");
    server().GameUrl = "local/";
    server().Session = "1";
    engine().guard([] { throw std::runtime_error("broken"); });
    EXPECT_EQ(logged("post_behavior"), 1);
    EXPECT_EQ(logged(R"("id":2002)"), 1);
}
