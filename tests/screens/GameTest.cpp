#include "src/screens/Game.h"
#include "tests/common/Screens.h"

TEST_F(Screens, AnErrorIsTheLastThingThatTheServerHearsOf) {
    Game game(".");
    server().GameUrl = "local/";
    server().Session = "1";
    engine().guard([] { throw std::runtime_error("broken"); });
    EXPECT_EQ(logged("post_behavior"), 1);
    EXPECT_EQ(logged(R"("id":2002)"), 1);
}
