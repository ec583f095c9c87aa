/*
 * Turns CSV text into cells that typed rows ask for, and lets tables register themselves while
 * their group is constructed. The RowReader constructor consumes the description and header
 * records; after that each next() must come before a row is made. The first row resolves column
 * names through findColumn, and later rows replay the stored order.
 */
#include "src/tables/Table.h"

#include <charconv>

namespace detail {
RowReader::RowReader(std::string csv, const std::string& file)
    : mReader(std::move(csv), file), mOuter(std::exchange(current, this)) {
    // One search of the whole text spares the cells of most files the search for breaks.
    mBreaks = mReader.text().find("\\n") != std::string::npos;
    if (!mReader.next() || !mReader.next()) return; // the first record describes the columns in words
    for (const std::string_view header : mReader.cells()) {
        const CsvColumn& column = mColumns.emplace_back(header);
        if (column.key) mKeys.push_back(int(mColumns.size()) - 1);
    }
}

bool RowReader::next() {
    // Each row asks from the first column again, so the cursor must go back before the row is
    // made.
    mNextColumn = mOrder.data();
    if (!mReader.next()) return false;
    if (mReader.cells().size() > mColumns.size()) fail("more cells than columns");
    // Without this a column index from the header could point past the cells of a short row.
    mReader.cells().resize(mColumns.size()); // spreadsheets drop empty cells at the end
    return true;
}

void RowReader::expectKeys(std::string_view codes) const {
    // No header was read, so there are no keys to compare and the table stays empty.
    if (mColumns.empty()) return;
    std::string found;
    for (const int key : mKeys) found += mColumns[size_t(key)].code;
    if (found != codes) fail(text("the key columns are \"", found, "\" instead of \"", codes, "\""));
}

int RowReader::findColumn(const char* name, size_t number, const char* tail, bool isText, bool optional) {
    // Number 0 means a plain name; "Tools", 1 and "Number" make "Tools1Number".
    const std::string full = number ? text(name, number, tail) : name;
    int found = MISSING;
    for (size_t i = 0; i < mColumns.size(); ++i) {
        const CsvColumn& column = mColumns[i];
        if (column.name != full || !column.stored) continue;
        if (isText != (column.code == "s"))
            fail(text("column ", full, " holds ", isText ? "no texts" : "no numbers"));
        found = int(i);
    }
    if (found == MISSING && !optional) fail(text("no column ", full));
    // take() has already stepped past the slot it read. At the end, that slot was the UNKNOWN one:
    // it gets the result and a new UNKNOWN follows. The push may move the vector, so the cursor is
    // taken anew. A later row that meets a stored MISSING comes here too, but leaves the order
    // alone.
    if (mNextColumn == mOrder.data() + mOrder.size()) {
        mOrder.back() = found;
        mOrder.push_back(UNKNOWN);
        mNextColumn = &mOrder.back();
    }
    return found;
}

double RowReader::anyNumber(std::string_view cell) const { return toNumber(cell).value_or(0); }

int RowReader::anyWholeNumber(std::string_view cell) const {
    const double number = anyNumber(cell);
    // The bound stays below the largest int, about 2.147e9, so the conversion cannot overflow.
    if (number != std::floor(number) || std::abs(number) > 2e9) fail(text(cell, " is no whole number"));
    return int(number);
}

std::string RowReader::textWithBreaks(std::string_view cell) const {
    std::string out(cell);
    // The backslash is erased and the "n" that moves into its place becomes the line feed.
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
    // Only the address is kept, since the derived table is not constructed yet.
    if (made) made->push_back(this);
}

void AnyTable::noRow(const std::string& key) const {
    throw std::out_of_range(text(mName, " has no row \"", key, "\""));
}
