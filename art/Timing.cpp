#include "art/Timing.h"

#include "base/Csv.h"
#include "base/Files.h"
#include "base/Text.h"

namespace {
using Row = std::map<std::string, std::string>;

/// The rows of a table as texts by column name.
std::vector<Row> readTable(const std::filesystem::path& file) {
    const auto bytes = readFile(file);
    if (!bytes) throw std::runtime_error("cannot read " + file.string());
    CsvReader reader(*bytes, file.filename());
    std::vector<std::string> names;
    std::vector<Row> rows;
    reader.next(); // the descriptions
    reader.next();
    for (const std::string_view header : reader.cells()) names.push_back(CsvColumn(header).name);
    while (reader.next()) {
        Row& row = rows.emplace_back();
        for (size_t i = 0; i < std::min(names.size(), reader.cells().size()); ++i)
            row[names[i]] = reader.cells()[i];
    }
    return rows;
}

std::string withoutEnding(const std::string& file) { return std::filesystem::path(file).replace_extension(); }

/// "Idle 1.4 loop", "BasicAttack{,_LT,_LB} 0.7 once onAttackCB@60".
std::vector<Animation> readAnimations(const Line& line, double attackSeconds) {
    std::vector<Animation> all;
    for (const std::string& name : unfold(line.word(0))) {
        Animation& one = all.emplace_back();
        one.name = one.kind = name;
        one.seconds = line.word(1) == "AtkTime" ? attackSeconds : line.number(1);
        if (line.word(2) != "loop" && line.word(2) != "once") line.fail("neither loop nor once");
        one.loop = line.word(2) == "loop";
        for (size_t i = 3; i < line.words.size(); ++i) {
            const size_t at = line.words[i].find('@');
            const auto share =
                at == std::string::npos ? std::nullopt : toNumber(line.words[i].substr(at + 1));
            if (!share) line.fail("no event@percent: " + line.words[i]);
            one.events.emplace_back(line.words[i].substr(0, at), *share / 100);
        }
    }
    return all;
}

/// Towers measure to the middle of a body. It must not be higher above the road than those who stand on the
/// next square below can reach: fists and swords on the ground, shots in the air.
double mostHeight(const Row& monster) {
    constexpr double FEET = -27.5, ON_GROUND = 20, IN_FLIGHT = 75; ///< points above the middle of the road
    const auto number = [&](const char* column) { return toNumber(monster.at(column)).value_or(0); };
    const double highest = number("IsFlight") == 1 ? IN_FLIGHT : ON_GROUND;
    return 2 * (highest - FEET - number("FlightHeight")) / number("Scale");
}
}

Timings::Timings(const std::filesystem::path& root) {
    for (const Line& line : readDescription(root / "art/timing.txt"))
        for (const std::string& name : unfold(line.word(0)))
            if (!mLines.emplace(name, line.below).second) line.fail("stands there twice");

    const auto config = root / "res/config";
    for (const Row& row : readTable(config / "Tower.csv")) {
        mFiles[row.at("ModelID")] = withoutEnding(row.at("ModelFile"));
        mAttackSeconds[row.at("ModelID")] = toNumber(row.at("AtkTime")).value_or(1);
    }
    for (const Row& row : readTable(config / "Effect.csv")) {
        const std::string& name = row.at("Name");
        if (name.empty()) continue;
        mFiles[name] = std::filesystem::path(row.at("Path") + "/").parent_path() / name;
        Animation& play = mEffects[name];
        play.name = play.kind = "play";
        play.loop = row.at("Type") == "Loop";
        play.seconds = play.loop ? 0.9 : 0.45;
        if (const std::string& sound = row.at("SoundEvent"); !sound.empty()) play.events = {{sound, 0.03}};
    }

    std::map<std::string, Row> skills;
    for (const Row& row : readTable(config / "MonsterSkill.csv")) skills[row.at("ID")] = row;
    for (const Row& row : readTable(config / "Monster.csv")) {
        const std::string& model = row.at("ModelID");
        mFiles[model] = withoutEnding(row.at("ModelFile"));
        const auto [most, isNew] = mMostHeights.try_emplace(model, mostHeight(row));
        if (!isNew) most->second = std::min(most->second, mostHeight(row));
        for (const std::string& skill : splitList(row.at("Skill")))
            for (const char* column : {"CasterAnimation", "IdleAnimation", "BuffStartAnimation",
                                       "BuffAnimation", "BuffEndAnimation"})
                if (const std::string& name = skills[skill][column]; !name.empty())
                    mSkillAnimations[model].emplace_back(column, name + "L");
    }
}

const std::string& Timings::file(const std::string& figure) const {
    static const std::string none;
    const auto found = mFiles.find(figure);
    return found == mFiles.end() ? none : found->second;
}

std::vector<Animation> Timings::animations(const Line& line, const std::string& figure) const {
    const auto seconds = mAttackSeconds.find(figure);
    std::vector<Animation> all = readAnimations(line, seconds == mAttackSeconds.end() ? 1 : seconds->second);
    if (!line.word(0).ends_with("Animation")) return all;

    // The line is named like a column of the skill table: it stands for what the monster's skills name there.
    const Animation pattern = all[0];
    all.clear();
    const auto skills = mSkillAnimations.find(figure);
    if (skills == mSkillAnimations.end()) return all;
    for (const auto& [column, name] : skills->second)
        if (column == pattern.kind) {
            all.push_back(pattern);
            all.back().name = name;
        }
    return all;
}

Timing Timings::of(const std::vector<std::string>& families, const std::string& figure) const {
    Timing timing;
    std::optional<size_t> gap; ///< where the figure's own lines go
    std::vector<std::string> names = families;
    names.push_back(figure);
    for (const std::string& name : names) {
        const auto lines = mLines.find(name);
        if (lines == mLines.end()) continue;
        std::optional<size_t> nextGap;
        for (const Line& line : lines->second) {
            if (line.word(0) == "...") {
                nextGap = timing.animations.size();
            } else if (line.word(0) == "size") {
                timing.width = line.number(1), timing.height = line.number(2);
                timing.centred = line.words.size() > 3 && line.words[3] == "centred";
            } else if (line.word(1) == "at") {
                timing.places[line.word(0)] = {line.number(2), line.number(3)};
            } else {
                for (const Animation& one : animations(line, figure)) {
                    const auto known =
                        std::find_if(timing.animations.begin(), timing.animations.end(),
                                     [&](const Animation& other) { return other.name == one.name; });
                    if (known == timing.animations.end())
                        timing.animations.insert(gap ? timing.animations.begin() + long((*gap)++) : known,
                                                 one);
                    else if (one.kind == one.name)
                        *known = one; // what a skill names may be there already, like the walk
                }
            }
        }
        if (nextGap) gap = nextGap;
    }
    if (const auto most = mMostHeights.find(figure); most != mMostHeights.end())
        timing.height = std::min(timing.height, most->second);
    if (const auto effect = mEffects.find(figure); timing.animations.empty() && effect != mEffects.end())
        timing.animations = {effect->second};
    return timing;
}
