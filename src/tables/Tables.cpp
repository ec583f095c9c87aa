/*
 * Holds the generation of tables in use and replaces it as a whole. loadTables constructs a new
 * group, has its tables register themselves, and fills each one from the file that csvName derives
 * from its name.
 */
#include "src/tables/Tables.h"

#include "base/Files.h"
#include "base/Log.h"

namespace {
const Tables* inUse = nullptr;
}

const Tables& tables() {
    if (!inUse) throw std::logic_error("no tables are loaded");
    return *inUse;
}

std::string csvName(std::string_view table) {
    static const std::map<std::string_view, const char*> others{
        {"ActiveRewardCsv", "ActivePointReward"},
        {"BlockCsv", "Obstacle"},
        {"ChargePointCsv", "ChargingPoint"},
        {"DailyRewardCsv", "DailyLoginReward"},
        {"globalCsv", "Global"},
        {"MonsterEffectCsv", "Effect"},
        {"PvpRank", "PvPRank"},
        {"RoadGridConfig", "RoadGrid"},
        {"TollgateScv", "Tollgate"},
        {"ToolCsv", "Tools"},
        {"fateCsv", "Fate"},
    };
    // The exceptions go first: "BlockCsv" gives "Obstacle", while "MonsterCsv" just loses its
    // ending and "RoleExp" stays whole.
    if (const auto other = others.find(table); other != others.end()) return other->second;
    if (table.ends_with("Csv")) table.remove_suffix(3);
    return std::string(table);
}

void loadTables(Files& files) {
    std::vector<AnyTable*> all;
    std::vector<AnyTable*>* const outer = AnyTable::collect(&all);
    auto* const loaded = new Tables;
    // The list is local, so the former collector must be back before this function ends.
    AnyTable::collect(outer);
    for (AnyTable* table : all) {
        const std::string file = text("config/", csvName(table->name()), ".csv");
        if (std::optional<std::string> csv = files.read(file))
            table->read(std::move(*csv), file);
        else
            logLine("no table", file);
    }
    // Comes last, so that when a read throws, the former generation stays in use.
    inUse = loaded;
}
