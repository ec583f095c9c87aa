/*
 * Checks that a Baker makes only what is new or has changed, and removes what it made once the
 * source is gone. Every pass creates a new Baker, so what it knows of earlier passes comes from
 * the folder and its baked.json.
 */
#include "art/Baker.h"
#include "base/Files.h"
#include "base/TemporaryFolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(Baker, MakesWhatHasChangedAndRemovesWhatIsGone) {
    const TemporaryFolder folder;
    std::vector<std::string> made;
    const auto bake = [&](const std::map<std::string, std::string>& sources) {
        made.clear();
        Baker baker(folder / "baked.json");
        for (const auto& [name, content] : sources)
            baker.add(folder / name, content, [&, name] {
                made.push_back(name);
                writeFile(folder / name, "");
            });
        baker.run();
        baker.removeOthers();
        return made;
    };
    // Never added to a baker, so it has to outlast every pass.
    writeFile(folder / "by another.png", "");
    EXPECT_THAT(bake({{"a.png", "1"}}), ElementsAre("a.png"));
    EXPECT_THAT(bake({{"a.png", "1"}, {"b.plist", "1"}}), ElementsAre("b.plist"));
    writeFile(folder / "b.pngs", ""); // the atlas's pictures
    // No longer asked for, b.plist goes, and b.pngs goes with it although no recipe here wrote it.
    EXPECT_THAT(bake({{"a.png", "2"}}), ElementsAre("a.png"));
    EXPECT_FALSE(std::filesystem::exists(folder / "b.plist") || std::filesystem::exists(folder / "b.pngs"));
    EXPECT_TRUE(std::filesystem::exists(folder / "a.png"));
    EXPECT_TRUE(std::filesystem::exists(folder / "by another.png"));
}
