/*
 * Turns a folder of CSV tables into modules that the game can load. Each source is first read by
 * its own table, which finds misfits, then normalised and written as module text; the waves of all
 * levels become one table. For each platform a list tells which module holds a table, and falls
 * back on the common module where the platform has no variant. Loading from sources takes the same
 * way through a temporary folder, so both go by the same rules.
 */
#include "compiler/TableCompiler.h"

#include "base/Csv.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/TemporaryFolder.h"
#include "tables/TableReader.h"
#include "tables/Tables.h"

#include <set>

namespace fs = std::filesystem;

namespace {
/// Spreadsheets may end lines with CR LF. Readers would take the CR for a part of the last cell.
std::optional<std::string> readSource(const fs::path& file) {
    std::optional<std::string> csv = readFile(file);
    if (csv) std::erase(*csv, '\r');
    return csv;
}

/// What every reader of a table sees of it: the stored columns, their numbers in the shortest form.
struct Normalised {
    std::string header;
    std::vector<std::string> rows;
};

Normalised normalise(std::string csv, const std::string& file) {
    Normalised out;
    CsvReader reader(std::move(csv), file);
    // With fewer than two records the result has neither header nor rows.
    if (!reader.next() || !reader.next()) return out; // the first record describes the columns in words

    std::vector<CsvColumn> columns(reader.cells().begin(), reader.cells().end());
    std::vector<std::string> cells;
    // The empty name counts as taken from the start, so columns without a name are dropped. A
    // column that is not stored does not take its name away from one further left.
    std::set<std::string_view> names{""};
    for (size_t i = columns.size(); i-- > 0;) // of two columns with one name the right one stands
        columns[i].stored = columns[i].stored && names.insert(columns[i].name).second;
    // A key column Type of numbers becomes Type_kn, any other Type_n.
    for (const CsvColumn& column : columns)
        if (column.stored) cells.push_back(text(column.name, column.key ? "_k" : "_", column.code));
    out.header = csvRecord(cells);

    std::set<std::string> keys;
    while (reader.next()) {
        if (reader.cells().size() > columns.size()) reader.fail("more cells than columns");
        // Short rows are filled up with empty cells, so the loop below can ask for every column.
        reader.cells().resize(columns.size());
        cells.clear();
        std::string key;
        for (size_t i = 0; i < columns.size(); ++i) {
            const std::string_view cell = reader.cells()[i];
            const CsvColumn& column = columns[i];
            if (!column.stored) continue;
            if (column.code == "s") {
                cells.emplace_back(cell);
            } else if (column.code == "n") {
                const std::optional<double> number = toNumber(cell);
                // An empty cell becomes 0 silently; only text that is no number is logged.
                if (!number && !cell.empty())
                    logLine(text(reader.place(), ": ", cell, " in column ", column.name, " counts as 0"));
                cells.push_back(text(number.value_or(0)));
            } else {
                reader.fail(text("column ", column.name, " holds neither numbers nor texts"));
            }
            // The line break keeps the parts apart: without it the keys 1, 23 and 12, 3 would look
            // the same.
            if (column.key) key += text(cells.back(), "\n");
        }
        // Only a notice, as the row is stored all the same. Tables without key columns have an
        // empty key and skip this.
        if (!key.empty() && !keys.insert(key).second)
            logLine(text(reader.place(), ": replaces an earlier row with the same key"));
        out.rows.push_back(csvRecord(cells));
    }
    return out;
}

/// The waves of all levels as one table, keyed by the level.
Normalised joinWaves(const fs::path& source) {
    Normalised all;
    // Levels without a file are passed over, so the ranges may have gaps.
    for (const auto& [first, last] : {std::pair(1, 1000), {2001, 3000}, {20001, 23000}})
        for (int level = first; level <= last; ++level) {
            const std::string file = source / waveFile(level);
            std::optional<std::string> csv = readSource(file);
            if (!csv) continue;
            // Read into a table that is thrown away, just to find rows that do not fit. It must
            // happen before the text is moved from below.
            ListTable<WaveRow>("WaveCsv").read(*csv, file);
            const Normalised waves = normalise(std::move(*csv), file);
            const std::string header = "Tollgate_kn," + waves.header;
            // The first file found sets the columns. The joined rows have only this one header, so
            // a file with other columns has to stop the work.
            if (all.header.empty()) all.header = header;
            if (all.header != header) throw std::runtime_error(file + ": not the columns of the first level");
            for (const std::string& row : waves.rows) all.rows.push_back(text(level, ",", row));
        }
    return all;
}

void write(const fs::path& output, const std::string& module, const Normalised& table) {
    std::string csv = table.header + "\n";
    for (const std::string& row : table.rows) csv.append(row).append(1, '\n');
    writeFile(output / modulePath(module), moduleText(module, csv));
}
}

void compileTables(const fs::path& source, const fs::path& output) {
    fs::create_directories((output / modulePath("Data")).parent_path());
    const std::vector<std::string> platforms{"", "pp", "facebook"};
    std::vector<Normalised> lists(platforms.size(), {"Table_ks,Module_s", {}});
    bool variants = false;

    Tables tables;
    for (AnyTable* table : tables.all()) {
        if (table == &tables.WaveCsv) continue;
        const fs::path file = source / sourcePath(table->name());
        const std::string module = text("Csv", table->name());
        for (size_t i = 0; i < platforms.size(); ++i) {
            // For a source T.csv these are T.csv, T_pp.csv and T_facebook.csv.
            const std::string variant = text(file.stem().string(), i ? "_" : "", platforms[i], ".csv");
            const std::string path = file.parent_path() / variant;
            std::optional<std::string> csv = readSource(path);
            // Only the common file is replaced by an empty table. A missing variant is normal and
            // writes nothing.
            if (i == 0 && !csv) {
                logLine(path + ": missing, so the table is empty");
                csv.emplace();
            }
            if (csv) {
                table->read(*csv, path); // finds what does not fit its rows
                write(output, module + platforms[i], normalise(std::move(*csv), path));
                variants |= i > 0;
            }
            // Without a variant the list names the common module.
            lists[i].rows.push_back(csvRecord({table->name(), csv ? module + platforms[i] : module}));
        }
    }
    write(output, "CsvWave", joinWaves(source));
    for (size_t i = 0; i < platforms.size(); ++i) {
        lists[i].rows.push_back("WaveCsv,CsvWave");
        // The lists of the platforms are written as soon as one table has a variant for either of
        // them; otherwise the common list is enough.
        if (i == 0 || variants) write(output, "Data" + platforms[i], lists[i]);
    }
}

void loadSources(const fs::path& source) {
    // Declared first, so that it is destroyed last and the files stay there until the tables are
    // loaded.
    const TemporaryFolder folder;
    compileTables(source, folder);
    Files files(folder);
    files.addSearchPath(folder);
    loadTables(files);
}
