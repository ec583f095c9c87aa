#include "base/Csv.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/ProgramFolder.h"
#include "base/Text.h"
#include "tables/Tables.h"
#include "tools/defender/Trial.h"

#include <cmath>
#include <iostream>

namespace {
constexpr double MIN = 0.5, MAX = 100; ///< of a rate
constexpr double WEAK = 0.8; ///< share of the power that players have at which a level can still be won
constexpr int ROUNDS = 14;
constexpr int BATTLES = 10; ///< of a round, for strong teams and for weak ones

/// From 0 for the first of ten levels to 1 for the last.
double placeInTen(int level) { return (getTollgateIndex(level) + 9) % 10 / 9.; }

/// Lives that strong teams have left: fewer from level to level, and most when the next ten begin.
double wantedLives(int level) { return (isHardLevel(level) ? 6 : 8) - 4 * placeInTen(level); }

/// Lives that weak teams keep at least.
constexpr double LEAST_REST = 2;

using Rows = std::vector<WaveRow>;

bool isBossRow(const WaveRow& row) {
    return tables().MonsterCsv.at(tables().MonsterGroupCsv.at(row.Name).runs[0].id).Type == MonsterType::Boss;
}

int countMonsters(const WaveRow& row) {
    int monsters = 0;
    for (const MonsterRun& run : tables().MonsterGroupCsv.at(row.Name).runs) monsters += run.count;
    return monsters;
}

/// How hard the weakest of these monsters is to stop.
double toughness(const WaveRow& row) {
    double least = INFINITY;
    for (const MonsterRun& run : tables().MonsterGroupCsv.at(row.Name).runs) {
        if (run.id.empty()) continue;
        const MonsterRow& monster = tables().MonsterCsv.at(run.id);
        least = std::min(least, monster.HP * monster.MoveSpeedLevel
                                    * (1 + 0.01 * (monster.PDefLevel + monster.MDefLevel)));
    }
    return least;
}

/// Turns the rates of a level until it is as hard as wanted. Most of its monsters are a crowd, which even a
/// weak team stops. A few are so tough that most of them get through whatever the team: they cost the lives.
/// (If all were alike, all would get through at once, and the level would be a wall.)
class Rater {
public:
    Rater(Trials& trials, int level) : mTrials(trials), mLevel(level), mRows(copyRows()) {}

    Rows rate() {
        if (tables().TollgateScv.at(mLevel).Classification == TollgateType::Time)
            followClock();
        else
            chooseFew(), followLives();
        return mRows;
    }

private:
    enum class Kind { Crowd, Few, Given };
    struct Result {
        double lives = 0, clock = 0; ///< means; none are left after a defeat
        double defeats = 0;          ///< their share
    };

    Rows copyRows() const {
        const std::span rows = tables().WaveCsv.find(mLevel);
        return {rows.begin(), rows.end()};
    }

    Result play(int round, double share) {
        // Nobody else reads them here.
        const std::span rows = tables().WaveCsv.find(mLevel);
        std::ranges::copy(mRows, const_cast<WaveRow*>(rows.data()));
        Result result;
        for (int i = 0; i < BATTLES; ++i) {
            const Trial trial = mTrials.play(mLevel, round * BATTLES + i, share);
            result.lives += trial.won ? double(trial.lives) / BATTLES : 0;
            result.clock += trial.won ? double(trial.clock) / BATTLES : 0;
            result.defeats += trial.won ? 0 : 1. / BATTLES;
        }
        return result;
    }

    /// The toughest small groups of the earlier waves, while the defence is still thin: some more than are to
    /// get through.
    void chooseFew() {
        std::map<int, double> least; // rate of each wave
        for (const WaveRow& row : mRows)
            if (!isBossRow(row)) {
                double& rate = least.try_emplace(row.Wave, MAX).first->second;
                rate = std::min(rate, row.HPRate);
            }
        std::vector<size_t> small;
        for (size_t i = 0; i < mRows.size(); ++i) {
            WaveRow& row = mRows[i];
            mKinds.push_back(isGiven(i) ? Kind::Given : Kind::Crowd);
            if (isGiven(i)) continue;
            row.HPRate = least.at(row.Wave);
            if (row.Wave > 1 && row.Wave <= mRows.back().Wave / 2 + 1 && countMonsters(row) <= 4)
                small.push_back(i);
        }
        std::ranges::stable_sort(small, std::greater(), [&](size_t i) { return toughness(mRows[i]); });
        int left = int(std::lround(11 - wantedLives(mLevel)));
        std::set<int> waves;
        for (const bool again : {false, true})
            for (const size_t i : small) {
                const int monsters = countMonsters(mRows[i]);
                if (mKinds[i] == Kind::Few || monsters > left || (!again && waves.contains(mRows[i].Wave)))
                    continue;
                mKinds[i] = Kind::Few;
                waves.insert(mRows[i].Wave);
                left -= monsters;
                mRows[i].HPRate *= 6;
            }
    }

    /// Bosses are, and the last monsters of level 90.
    bool isGiven(size_t row) const {
        return isBossRow(mRows[row]) || (mLevel == 90 && row + 1 == mRows.size());
    }

    void turn(const Rows& from, double crowd, double few) {
        for (size_t i = 0; i < mRows.size(); ++i)
            if (mKinds[i] != Kind::Given)
                mRows[i].HPRate =
                    std::clamp(from[i].HPRate * std::exp(mKinds[i] == Kind::Few ? few : crowd), MIN, MAX);
    }

    void followLives() {
        const Rows begin = mRows;
        double crowd = 0, few = 0, meanCrowd = 0, meanFew = 0; // logarithms
        for (int round = 0; round < ROUNDS; ++round) {
            turn(begin, crowd, few);
            const Result strong = play(round, 1), weak = play(round, WEAK);
            const double gain = 1 / (1 + 0.2 * round), spare = strong.lives - wantedLives(mLevel);
            const double fear =
                std::max(0., 1 - weak.lives / LEAST_REST) + 2 * (weak.defeats + strong.defeats);
            few = std::clamp(few + gain * 0.25 * spare, -2., 4.);
            crowd += gain * (fear == 0 ? 0.03 * spare : std::min(0., 0.02 * spare) - 0.15 * fear);
            if (round < ROUNDS / 2) continue;
            meanCrowd += crowd / (ROUNDS - ROUNDS / 2);
            meanFew += few / (ROUNDS - ROUNDS / 2);
        }
        turn(begin, meanCrowd, meanFew);
    }

    /// The clock runs out soon after a strong team has won, and just leaves a weak one its time.
    void followClock() {
        constexpr double STRONG_REST = 40, WEAK_REST = 5, DEFEAT = 60; ///< seconds
        for (int round = 0; round < ROUNDS; ++round) {
            const Result strong = play(round, 1), weak = play(round, WEAK);
            const double spare = std::min(strong.clock - DEFEAT * strong.defeats - STRONG_REST,
                                          weak.clock - DEFEAT * weak.defeats - WEAK_REST);
            const double factor = std::exp(spare / 150 / (1 + 0.2 * round));
            for (WaveRow& row : mRows) row.HPRate = std::clamp(row.HPRate * factor, MIN, MAX);
        }
    }

    Trials& mTrials;
    const int mLevel;
    Rows mRows;
    std::vector<Kind> mKinds;
};

void writeRates(int level, const std::vector<std::string>& rates) {
    const std::string file = "res/" + waveFile(level);
    std::vector<std::string> lines = splitAll(readFile(file).value(), '\n');
    const std::vector<std::string> header = splitAll(lines.at(1), ',');
    const auto column = size_t(std::ranges::find(header, "$HPRate_n") - header.begin());
    for (size_t i = 0; i < rates.size(); ++i) {
        std::vector<std::string> cells = splitAll(lines.at(i + 2), ',');
        cells.at(column) = rates[i];
        lines[i + 2] = csvRecord(cells);
    }
    std::string csv;
    for (const std::string& line : lines) csv += (csv.empty() ? "" : "\n") + line;
    writeFile(file, csv);
}

/// Levels whose rates are given, and those that teach.
bool isGiven(int level) { return level <= 10 || level == 17 || level == 27 || level == 35 || level == 2017; }

std::string findRates(Trials& trials, int level) {
    std::string rates;
    for (const WaveRow& row : Rater(trials, level).rate())
        rates += (rates.empty() ? "" : " ") + text(std::round(row.HPRate * 100) / 100);
    return rates;
}
}

/// rate-waves FROM TO: makes these normal and hard levels as hard as they should be, for a team of the power
/// that players have there and for one that has four fifths of it. The plain defender plays them again and
/// again, and the column HPRate follows.
int main(int count, char** words) try {
    if (count != 3) return fputs("usage: rate-waves FROM TO\n", stderr), 2;
    redirectLog([](std::string_view) {});
    Files files(std::filesystem::temp_directory_path());
    files.addSearchPath(programFolder() / "data");
    loadTables(files);
    std::vector<int> levels = levelsBetween(atoi(words[1]), atoi(words[2]));
    std::erase_if(levels, isGiven);
    for (const auto& [level, answer] : tryAll(levels, findRates)) {
        std::cout << level << "  " << answer << std::endl;
        if (!answer.starts_with('!')) writeRates(level, splitAll(answer, ' '));
    }
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
