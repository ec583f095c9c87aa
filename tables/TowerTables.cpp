/*
 * Answers questions about characters from the tables in use, so each function but towerID() needs
 * them loaded.
 */
#include "tables/Tables.h"

std::ranges::iota_view<int, int> heroTypes() {
    int last = 0;
    for (const TowerRow& row : tables().TowerCsv) last = std::max(last, row.Type);
    return {1, last + 1};
}

std::string towerID(int type, int step) {
    // Quality q has q steps.
    int quality = 1;
    // Step 7 loses 1, 2 and 3 on its way up and ends as step 1 of quality 4; step 10 ends as step
    // 4.
    for (step = std::min(step, 10); step > quality; ++quality) step -= quality;
    const std::string id = text("T", padded(type, 2), padded(quality, 2));
    return quality > 1 ? text(id, "_", step) : id;
}

int getUpgradeCost(int level) {
    const TowerUpgradeRow* row = tables().TowerUpgrade.find(level);
    return row ? row->TowerCost : 0;
}

std::vector<int> counterTypes(int trait) {
    std::vector<int> types;
    for (const int type : heroTypes())
        if (tables().Restrain.find({trait, type})) types.push_back(type);
    return types;
}

int radarValue(int RadarChartRow::*stat, double amount) {
    for (int band = 1; band <= 10; ++band) {
        const int step = tables().RadarChart.at(band).*stat;
        // If a point stands for 10 in the first band and 20 in the second, 150 uses up 100 in the
        // first, and the remaining 50 give 10 + 2 = 12.
        if (amount < 10 * step) return 10 * (band - 1) + int(amount / step);
        amount -= 10 * step;
    }
    return 100;
}
