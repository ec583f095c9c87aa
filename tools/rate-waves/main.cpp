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
constexpr double MIN = 1, MAX = 100; ///< of a rate; only levels that teach have less
constexpr double WEAK = 0.8; ///< share of the power that players have at which a level can still be won
constexpr int ROUNDS = 14;
constexpr int BATTLES = 10; ///< of a round, for strong teams and for weak ones

/// How a level goes for one kind of team.
struct Result {
    double wins = 0, stars = 0; ///< shares of battles that were won, and won with all stars
    double clock = 0;           ///< seconds left in the mean
};

Result play(Trials& trials, int level, int round, double share) {
    Result result;
    for (int i = 0; i < BATTLES; ++i) {
        const Trial trial = trials.play(level, round * BATTLES + i, share);
        result.wins += double(trial.won) / BATTLES;
        result.stars += double(trial.stars == 3) / BATTLES;
        result.clock += double(trial.clock) / BATTLES;
    }
    return result;
}

/// Turns all rates of a level by one factor, so that its waves keep their growth. It ends up as hard as
/// leaves strong teams all stars more often than not, and weak ones most of their victories.
std::vector<WaveRow> rate(Trials& trials, int level) {
    const std::span rows = tables().WaveCsv.find(level);
    const std::vector<WaveRow> given(rows.begin(), rows.end());
    const auto turn = [&](double by) {
        std::vector<WaveRow> turned = given;
        for (WaveRow& row : turned) row.HPRate = std::clamp(row.HPRate * std::exp(by), MIN, MAX);
        if (level == 90) turned.back() = given.back(); // as tough as all that a castle sends in the end
        return turned;
    };
    const bool timed = tables().TollgateScv.at(level).Classification == TollgateType::Time;
    double factor = 0, mean = 0; // logarithms
    for (int round = 0; round < ROUNDS; ++round) {
        std::ranges::copy(turn(factor), const_cast<WaveRow*>(rows.data())); // nobody else reads them here
        const Result strong = play(trials, level, round, 1), weak = play(trials, level, round, WEAK);
        const double spare = timed ? std::min(strong.clock - 60, weak.clock - 15) / 100
                                   : std::min(strong.stars - 0.6, weak.wins - 0.75);
        factor += 0.5 / (1 + 0.3 * round) * std::clamp(spare, -1., 1.);
        if (round >= ROUNDS / 2) mean += factor / (ROUNDS - ROUNDS / 2);
    }
    return turn(mean);
}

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
    for (const WaveRow& row : rate(trials, level))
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
