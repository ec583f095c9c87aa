#include "base/Csv.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/Text.h"
#include "tables/Tables.h"
#include "tools/defender/Trial.h"

#include <cmath>
#include <iostream>

namespace {
constexpr double MIN = 0.5, MAX = 100; ///< of a rate

/// How much the plain defender has left at the end: most after a boss, least before the next world.
double wantedEase(int level) {
    const int place = getTollgateIndex(level) % 30;
    const double ease = place == 0 ? 0.2 : place % 10 == 0 ? 0.3 : 0.6 - 0.02 * (place % 10);
    return isHardLevel(level) ? ease / 2 : ease;
}

/// The factor at which something that gets harder is as easy as wanted.
double search(double wanted, const std::function<double(double factor)>& ease) {
    double low = -5, high = 5; // powers of 2
    for (int i = 0; i < 7; ++i) {
        const double middle = (low + high) / 2;
        (ease(std::exp2(middle)) > wanted ? low : high) = middle;
    }
    return std::exp2((low + high) / 2);
}

/// First the crowd, which costs half of what the defender should lose, then the bosses.
std::string findFactors(Trials& trials, int level) {
    constexpr double FEEBLE = 0.02;
    const std::span rows = tables().WaveCsv.find(level);
    const double wanted = wantedEase(level);
    if (std::ranges::none_of(rows, isBossRow)) {
        const double all = search(wanted, [&](double factor) { return trials.ease(level, factor, 1); });
        return text(all, ' ', 1);
    }
    const double monsters =
        search(1 - (1 - wanted) / 2, [&](double factor) { return trials.ease(level, factor, FEEBLE); });
    const double bosses = search(wanted, [&](double factor) { return trials.ease(level, monsters, factor); });
    return text(monsters, ' ', bosses);
}

void multiplyRates(int level, double monsters, double bosses) {
    const std::span rows = tables().WaveCsv.find(level);
    const std::string file = "res/" + waveFile(level);
    std::vector<std::string> lines = splitAll(readFile(file).value(), '\n');
    const std::vector<std::string> header = splitAll(lines.at(1), ',');
    const auto column = size_t(std::ranges::find(header, "$HPRate_n") - header.begin());
    for (size_t i = 2; i < lines.size(); ++i) {
        if (lines[i].empty()) continue;
        std::vector<std::string> cells = splitAll(lines[i], ',');
        const double factor = isBossRow(rows[i - 2]) ? bosses : monsters;
        const double rate = std::clamp(std::stod(cells.at(column)) * factor, MIN, MAX);
        cells[column] = text(std::round(rate * 100) / 100);
        lines[i] = csvRecord(cells);
    }
    std::string csv;
    for (const std::string& line : lines) csv += (csv.empty() ? "" : "\n") + line;
    writeFile(file, csv);
}
}

/// rate-waves FROM TO: makes these normal and hard levels as hard as they should be for a team of the
/// recommended power. The plain defender plays them until the hit points fit. In the column HPRate, all
/// bosses of a level are multiplied by one factor and all others by another: which wave is tougher than the
/// next stays as it is written.
int main(int count, char** words) try {
    if (count != 3) return fputs("usage: rate-waves FROM TO\n", stderr), 2;
    redirectLog([](std::string_view) {});
    Files files(std::filesystem::temp_directory_path());
    files.addSearchPath(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "data");
    loadTables(files);
    const std::vector<int> levels = levelsBetween(atoi(words[1]), atoi(words[2]));
    for (const auto& [level, answer] : tryAll(levels, findFactors)) {
        std::cout << level << "  " << answer << std::endl;
        if (answer.starts_with('!')) continue;
        const std::vector<std::string> factors = splitAll(answer, ' ');
        multiplyRates(level, std::stod(factors[0]), std::stod(factors[1]));
    }
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
