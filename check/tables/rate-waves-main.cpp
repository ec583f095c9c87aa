#include "base/Files.h"
#include "src/tables/TableReader.h"
#include "src/tables/Tables.h"

#include <cstdio>

namespace {
/// How tough monsters are, on top of what their levels add. These few numbers balance the game as a whole.
constexpr double PER_LEVEL = 1.03; ///< from one level to the next
constexpr double PER_WAVE = 0.1;   ///< more with every wave
constexpr double BOSS = 2.7;       ///< a boss beside the rest of its wave
constexpr double HARD = 3, HARD_TIMED = 6;
constexpr double MIN = 0.5, MAX = 100;

/// Levels off the curve: the first lessons, the timed levels, where no monster gets away, and the last
/// castle, which takes a breath. One number a wave; one a row where all rows are one wave.
const std::map<int, std::vector<double>> BY_HAND{
    {1, {1.2, 1.2, 1.2}},
    {2, {0.7, 0.8, 1}},
    {3, {0.5, 0.8, 1.1}},
    {4, {0.7, 0.8, 1}},
    {17, {10}},
    {27, {20}},
    {35, {7, 10, 13, 16, 19, 22, 25, 28}},
    {45, {12, 16, 20, 24, 28, 32, 36}},
    {55, {35}},
    {65, {42}},
    {75, {46}},
    {85, {50}},
    {90, {15, 17, 19, 21, 23, 25, 27, 29, 20, 24, 28, 32}},
};

/// Fortresses send their monsters without a pause, so the first ones are weak: a fifth as tough in wave 1,
/// half in wave 8, and like all others from wave 12 on.
double easing(int wave) {
    return wave <= 8 ? std::lerp(0.2, 0.5, (wave - 1) / 7.0)
                     : std::min(std::lerp(0.5, 1.0, (wave - 8) / 4.0), 1.0);
}

/// The factor of one row; `place` is its place in the file, from 0.
double rate(int level, const WaveRow& row, size_t place) {
    const int index = getTollgateIndex(level);
    const TollgateType kind = tables().TollgateScv.at(level).Classification;
    const bool timed = kind == TollgateType::Time;
    double factor = std::pow(PER_LEVEL, index) * (1 + PER_WAVE * (row.Wave - 1));
    if (const auto byHand = BY_HAND.find(index); byHand != BY_HAND.end())
        factor = byHand->second[std::min(timed ? place : size_t(row.Wave) - 1, byHand->second.size() - 1)];

    const std::string& leader = tables().MonsterGroupCsv.at(row.Name).runs[0].id;
    if (tables().MonsterCsv.at(leader).Type == MonsterType::Boss)
        factor = std::round(factor * BOSS * 10) / 10;
    if (isHardLevel(level)) factor *= timed ? HARD_TIMED : HARD;
    factor = std::clamp(factor, MIN, MAX);
    if (kind == TollgateType::Castle || kind == TollgateType::CastleAndOniongrid)
        factor = std::max(factor * easing(row.Wave), 1.0);
    return std::round(factor * 100) / 100;
}

void rateWaves(int level) {
    const std::string file = "res/" + waveFile(level), csv = readFile(file).value();
    ListTable<WaveRow> rows("WaveCsv");
    rows.read(csv, file);

    std::vector<std::string> lines = splitAll(csv, '\n');
    const std::vector<std::string> header = splitAll(lines[1], ',');
    const auto column = size_t(std::ranges::find(header, "$HPRate_n") - header.begin());
    std::string rated = lines[0] + "\n" + lines[1] + "\n";
    for (size_t i = 0; i < rows.size(); ++i) {
        std::vector<std::string> cells = splitAll(lines[i + 2], ',');
        cells.at(column) = text(rate(level, rows[i], i));
        rated += csvRecord(cells) + "\n";
    }
    if (rated != csv) writeFile(file, rated);
}
}

/// rate-waves: writes the column HPRate of all normal and hard levels anew. Event stages have rates of their
/// own.
int main() try {
    Files files(std::filesystem::temp_directory_path());
    files.addSearchPath("build/data");
    loadTables(files);
    for (int index = 1; index <= 90; ++index)
        for (const int level : {index, 2000 + index}) rateWaves(level);
} catch (const std::exception& error) {
    fprintf(stderr, "%s\n", error.what());
    return 1;
}
