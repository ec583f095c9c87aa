#include "art/Description.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/ProgramFolder.h"
#include "engine/ArmatureData.h"
#include "tables/Tables.h"
#include "tests/LoadedTables.h"

#include <gtest/gtest.h>

namespace {
/// What the build has made.
const std::filesystem::path DATA = programFolder() / "data";

std::vector<std::string> wordsBelow(const Line& line) {
    std::vector<std::string> all;
    for (const Line& each : line.below)
        for (const std::string& word : each.words) std::ranges::copy(unfold(word), std::back_inserter(all));
    return all;
}

void checkAtlas(const std::string& atlas, const std::vector<std::string>& frames) {
    for (const char* set : {"plist", "plist-sd"}) {
        const auto file = readFile(DATA / set / (atlas + ".plist"));
        ASSERT_TRUE(file) << set << ' ' << atlas;
        const Json known = Json::parse(*file).at("frames");
        for (const std::string& frame : frames)
            EXPECT_TRUE(known.contains(frame + ".png")) << atlas << ' ' << frame;
    }
}

/// The figure of a file, or of a folder.
std::optional<ArmatureData> readFigure(const std::filesystem::path& path) {
    const std::string name = path.filename();
    for (const auto& each : {path, path / (name + ".ExportJson"), path / (name + "_Act.ExportJson")})
        if (const auto file = DATA / "armature" / each; std::filesystem::is_regular_file(file))
            return ArmatureData(*readFile(file));
    return {};
}

void checkFigure(const std::string& folder, const std::vector<Line>& wanted) {
    const auto figure = readFigure(folder);
    ASSERT_TRUE(figure) << folder;
    for (const Line& line : wanted) {
        if (line.word(0) == "bones") {
            for (size_t i = 1; i < line.words.size(); ++i)
                EXPECT_GE(figure->findBone(line.words[i]), 0) << folder << ' ' << line.words[i];
            continue;
        }
        for (const std::string& name : unfold(line.word(0))) {
            const int index = std::isdigit(name[0]) ? std::stoi(name) : figure->findAnimation(name);
            ASSERT_TRUE(index >= 0 && index < int(figure->animations.size())) << folder << ' ' << name;
            const ArmatureData::Animation& animation = figure->animations[size_t(index)];
            if (line.words.size() > 1) {
                EXPECT_EQ(animation.loop, line.words[1] == "loop") << folder << ' ' << name;
            }
            for (size_t i = 2; i < line.words.size(); ++i)
                EXPECT_EQ(std::ranges::count(animation.events, line.words[i], &ArmatureData::Event::name), 1)
                    << folder << ' ' << name << ' ' << line.words[i];
        }
    }
}
}

/// Who waits for an event that never comes stands still for ever.
TEST(Manifest, EverythingThatTheGameNamesIsThere) {
    for (const Line& line : readDescription("tests/art/manifest.txt")) {
        if (line.word(0) == "atlas")
            checkAtlas(line.word(1), wordsBelow(line));
        else if (line.word(0) == "pictures")
            for (const std::string& picture : wordsBelow(line)) {
                EXPECT_TRUE(std::filesystem::exists(DATA / "plist" / (picture + ".png"))) << picture;
                EXPECT_TRUE(std::filesystem::exists(DATA / "plist-sd" / (picture + ".png"))) << picture;
            }
        else if (line.word(0) == "sounds")
            for (const std::string& sound : wordsBelow(line))
                EXPECT_TRUE(std::filesystem::exists(DATA / (sound + ".mp3"))) << sound;
        else
            for (const std::string& folder : unfold(line.word(0))) checkFigure(folder, line.below);
    }
}

TEST(Manifest, EverythingThatTheTablesShowIsThere) {
    std::set<std::string> frames;
    for (const auto& file : std::filesystem::recursive_directory_iterator(DATA / "plist"))
        if (file.path().extension() == ".plist") {
            const Json atlas = Json::parse(*readFile(file.path()));
            for (const auto& [frame, place] : atlas.at("frames").items()) frames.insert(frame);
        }
    const auto check = [&](const auto& table, auto picture) {
        for (const auto& row : table) {
            const std::string& name = row.*picture;
            EXPECT_TRUE(name.size() < 2 || frames.contains(name)) << name;
        }
    };
    const Tables& all = tables();
    check(all.EquipCsv, &EquipRow::ItemShow);
    check(all.TowerCsv, &TowerRow::IconTower);
    check(all.TowerPieces, &TowerPieceRow::ModelID);
    check(all.TowerSkillCsv, &TowerSkillRow::SkillFile);
    check(all.MonsterSkillCsv, &MonsterSkillRow::Icon);
    check(all.ToolCsv, &ToolRow::photo);
    check(all.MissionCsv, &MissionRow::picture);
    check(all.BonusCsv, &BonusRow::picture);
    for (const ObstacleRow& row : all.BlockCsv) {
        if (row.ID.empty() || (row.ID >= "Level4_" && row.ID < "Level7_")) continue; // worlds to come
        const bool known =
            frames.contains(row.ModelID) || all.MonsterEffectCsv.find(row.ModelID) || readFigure(row.file());
        EXPECT_TRUE(known) << row.ID << ' ' << row.ModelID;
    }
}
