#include "src/common/LoadingScene.h"
#include "engine/Sprite.h"
#include "src/common/ResourceManager.h"
#include "tests/common/Screens.h"

class LoadingTest : public Screens {
protected:
    int shown = 0;

    Ref<Node> start() {
        const auto target = makeLayer();
        LoadingScene::start(target, [this] { ++shown; });
        return target;
    }
    static float percentage() { return all<ProgressTimer>(scene()).at(0)->percentage(); }
};

TEST_F(LoadingTest, WithNothingToLoadTheTargetComesAtOnce) {
    const auto target = start();
    EXPECT_EQ(shown, 1);
    steps(1);
    EXPECT_TRUE(target->onStage());
    EXPECT_TRUE(engine().director.fading());
}

TEST_F(LoadingTest, MissingFilesCountToo) {
    for (const char* file : {"a.plist", "b.plist", "b.plist"}) LoadingScene::loadPlist(file);
    LoadingScene::loadCCS("c.ExportJson");
    const auto target = start();
    steps(1);
    EXPECT_EQ(percentage(), 0);
    EXPECT_EQ(shown, 0);
    steps(1);
    EXPECT_TRUE(target->onStage());
    EXPECT_EQ(shown, 1);
}

TEST_F(LoadingTest, AnotherSceneMeanwhileIsNotReplaced) {
    LoadingScene::loadPlist("a.plist");
    const auto target = start(), login = makeLayer();
    steps(1);
    engine().director.replace(login);
    steps(5);
    EXPECT_TRUE(login->onStage());
    EXPECT_FALSE(target->onStage());
    EXPECT_EQ(shown, 0);
}

TEST_F(LoadingTest, AWorldIsAskedForUntilItComes) {
    ResourceManager::checkUpdate("", "", [](bool) {});
    engine().device.settings.ScaleFactor = 1;
    for (int world = 1; world <= 3; ++world) LoadingScene::downLoad(world);
    start();
    for (int i = 0; i < 2; ++i) {
        steps(3);
        EXPECT_THAT(texts(), testing::IsSupersetOf({"1/2", "The download broke off. Check your network and "
                                                           "tap to go on."}));
        if (i) engine().device.settings.ScaleFactor = 2; // such displays need no download
        press(ok());
    }
    steps(5);
    EXPECT_EQ(shown, 1);
}
