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
constexpr double WEAK = 0.8; ///< share of the might that players have at which a level can still be won
constexpr int BATTLES = 16;  ///< of strong teams and of weak ones; always the same ones
constexpr int ROUNDS = 12;

/// Below 0 when a level is too hard, above 0 when it is too easy. Strong teams should win the last star more
/// often than not; weak ones should win after a try or two, but not that star by themselves.
int judge(Trials& trials, int level) {
    double stars = 0, wins = 0, weakStars = 0;
    for (int i = 0; i < BATTLES; ++i) stars += double(trials.play(level, i).stars[2]) / BATTLES;
    if (stars < 0.5) return -1;
    for (int i = 0; i < BATTLES; ++i) {
        const Trial trial = trials.play(level, i, WEAK);
        wins += double(trial.won) / BATTLES;
        weakStars += double(trial.stars[2]) / BATTLES;
    }
    if (wins < 0.75) return -1;
    return stars > 0.9 && wins > 0.9 && weakStars > 0.75;
}

/// Turns all rates of a level by one factor until it is as hard as it should be, so that its waves keep their
/// growth. One that is right stays as it is.
std::vector<WaveRow> rate(Trials& trials, int level) {
    const auto found = tables().WaveCsv.find(level);
    const std::span rows(const_cast<WaveRow*>(found.data()), found.size()); // nobody else reads them here
    const std::vector<WaveRow> given(rows.begin(), rows.end());
    double factor = 0, step = 0.4; // logarithms
    for (int round = 0, last = 0; round < ROUNDS; ++round) {
        const int next = judge(trials, level);
        if (!next) break;
        if (next == -last) step /= 2;
        last = next;
        factor += next * step;
        for (size_t i = 0; i < rows.size(); ++i)
            rows[i].HPRate = std::round(std::clamp(given[i].HPRate * std::exp(factor), MIN, MAX) * 100) / 100;
        if (level == 90) rows.back() = given.back(); // as tough as all that a castle sends in the end
    }
    return {rows.begin(), rows.end()};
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
bool isGiven(int level) {
    return level < 5 || level == 10 || level == 17 || level == 27 || level == 35 || level == 2017;
}

std::string findRates(Trials& trials, int level) {
    std::string rates;
    for (const WaveRow& row : rate(trials, level)) rates += (rates.empty() ? "" : " ") + text(row.HPRate);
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
