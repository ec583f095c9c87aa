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
constexpr double WEAK = 0.8;           ///< share of the recommended power at which a level can still be won
constexpr int ROUNDS = 12, SEEDS = 2;  ///< battles in each round, for a strong team and for a weak one

/// From 0 for the first of ten levels to 1 for the last.
double placeInTen(int level) { return (getTollgateIndex(level) + 9) % 10 / 9.; }

/// Lives that a team of the recommended power loses: more from level to level, and most before the next ten
/// begin.
double wantedLoss(int level) { return (isHardLevel(level) ? 4 : 2) + 4 * placeInTen(level); }

/// How strong a plain team is that does as much as players' teams of the recommended power: more at first,
/// and less in the end. The last of ten levels ask for more than the first; lessons do not.
double advantage(int level) {
    const int index = getTollgateIndex(level);
    return index <= 10 ? 1 : 1.15 - 0.25 * index / 90 + 0.04 * placeInTen(level);
}

/// Lives that a weak team has left.
double wantedRest(int level) { return isHardLevel(level) ? 0.5 : 2 - wantedLoss(level) / 4; }

int count(const WaveRow& row) {
    int monsters = 0;
    for (const MonsterRun& run : tables().MonsterGroupCsv.at(row.Name).runs)
        if (!run.id.empty()) monsters += run.count;
    return monsters;
}

/// Turns the rates of a level until it is as hard as wanted. A wave is a crowd, which even a weak team stops,
/// and few who are tougher: how many of them get through grows slowly as the team gets weaker. (If all were
/// alike, all of them would get through at once.)
class Rater {
public:
    Rater(Trials& trials, int level) : mTrials(trials), mLevel(level), mWritten(copyRows()) {}

    std::vector<double> rate() {
        if (tables().TollgateScv.at(mLevel).Classification == TollgateType::Time) return rateByClock();
        group();
        std::vector<double> sum(mGroups.size());
        double crowd = 0.85, few = 1.1; // how near to the goal they shall come
        for (int round = 0; round < ROUNDS; ++round) {
            const double gain = 1.2 / (1 + 0.25 * round);
            apply();
            std::vector<double> change(mGroups.size());
            for (int seed = round * SEEDS; seed < (round + 1) * SEEDS; ++seed) {
                const Trial strong = mTrials.study(mLevel, seed, mStrong);
                const Trial weak = mTrials.study(mLevel, seed, WEAK * mStrong);
                const double rest = weak.won ? weak.lives : std::min(weak.lives, 0);
                const double luck =
                    (std::clamp((rest - wantedRest(mLevel)) / 4, -1., 1.) - !strong.won) / SEEDS;
                const double spare = (strong.lives - 10 + wantedLoss(mLevel)) / SEEDS;
                crowd = std::clamp(crowd + 0.3 * gain * luck, 0.6, 1.2);
                few = std::clamp(few + gain * (0.15 * std::max(spare, -3.) + 0.4 * luck), 0.6, 1.9);
                for (size_t i = 0; i < mGroups.size(); ++i) {
                    const Group& group = mGroups[i];
                    const double danger = group.danger(group.kind == Few ? strong : weak);
                    const double wanted = group.kind == Few ? few : group.kind == Boss ? 0.75 : crowd;
                    if (danger >= 0) change[i] += (wanted - danger) / SEEDS;
                }
            }
            for (size_t i = 0; i < mGroups.size(); ++i) {
                mGroups[i].turn(gain * change[i]);
                if (round >= ROUNDS / 2) sum[i] += mGroups[i].rate / (ROUNDS - ROUNDS / 2);
            }
        }
        for (size_t i = 0; i < mGroups.size(); ++i) mGroups[i].rate = sum[i];
        return soften();
    }

private:
    enum Kind { Crowd, Few, Boss };
    struct Group {
        Kind kind;
        double rate; ///< its logarithm
        std::vector<size_t> rows;

        void turn(double change) { rate = std::clamp(rate + change, std::log(MIN), std::log(MAX)); }
        double danger(const Trial& trial) const {
            double most = -1;
            for (const size_t row : rows) most = std::max(most, trial.danger[row]);
            return most;
        }
    };

    std::vector<WaveRow> copyRows() const {
        const std::span rows = tables().WaveCsv.find(mLevel);
        return {rows.begin(), rows.end()};
    }

    /// Nobody else reads them here. Rows differ by a trifle, which tells the trials their monsters apart.
    void setRate(size_t row, double rate) {
        const_cast<WaveRow&>(tables().WaveCsv.find(mLevel)[row]).HPRate = rate * (1 + 1e-9 * double(row + 1));
    }

    std::vector<double> apply() {
        constexpr double MOST = 10; ///< times as tough as their wave
        // The last waves of an escort come only to slow teams, and shall be no surprise.
        const bool escort =
            tables().TollgateScv.at(mLevel).Classification == TollgateType::CastleAndOniongrid;
        const double growth = std::log(escort ? 1.2 : 2); ///< from wave to wave at most
        std::vector<double> rates(mWritten.size());
        double wave = std::log(MAX);
        for (Group& group : mGroups) {
            if (group.kind == Crowd) wave = group.rate = std::min(group.rate, wave + growth);
            if (group.kind == Few)
                group.rate = std::clamp(group.rate, wave, std::min(wave + std::log(MOST), std::log(MAX)));
            for (const size_t row : group.rows) {
                rates[row] = isGiven(row) ? mWritten[row].HPRate : std::exp(group.rate);
                setRate(row, rates[row]);
            }
        }
        return rates;
    }

    /// Rather too easy than a wall.
    std::vector<double> soften() {
        constexpr int BATTLES = 8;
        const int enough = isHardLevel(mLevel) ? 3 : 5;
        std::vector<double> rates = apply();
        for (int tries = 0; tries < 8; ++tries) {
            int wins = 0;
            for (int seed = 1; seed <= BATTLES; ++seed)
                wins += mTrials.play(mLevel, 1000 + seed, WEAK * mStrong).won;
            if (wins >= enough) break;
            for (Group& group : mGroups) group.turn(-0.07);
            rates = apply();
        }
        return rates;
    }

    /// The last monsters of level 90 are given.
    bool isGiven(size_t row) const { return mLevel == 90 && row + 1 == mWritten.size(); }

    /// The few who follow a wave in the list belong to it.
    void group() {
        const std::set<size_t> few = chooseFew();
        for (int wave = 1; wave <= mWritten.back().Wave; ++wave) {
            Group crowd{Crowd, 0, {}};
            std::vector<Group> others;
            for (size_t i = 0; i < mWritten.size(); ++i) {
                if (mWritten[i].Wave != wave) continue;
                const double rate = std::log(mWritten[i].HPRate);
                if (isBossRow(mWritten[i]))
                    others.push_back({Boss, rate, {i}});
                else if (few.contains(i))
                    others.push_back({Few, rate + 1, {i}});
                else
                    crowd.rate = crowd.rows.empty() ? rate : std::min(crowd.rate, rate),
                    crowd.rows.push_back(i);
            }
            mGroups.push_back(crowd);
            mGroups.insert(mGroups.end(), others.begin(), others.end());
        }
    }

    /// In each wave from the last one back, the small group that comes nearest to the goal, as long as the
    /// goal outlives them all.
    std::set<size_t> chooseFew() {
        std::set<size_t> few;
        if (getTollgateIndex(mLevel) <= 10) return few; // lessons
        std::vector<double> danger(mWritten.size());
        for (size_t i = 0; i < mWritten.size(); ++i) setRate(i, mWritten[i].HPRate);
        for (int seed = 1; seed <= 3; ++seed) {
            const Trial trial = mTrials.study(mLevel, seed, WEAK * mStrong);
            for (size_t i = 0; i < danger.size(); ++i) danger[i] += trial.danger[i];
        }
        int left = 5 + int(wantedLoss(mLevel));
        for (int wave = mWritten.back().Wave; wave > 1; --wave) {
            std::optional<size_t> best;
            for (size_t i = 0; i + 1 < mWritten.size(); ++i) // a castle goes on with the last row
                if (mWritten[i].Wave == wave && !isBossRow(mWritten[i]) && danger[i] > 0
                    && count(mWritten[i]) <= std::min(4, left) && (!best || danger[i] > danger[*best]))
                    best = i;
            if (!best) continue;
            few.insert(*best);
            left -= count(mWritten[*best]);
        }
        return few;
    }

    /// Seconds left, and fewer than none after a defeat.
    int clockAfter(int seed, double share) {
        const Trial trial = mTrials.play(mLevel, seed, share);
        return trial.won ? trial.clock : -60;
    }

    /// The clock runs out soon after a strong team has won, and just leaves a weak one its time.
    std::vector<double> rateByClock() {
        constexpr double STRONG_REST = 40, WEAK_REST = 5; ///< seconds
        std::vector<double> rates(mWritten.size());
        double factor = 0;
        for (int round = 0; round < ROUNDS; ++round) {
            for (size_t i = 0; i < mWritten.size(); ++i) {
                rates[i] = std::clamp(mWritten[i].HPRate * std::exp(factor), MIN, MAX);
                setRate(i, rates[i]);
            }
            for (int seed = round * SEEDS; seed < (round + 1) * SEEDS; ++seed) {
                const double strong = clockAfter(seed, mStrong), weak = clockAfter(seed, WEAK * mStrong);
                factor += std::min(strong - STRONG_REST, weak - WEAK_REST) / 300 / (1 + 0.2 * round);
            }
        }
        return rates;
    }

    Trials& mTrials;
    const int mLevel;
    const double mStrong = advantage(mLevel); ///< share of the recommended power
    const std::vector<WaveRow> mWritten;
    std::vector<Group> mGroups;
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

/// Levels whose rates are given.
bool isGiven(int level) { return level <= 3 || level == 17 || level == 27 || level == 35 || level == 2017; }

std::string findRates(Trials& trials, int level) {
    std::string rates;
    for (const double rate : Rater(trials, level).rate())
        rates += (rates.empty() ? "" : " ") + text(std::round(rate * 100) / 100);
    return rates;
}
}

/// rate-waves FROM TO: makes these normal and hard levels as hard as they should be, for a team of the
/// recommended power and for one that has four fifths of it. The plain defender plays them again and again,
/// and the column HPRate follows: how near the monsters of each row came to the goal tells what to change.
int main(int count, char** words) try {
    if (count != 3) return fputs("usage: rate-waves FROM TO\n", stderr), 2;
    redirectLog([](std::string_view) {});
    Files files(std::filesystem::temp_directory_path());
    files.addSearchPath(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "data");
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
