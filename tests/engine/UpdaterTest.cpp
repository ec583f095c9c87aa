#include "engine/Updater.h"
#include "tests/engine/PackageServer.h"

namespace fs = std::filesystem;

namespace {
Contents contentsOf(const fs::path& folder) {
    Contents found;
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && entry.path().filename() != "installed.json")
            found[fs::relative(entry.path(), folder)] = readFile(entry.path()).value();
    return found;
}
}

/// The folder "data" is kept up to date.
class UpdaterTest : public PackageServer {
protected:
    const fs::path data = engine().files.createFolder("data");

    Updater updater(const std::string& name) const {
        return {address + "/" + name + ".zip", address + "/" + name + ".ver", data};
    }

    bool isNew(const std::string& name) {
        std::optional<bool> answer;
        updater(name).check([&](bool found) { answer = found; });
        EXPECT_TRUE(wait([&] { return answer.has_value(); }));
        return answer == true;
    }

    Updater::Result update(const std::string& name) {
        std::vector<Updater::Result> results;
        updater(name).update([&](double percent) { progress = percent; },
                             [&](Updater::Result result) { results.push_back(result); });
        EXPECT_TRUE(wait([&] { return !results.empty(); }));
        steps(3);
        EXPECT_EQ(results.size(), 1u);
        return results.at(0);
    }
    double progress = 0;
};

TEST_F(UpdaterTest, ReplacesThePackageAndNothingElse) {
    publish("w2", "1", {{"other.txt", "other"}});
    EXPECT_EQ(update("w2"), Updater::Result::Done);
    publish("hot", "1", {{"res/a.txt", "old"}, {"res/b.txt", "b"}});
    EXPECT_TRUE(isNew("hot"));
    EXPECT_EQ(update("hot"), Updater::Result::Done);
    EXPECT_FALSE(isNew("hot"));
    EXPECT_EQ(update("hot"), Updater::Result::NoNewVersion);

    engine().files.addSearchPath(data);
    EXPECT_EQ(engine().files.read("res/b.txt"), "b");
    publish("hot", "2", {{"res/a.txt", "new"}});
    EXPECT_EQ(update("hot"), Updater::Result::Done);
    EXPECT_EQ(contentsOf(data), (Contents{{"other.txt", "other"}, {"res/a.txt", "new"}}));
    EXPECT_FALSE(engine().files.exists("res/b.txt"));

    fs::remove_all(data);
    EXPECT_TRUE(isNew("hot"));
}

TEST_F(UpdaterTest, WhatIsNoVersionFileNamesNoVersion) {
    publish("hot", "1", {{"a.txt", "a"}});
    const std::string sound = readFile(served / "hot.ver").value();
    for (const std::string& other : {std::string("<html>\n<p>This domain is for sale!</p>\n</html>"),
                                     std::string("2"), sound + "\n", sound.substr(0, 30), sound.substr(1)}) {
        writeFile(served / "hot.ver", other);
        EXPECT_FALSE(isNew("hot")) << other;
    }
    writeFile(served / "hot.ver", sound);
    EXPECT_TRUE(isNew("hot"));
}

TEST_F(UpdaterTest, TellsHowMuchHasArrived) {
    Random random;
    std::string noise(5'000'000, '\0');
    for (char& byte : noise) byte = char(random.bits());
    publish("large", "1", {{"noise", noise}});
    EXPECT_EQ(update("large"), Updater::Result::Done);
    EXPECT_GT(progress, 0);
    EXPECT_LE(progress, 100);
    EXPECT_EQ(contentsOf(data).at("noise"), noise);
}

TEST_F(UpdaterTest, WhatCannotBeTrustedChangesNothing) {
    publish("hot", "1", {{"a.txt", "old"}});
    ASSERT_EQ(update("hot"), Updater::Result::Done);

    const fs::path zip = served / "hot.zip", version = served / "hot.ver";
    const std::map<std::string, std::function<void()>> cases{
        {"bytes changed",
         [&] {
             std::string bytes = readFile(zip).value();
             bytes[40] ^= 1;
             writeFile(zip, bytes);
         }},
        {"another version number", [&] { writeFile(version, "3" + readFile(version)->substr(1)); }},
        {"another package",
         [&] {
             publish("w2", "2", {{"a.txt", "w2"}});
             fs::rename(served / "w2.zip", zip);
             fs::rename(served / "w2.ver", version);
         }},
        {"no signature", [&] { writeFile(version, "2"); }},
        {"no package", [&] { fs::remove(zip); }},
        {"no key", [&] { engine().device.settings.UpdateKey = ""; }},
        {"an entry above the folder",
         [&] {
             publish("hot", "2", {{"a.txt", "2"}, {"../out.txt", "2"}});
         }},
        {"an entry at the root",
         [&] {
             publish("hot", "2", {{"a.txt", "2"}, {"/tmp/krovant-out", "2"}});
         }},
        {"an entry that is no file",
         [&] {
             publish("hot", "2", {{"a.txt", "2"}, {"a.txt/b", "2"}});
         }},
        {"signed, but no zip file",
         [&] {
             writeFile(zip, "no zip file");
             signPackage(zip, "2", SECRET);
         }},
    };
    for (const auto& [name, spoil] : cases) {
        engine().device.settings.UpdateKey = OPEN;
        publish("hot", "2", {{"a.txt", "new"}});
        spoil();
        const Contents before = contentsOf(folder);
        EXPECT_EQ(update("hot"), Updater::Result::Failed) << name;
        EXPECT_EQ(contentsOf(folder), before) << name;
    }
    EXPECT_FALSE(fs::exists("/tmp/krovant-out"));
    EXPECT_TRUE(isNew("hot"));
}

/// Disks fail, and players tidy up: the next update sets right what it finds.
TEST_F(UpdaterTest, WhateverStandsInTheWayGoes) {
    const auto becomesFile = [](const fs::path& place) {
        fs::remove_all(place);
        writeFile(place, "x");
    };
    const auto record = [&](const char* text) { writeFile(data / "installed.json", text); };
    const std::map<std::string, std::function<void()>> cases{
        {"a file in place of the folder", [&] { becomesFile(data); }},
        {"a file in place of a folder in it", [&] { becomesFile(data / "res"); }},
        {"a file in place of the parts", [&] { becomesFile(data.string() + ".part"); }},
        {"a folder in place of a file",
         [&] {
             fs::remove(data / "res/a.txt");
             fs::create_directories(data / "res/a.txt/b");
         }},
        {"a record that is none", [&] { record("[1,2"); }},
        {"a record of another kind", [&] { record(R"({"hot.zip": "1"})"); }},
        {"a record that leads out", [&] { record(R"({"hot.zip": {"version": "1", "files": ["../x"]}})"); }},
    };
    for (const auto& [name, spoil] : cases) {
        fs::remove_all(data);
        publish("hot", "1", {{"res/a.txt", "old"}});
        ASSERT_EQ(update("hot"), Updater::Result::Done);
        spoil();
        publish("hot", "2", {{"res/a.txt", "new"}});
        EXPECT_EQ(update("hot"), Updater::Result::Done) << name;
        EXPECT_EQ(contentsOf(data), (Contents{{"res/a.txt", "new"}})) << name;
    }
}
