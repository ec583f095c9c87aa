#include "src/common/Module.h"
#include "src/common/Config.h"
#include "tables/Messages.h"
#include "tables/Tables.h"
#include "tests/engine/Headless.h"

namespace fs = std::filesystem;

class ModuleTest : public Headless {
protected:
    const fs::path root = engine().files.createFolder("root"), update = engine().files.writable("tmpdir");

    static void write(const fs::path& file, const std::string& content) {
        fs::create_directories(file.parent_path());
        writeFile(file, content);
    }
    void start(const std::string& version = "1.0", double scale = 2) {
        running.reset();
        running = std::make_unique<Engine>(Engine::Options{folder, {640, 960}, &clock});
        engine().device.settings.AppVersion = version;
        engine().device.settings.ScaleFactor = scale;
        Module::start(root);
    }
};

TEST_F(ModuleTest, UpdatesGoFirstAndEndWithTheirAppVersion) {
    start();
    write(root / "res/a.txt", "by hand");
    write(root / "build/data/a.txt", "made");
    EXPECT_EQ(engine().files.read("a.txt"), "made");
    write(update / "res/a.txt", "update");
    Module::leave();
    start();
    EXPECT_EQ(engine().files.read("a.txt"), "update");
    start("1.1");
    EXPECT_EQ(engine().files.read("a.txt"), "made");
}

/// Maps and settings of an update are made for its tables.
TEST_F(ModuleTest, AnUpdateThatDoesNotFitTogetherIsLeftOut) {
    write(update / "config.json", R"({"PlatformName": "New"})");
    const fs::path skills = modulePath("CsvMonsterSkillCsv");
    const std::string sound = readFile("build/data" / skills).value();
    const size_t rows = sound.find('\n', sound.find('\n') + 1), second = sound.find('\n', rows + 1);
    write(update / "res" / skills,
          "-" + sound.substr(sound.find('\n'), rows - sound.find('\n')) + sound.substr(second));
    engine().store.set("AppVersion", engine().device.AppVersion());
    Module::start(".");
    EXPECT_NE(config().PlatformName, "New");

    write(update / "res" / skills, sound);
    Module::readData();
    EXPECT_EQ(config().PlatformName, "New");
}

/// It may fit together and still hold what no battle can bear.
TEST_F(ModuleTest, ARunAfterOneThatFailedDoesWithoutTheUpdate) {
    const std::function<void()> crash = [] {}, quit = Module::leave;
    const auto doubt = [] { Module::doubtUpdate(), Module::leave(); };
    const auto halt = [] {
        engine().guard([] { throw std::runtime_error("broken"); });
        Module::leave();
    };
    start(), quit();
    write(root / "res/a.txt", "packaged");
    write(update / "res/a.txt", "update");
    for (const auto& fail : {crash, std::function(doubt), std::function(halt)}) {
        start(), fail();
        for (const char* used : {"packaged", "update"}) {
            start();
            EXPECT_EQ(engine().files.read("a.txt"), used);
            quit();
        }
    }
}

TEST_F(ModuleTest, TheDisplayChoosesTheArt) {
    write(root / "build/data/plist/a.png", "large");
    write(root / "build/data/plist-sd/a.png", "small");
    for (const auto& [scale, art] : {std::pair{1.5, "small"}, {1.6, "large"}}) {
        start("1.0", scale);
        EXPECT_EQ(engine().files.read("a.png"), art) << scale;
    }
}

TEST_F(ModuleTest, SettingsKeepWhatAnUpdateDoesNotSet) {
    write(root / "res/config.json", R"({"GuestMode": 2, "ServerURL": "example.org:80", "LanguageID": "CN"})");
    start();
    EXPECT_EQ(config().GuestMode, 2);
    EXPECT_EQ(config().UnlockTollgate, 90);
    config().AllowShare = true;
    config().mDebugMode = 1;

    write(update / "config.json", R"({"GuestMode": 4, "Weibo": "http://example.org", "LanguageID": "EN"})");
    Module::readData();
    EXPECT_EQ(config().GuestMode, 4);
    EXPECT_EQ(config().Weibo, "http://example.org");
    EXPECT_EQ(getMessage("HintReLogin"), "Network error, please re-login");
    EXPECT_EQ(config().ServerURL, "example.org:80");
    EXPECT_TRUE(config().AllowShare);
    EXPECT_EQ(std::exchange(config().mDebugMode, 0), 1);

    write(update / "config.json", R"({"LanguageID": "XX"})");
    Module::readData();
    EXPECT_EQ(engine().language, systemLanguage());
    EXPECT_NE(getMessage("HintReLogin"), "HintReLogin");

    for (const char* broken : {"{\"GuestMode\": ", "[1]", R"({"GuestMode": "many"})"}) {
        write(update / "config.json", broken);
        Module::readData();
        EXPECT_EQ(config().GuestMode, 2) << broken;
    }
}
