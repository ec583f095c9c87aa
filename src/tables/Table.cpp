#include "src/tables/Table.h"

#include <charconv>

namespace detail {
RowReader::RowReader(std::string csv, const std::string& file) : mReader(std::move(csv), file) {
    mBreaks = mReader.text().find("\\n") != std::string::npos;
    if (!mReader.next() || !mReader.next()) return; // the first record describes the columns in words
    for (const std::string_view header : mReader.cells()) {
        const CsvColumn& column = mColumns.emplace_back(header);
        if (column.key) mKeys.push_back(int(mColumns.size()) - 1);
    }
}

bool RowReader::next() {
    if (!mReader.next()) return false;
    if (mReader.cells().size() > mColumns.size()) fail("more cells than columns");
    mReader.cells().resize(mColumns.size()); // spreadsheets drop empty cells at the end
    return true;
}

void RowReader::expectKeys(std::string_view codes) const {
    if (mColumns.empty()) return;
    std::string found;
    for (const int key : mKeys) found += mColumns[size_t(key)].code;
    if (found != codes) fail(text("the key columns are \"", found, "\" instead of \"", codes, "\""));
}

int RowReader::find(const char* name, size_t number, const char* tail, bool isText, bool optional) const {
    const std::string full = number ? text(name, number, tail) : name;
    for (size_t i = mColumns.size(); i-- > 0;) {
        const CsvColumn& column = mColumns[i];
        if (column.name != full || !column.stored) continue;
        if (isText != (column.code == "s"))
            fail(text("column ", full, " holds ", isText ? "no texts" : "no numbers"));
        return int(i);
    }
    if (!optional) fail(text("no column ", full));
    return -1;
}

double RowReader::number(std::string_view cell) const { return toNumber(cell).value_or(0); }

int RowReader::wholeNumber(std::string_view cell) const {
    int whole = 0;
    const auto [end, error] = std::from_chars(cell.data(), cell.data() + cell.size(), whole);
    if (error == std::errc() && end == cell.data() + cell.size()) return whole;
    const double any = number(cell);
    if (any != std::floor(any) || std::abs(any) > 1e9) fail(text(cell, " is no whole number"));
    return int(any);
}

std::string RowReader::textOf(std::string_view cell) const {
    std::string out(cell);
    if (mBreaks)
        for (size_t at = 0; (at = out.find("\\n", at)) != out.npos; out[at] = '\n') out.erase(at, 1);
    return out;
}
}

namespace {
/// Collects the tables of the generation being made.
thread_local std::vector<AnyTable*>* made = nullptr;
}

std::vector<AnyTable*>* AnyTable::collect(std::vector<AnyTable*>* tables) {
    return std::exchange(made, tables);
}

AnyTable::AnyTable(const char* name) : mName(name) {
    if (made) made->push_back(this);
}

void AnyTable::noRow(const std::string& key) const {
    throw std::out_of_range(text(mName, " has no row \"", key, "\""));
}
