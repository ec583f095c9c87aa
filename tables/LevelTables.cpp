/*
 * Works out what single columns of the level tables do not tell: which levels are played, what
 * opens them, what a play costs and what falls for kill streaks. Nothing is kept between calls.
 * Lists in the columns are split anew each time, and the lists of KillPropRow point into the
 * shared tables instead of copying rows.
 */
#include "tables/Tables.h"

std::array<std::string, 3> dropsIn(std::array<std::string, 3> columns) {
    for (std::string& drop : columns)
        if (drop.size() == 1) drop.clear();
    return columns;
}

bool isPlayed(int id) { return tables().TollgateScv.find(id) && !tables().WaveCsv.find(id).empty(); }

int lastNormalLevel() {
    int last = 0;
    for (const int level : tables().WaveCsv.keys())
        if (isNormalLevel(level)) last = std::max(last, level);
    return last;
}

std::vector<int> TollgateRow::levelsToClear() const {
    std::vector<int> levels;
    // Event stages name their one level without a separator; "0" is no level.
    const bool isList = Unlock.find(';') != std::string::npos;
    for (const std::string& level : isList ? splitList(Unlock) : std::vector{Unlock})
        if (const int id = int(toNumber(level).value_or(0))) levels.push_back(id);
    return levels;
}

std::vector<TollgateRow::SweepItem> TollgateRow::sweepItems() const {
    std::vector<SweepItem> items;
    // The chances run parallel to the items: the size of the list so far is the index of the item
    // being added. A missing chance throws.
    const std::vector<std::string> chances = splitList(SweepPro);
    for (const std::string& item : splitList(SweepDrop)) {
        const size_t star = item.find('*');
        items.push_back(
            {item.substr(0, star), std::stoi(item.substr(star + 1)), std::stoi(chances.at(items.size()))});
    }
    return items;
}

namespace {
int costOf(const TollgateRow& level, PlayKind kind, int remaining, bool sweep) {
    if (isEndlessLevel(level.ID) || isEventLevel(level.ID)) return level.CostStrength;
    std::map<int, int> costs;
    for (const TollgateEnergyRow& row : tables().TollgateEnergy)
        if (row.Type == level.TollgateTap && row.Local == kind)
            costs[row.Times] = sweep ? row.Energysweep : row.Energy;
    if (costs.empty()) {
        // Without rows of their own, extra plays ask for the ordinary price with one play left,
        // which is that of the last row.
        if (kind == PlayKind::Extra) return costOf(level, PlayKind::Ordinary, 1, sweep);
        throw std::out_of_range(text("TollgateEnergy has no tab ", level.TollgateTap));
    }
    // The last play of the day takes the last row.
    const auto cost = costs.find(int(costs.size()) - remaining + 1);
    // With rows for Times 1 to 3, 3 plays left look up 1 and 1 left looks up 3. 5 left would look
    // up -1, find nothing and pay the price of the last row.
    return cost != costs.end() ? cost->second : costs.rbegin()->second;
}
}

int getCost(const TollgateRow& level, int remaining, bool sweep) {
    return costOf(level, PlayKind::Ordinary, remaining, sweep);
}

int getExtraCost(const TollgateRow& level, int remaining, bool sweep) {
    return costOf(level, PlayKind::Extra, remaining, sweep);
}

int KillDropLevelRow::drawQuality(double random) const {
    const std::vector<std::string> qualities = splitAll(QualityArray, ';');
    std::vector<double> sums;
    for (const std::string& rate : splitAll(QualityRates, ';'))
        sums.push_back(toNumber(rate).value() + (sums.empty() ? 0 : sums.back()));
    // The rates need no fixed total. "50;30;20" gives the sums 50, 80 and 100; a random 0.6
    // becomes 60, the first sum not below it is 80, and so the second quality is drawn.
    const auto drawn = std::lower_bound(sums.begin(), sums.end(), random * sums.back());
    return std::stoi(qualities.at(size_t(drawn - sums.begin())));
}

std::vector<const KillPropRow*> openKillProps(int quality, int lastUnlocked) {
    std::vector<const KillPropRow*> open;
    // Stops at the first quality with an open item; the list stays empty when there is none down
    // to 0.
    for (; open.empty() && quality >= 0; --quality)
        for (const KillPropRow& prop : tables().KillPropCsv)
            if (prop.Quality == quality && prop.Unlock <= lastUnlocked) open.push_back(&prop);
    return open;
}

std::vector<std::vector<const KillPropRow*>> killPropFamilies() {
    const auto& props = tables().KillPropCsv;
    std::vector<std::vector<const KillPropRow*>> families;
    for (const KillPropRow& head : props) {
        // A family is led by the id that ends in 1; if that one is not shown, neither is the rest.
        // As the leader is also its own first member, the sorting below can rely on a[0].
        if (!head.Sort || !head.ID.ends_with('1')) continue;
        auto& family = families.emplace_back();
        for (const char member : {'1', '2', '3'}) {
            const KillPropRow* prop = props.find(head.ID.substr(0, head.ID.size() - 1) + member);
            if (prop && prop->Sort) family.push_back(prop);
        }
    }
    std::sort(families.begin(), families.end(),
              [](const auto& a, const auto& b) { return a[0]->Sort < b[0]->Sort; });
    return families;
}
