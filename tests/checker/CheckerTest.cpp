#include "checker/Checker.h"
#include "base/Files.h"
#include "base/Json.h"
#include "src/common/Module.h"
#include "tables/LevelMap.h"
#include "tests/engine/Headless.h"

#include <regex>
#include <set>

using testing::HasSubstr;

/// The game's own data, and a place to break it.
class CheckerTest : public Headless {
protected:
    std::vector<std::string> report;
    std::optional<Checker> checker;

    void SetUp() override {
        engine().files.addSearchPath(folder / "broken");
        Module::start(".");
        checker.emplace([this](const std::string& line) { report.push_back(line); });
    }

    /// What ends the walk when this stands on a cell of the first map.
    std::string faultOf(int cell, const Json& content) {
        const std::string file = mapFile(1), broken = folder / "broken" / file;
        Json map = Json::parse(*readFile("res" / std::filesystem::path(file)));
        map.at("GTable").at(size_t(cell % 10 - 1 + (MAP_ROWS - cell / 10) * MAP_COLUMNS)) = content;
        std::filesystem::create_directories(std::filesystem::path(broken).parent_path());
        writeFile(broken, map.dump());
        engine().files.forgetFound();
        try {
            checker->checkMap(1);
        } catch (const std::exception& fault) { return fault.what(); }
        return "";
    }
};

TEST_F(CheckerTest, NothingStandsOnTheRoadOfAMap) {
    const std::string file = "res" / std::filesystem::path(mapFile(1));
    const LevelMap map(*readFile(file), file);
    const int road = map.paths[0][3];
    const int ground = 75;
    const Json tower{
        {"ID", "T0101"}, {"Level", 1}, {"Head", "1B3S1T1"}, {"MainHand", "1B1S1T1"}, {"OffHand", "1B2S1T1"}};
    const auto towerWith = [&](const char* field, const Json& value) {
        Json changed = tower;
        changed[field] = value;
        return Json{{"Tower", changed}};
    };
    EXPECT_EQ(faultOf(ground, {{"Tower", tower}}), "");
    const struct {
        int cell;
        Json content;
        std::string fault;
    } cases[]{
        {road, {{"Block", "Level1_1x1ob1"}}, "Block:Level1_1x1ob1 is be set on the road"},
        {road, {{"Grid", "rg1"}}, "Grid:rg1 is be set on the road"},
        {road, {{"Tower", tower}}, "sealTowerID:T0101 is be set on the road"},
        {ground, {{"Block", "flag1"}}, "Block:flag1, the rail is not be set on the PATH_GU gird"},
        {ground, towerWith("ID", "T9901"), "sealTowerID:T9901 is not in Tower.csv"},
        {ground, towerWith("Level", 0), "tower level can't be less than 1"},
        {ground, towerWith("Level", 4), "tower level can't be greater than 3"},
        {ground, towerWith("Head", "hat"), "Head equipID:hat is not in equip.csv"},
    };
    for (const auto& [cell, content, fault] : cases)
        EXPECT_THAT(faultOf(cell, content),
                    testing::AllOf(HasSubstr(fault),
                                   HasSubstr(text(". grid.x:", cell % 10, ", gird.y:", cell / 10))));
}

TEST_F(CheckerTest, FiguresMustSayWhatBattlesWaitFor) {
    const auto figure = folder / "broken/Eff/Monster/SpiderEgg_Cast/SpiderEgg_Cast.ExportJson";
    std::filesystem::create_directories(figure.parent_path());
    Json art =
        Json::parse(*readFile("build/data/armature/Eff/Monster/SpiderEgg_Cast/SpiderEgg_Cast.ExportJson"));
    for (Json& animation : art.at("animations")) animation.erase("events");
    writeFile(figure, art.dump());
    checker->checkMonsters();
    checker->checkEffects();
    while (checker->isPlaying()) steps(1);
    EXPECT_THAT(checker->complaints(), testing::Contains(HasSubstr("lost frameEvent name is:onSpawn.")));
    EXPECT_EQ(report.back(), *readFile(engine().files.writable("log")));
}

TEST_F(CheckerTest, EveryLayoutThatIsUsedExists) {
    const auto find = [](const std::string& text, const char* pattern, auto use) {
        const std::regex expression(pattern);
        for (std::sregex_iterator at(text.begin(), text.end(), expression), end; at != end; ++at)
            use((*at)[1].str(), (*at)[2].str());
    };
    std::map<std::string, std::string> files;
    find(*readFile("src/common/CCBResource.h"), "auto (\\w+) =\\s+\"([^\"]+)\"",
         [&](const std::string& name, const std::string& file) { files[name] = file; });
    std::set<std::string> used;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("src"))
        if (entry.is_regular_file())
            find(*readFile(entry.path()), "CCBResource::(Effect|UI)::(\\w+)",
                 [&](const std::string&, const std::string& name) { used.insert(name); });
    EXPECT_GT(used.size(), 50u);
    for (const auto& [name, file] : files)
        EXPECT_TRUE(!used.contains(name) || engine().files.exists(file)) << name << ": " << file;
}
