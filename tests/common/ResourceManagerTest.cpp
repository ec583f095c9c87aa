#include "src/common/ResourceManager.h"
#include "tests/engine/PackageServer.h"

TEST_F(PackageServer, AnUpdateThatFailsCanBeTriedAgain) {
    publish("hot", "1", {{"a.txt", "new"}});
    const auto check = [&](const std::string& base, const std::string& name) {
        std::optional<bool> answer;
        ResourceManager::checkUpdate(base, name, {nobody, [&](bool isNew) { answer = isNew; }});
        EXPECT_TRUE(wait([&] { return answer.has_value(); }));
        return answer == true;
    };
    EXPECT_FALSE(check("", "hot"));
    EXPECT_FALSE(check(address, ""));
    ASSERT_TRUE(check(address, "hot"));

    const auto update = [&] {
        std::optional<bool> result;
        ResourceManager::update({}, {nobody, [&](bool ok) { result = ok; }});
        EXPECT_TRUE(wait([&] { return result.has_value(); }));
        return result;
    };
    std::filesystem::remove(served / "hot.zip");
    EXPECT_EQ(update(), false);
    publish("hot", "1", {{"a.txt", "new"}});
    EXPECT_EQ(update(), true);
    EXPECT_EQ(readFile(folder / "tmpdir/a.txt"), "new");
    EXPECT_FALSE(check(address, "hot"));
}

TEST_F(PackageServer, WorldsComeInTheirOrderWhereTheyAreNeeded) {
    for (const char* world : {"w2", "w3", "w4"}) publish(world, "1", {{world, "art"}});
    ResourceManager::checkUpdate(address, "", [](bool) {});
    EXPECT_TRUE(ResourceManager::checkWorldResExist(3));

    engine().device.settings.ScaleFactor = 1.9;
    engine().device.settings.Wifi = false;
    EXPECT_TRUE(ResourceManager::checkWorldResExist(1));
    EXPECT_FALSE(ResourceManager::checkWorldResExist(2));
    ResourceManager::tryDownload();
    steps(1);

    // One that is asked for while it comes by itself is not fetched twice.
    engine().device.settings.Wifi = true;
    ResourceManager::tryDownload();
    std::vector<bool> results;
    ResourceManager::downloadWorldRes(2, {}, {nobody, [&](bool ok) { results.push_back(ok); }});
    EXPECT_TRUE(wait([] { return ResourceManager::checkWorldResExist(3); }));
    steps(20);
    EXPECT_EQ(results, std::vector{true});
    EXPECT_EQ(readFile(folder / "download/w2"), "art");
    EXPECT_FALSE(ResourceManager::checkWorldResExist(4)) << "there are 90 levels";
    EXPECT_EQ(engine().store.getInteger("WorldResourceID"), 3);
}
