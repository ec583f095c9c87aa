/*
 * Loads all tables as one generation and then swaps it in. For loadTables(), readTables() builds a
 * new set: the table "Data" is read first, as it tells which module fills which table, then fill()
 * tries each table's module and after it the source below "config/". The index of drops follows
 * once the rows are there. Only a finished generation reaches inUse, from which tables() hands it
 * out; before the first load that throws.
 */
#include "tables/Tables.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/Require.h"
#include "tables/TableReader.h"

#include <atomic>

namespace {
std::atomic<const Tables*> inUse;

/// Whether the rows of a module are those that its sum was made of. One made by hand has none.
bool isWhole(std::string_view module) {
    const std::string_view first = module.substr(0, module.find('\n'));
    const size_t comma = first.find(',');
    // The sum covers what follows the first line break, just as moduleText() makes it. A first
    // line with a comma but no break after it makes substr() throw, which fill() treats like any
    // broken file.
    return comma == first.npos || first.substr(comma + 1) == sha256(module.substr(first.size() + 1));
}

/// Fills the table from the first of these files along the search paths. After a broken one the table in use
/// is better than an older file; without one the next sound file must do.
void fill(AnyTable& table, const AnyTable* used, const Files& files, const std::vector<std::string>& names) {
    bool broken = false;
    for (const std::string& name : names)
        for (const std::filesystem::path& folder : files.searchPaths()) {
            std::optional<std::string> csv = readFile(folder / name);
            if (!csv) continue;
            const std::string path = folder / name;
            try {
                require(name.starts_with("config/") || isWhole(*csv), path, ": damaged");
                table.read(std::move(*csv), path);
                require(table.size() > 0, path, ": no rows");
                return;
            } catch (const std::exception& error) {
                logLine(error.what());
                // A read that failed midway may have left some rows behind; the copy replaces them
                // all.
                if (used) return table.copy(*used);
                broken = true;
            }
        }
    // Reached only without a table in use. A broken file ends the loading, while a table that has
    // no file at all is logged and stays empty.
    if (broken) throw std::runtime_error(text("no sound file of the table ", table.name()));
    logLine(text("no file of the table ", table.name()));
    if (used) table.copy(*used);
}

// The keys of the map are views of the strings in the rows, so this must run when TollgateScv is
// filled and will not change again.
void indexDrops(Tables& loaded) {
    for (const TollgateRow& level : loaded.TollgateScv)
        for (const std::string& item : level.NormalDrop)
            if (!item.empty()) loaded.DropTollgateMap[item].push_back(level.ID);
    for (auto& [item, levels] : loaded.DropTollgateMap) std::sort(levels.begin(), levels.end());
}
}

Tables::Tables() { complete(); }
Tables::~Tables() = default;

const Tables& tables() {
    const Tables* const used = inUse;
    if (!used) throw std::logic_error("no tables are loaded");
    return *used;
}

std::unique_ptr<Tables> readTables(const Files& files) {
    const Tables* const used = inUse;
    auto loaded = std::make_unique<Tables>();
    Table<std::string, ModuleRow> modules("Data");
    fill(modules, nullptr, files, {modulePath("Data")});
    // Tables enter all() in the order in which they are constructed, so the same index means the
    // same table in both generations. The static casts in copy() rely on that.
    for (size_t i = 0; i < loaded->all().size(); ++i) {
        AnyTable& table = *loaded->all()[i];
        std::vector<std::string> names{sourcePath(table.name())};
        if (const ModuleRow* row = modules.find(table.name()))
            names.insert(names.begin(), modulePath(row->Module));
        fill(table, used ? used->all()[i] : nullptr, files, names);
    }
    indexDrops(*loaded);
    return loaded;
}

void loadTables(const Files& files) {
    static auto& generations = *new std::vector<std::unique_ptr<Tables>>; // kept to the end of the program
    // If readTables() throws, the generation in use stays. Older ones are kept in the list, so
    // references to their rows remain valid after the swap.
    inUse = generations.emplace_back(readTables(files)).get();
}

std::string modulePath(std::string_view module) { return text("tables/", module, ".csv"); }

std::string moduleText(std::string_view module, std::string_view rows) {
    return text(module, ',', sha256(rows), '\n', rows);
}

std::string sourcePath(std::string_view table) {
    static const std::map<std::string_view, std::string_view> others{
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
    // The exceptions go first, since many end in "Csv" too: "BlockCsv" becomes "Obstacle", not
    // "Block", while "TowerCsv" just loses its ending.
    if (const auto other = others.find(table); other != others.end())
        table = other->second;
    else if (table.ends_with("Csv"))
        table.remove_suffix(3);
    return text("config/", table, ".csv");
}
