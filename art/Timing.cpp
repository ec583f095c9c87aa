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
}

Timings::Timings(const std::filesystem::path& root) {
    for (Line& line : readDescription(root / "art/timing.txt"))
        if (!mLines.emplace(line.word(0), std::move(line.below)).second) line.fail("stands there twice");

    const auto config = root / "res/config";
    for (const Row& row : readTable(config / "Tower.csv")) {
        mFiles[row.at("ModelID")] = withoutEnding(row.at("ModelFile"));
        mAttackSeconds[row.at("ModelID")] = toNumber(row.at("AtkTime")).value_or(1);
    }

    std::map<std::string, Row> skills;
    for (const Row& row : readTable(config / "MonsterSkill.csv")) skills[row.at("ID")] = row;
    for (const Row& row : readTable(config / "Monster.csv")) {
        const std::string& model = row.at("ModelID");
        mFiles[model] = withoutEnding(row.at("ModelFile"));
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

Timing Timings::of(const std::vector<std::string>& families, const std::string& figure) const {
    Timing timing;
    std::optional<size_t> gap; ///< where the next lines go
    const auto add = [&](const Animation& one) {
        for (Animation& other : timing.animations)
            if (other.name == one.name) return void(other = one);
        const size_t place = gap ? (*gap)++ : timing.animations.size();
        timing.animations.insert(timing.animations.begin() + long(place), one);
    };
    const auto skills = mSkillAnimations.find(figure);
    const auto seconds = mAttackSeconds.find(figure);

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
                timing.size = {line.number(1), line.number(2)};
                timing.centred = line.words.size() > 3 && line.words[3] == "centred";
            } else if (line.word(1) == "at") {
                timing.places[line.word(0)] = {line.number(2), line.number(3)};
            } else {
                for (const Animation& one :
                     readAnimations(line, seconds == mAttackSeconds.end() ? 1 : seconds->second)) {
                    // A line named like a column of the skill table stands for what the monster's skills
                    // name.
                    if (!one.name.ends_with("Animation")) {
                        add(one);
                    } else if (skills != mSkillAnimations.end()) {
                        for (const auto& [column, animation] : skills->second) {
                            if (column != one.kind) continue;
                            const bool known =
                                std::any_of(timing.animations.begin(), timing.animations.end(),
                                            [&](const Animation& a) { return a.name == animation; });
                            if (known) continue;
                            Animation named = one;
                            named.name = animation;
                            add(named);
                        }
                    }
                }
            }
        }
        if (nextGap) gap = nextGap;
    }
    return timing;
}
