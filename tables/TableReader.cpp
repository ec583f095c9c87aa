/*
 * Hands the cells of a table's text to rows while these are being made. The constructor reads the
 * header and makes the reader the current one of its thread; setKeys() may then choose key
 * columns, and next() must come before each row. The first row finds its columns by name through
 * findColumn(), which records them in mOrder for the later rows. The number methods take the cells
 * that are more than a few plain digits.
 */
#include "tables/TableReader.h"

namespace detail {
RowReader::RowReader(std::string csv, const std::string& file) : mReader(std::move(csv), file) {
    mBreaks = mReader.text().find("\\n") != std::string::npos;
    if (mReader.next() && mReader.next()) // the first record describes the columns in words
        mColumns = {mReader.cells().begin(), mReader.cells().end()};
    // Comes last: a constructor that throws runs no destructor, so current would be left pointing
    // at a dead reader.
    mOuter = std::exchange(current, this);
}

bool RowReader::next() {
    mNextColumn = mOrder.data();
    if (!mReader.next()) return false;
    if (mReader.cells().size() > mColumns.size()) fail("more cells than columns");
    mReader.cells().resize(mColumns.size()); // spreadsheets drop empty cells at the end
    return true;
}

int RowReader::columnNamed(std::string_view name) const {
    int found = MISSING; // of two with one name the right one stands
    for (size_t i = 0; i < mColumns.size(); ++i)
        if (mColumns[i].stored && mColumns[i].name == name) found = int(i);
    return found;
}

void RowReader::setKeys(std::string_view codes, const std::vector<std::string>& names) {
    if (mColumns.empty()) return;
    for (const std::string& name : names) mKeys.push_back(columnNamed(name));
    if (names.empty())
        for (size_t i = 0; i < mColumns.size(); ++i)
            if (mColumns[i].key) mKeys.push_back(int(i));
    std::string found;
    for (const int key : mKeys) found += key == MISSING ? "?" : mColumns[size_t(key)].code;
    if (found != codes) fail(text("the codes of the keys are \"", found, "\" instead of \"", codes, "\""));
}

int RowReader::findColumn(const char* name, size_t number, const char* tail, Kind kind, bool optional) {
    const std::string full = number ? text(name, number, tail) : name;
    const int found = columnNamed(full);
    if (found == MISSING) {
        if (!optional) fail(text("no column ", full));
    } else if (kind != Other && (kind == Text) != (mColumns[size_t(found)].code == "s")) {
        fail(text("column ", full, " holds ", kind == Text ? "no texts" : "no numbers"));
    }
    // take() has already stepped past the entry it read, so this is the end only after the closing
    // UNKNOWN. An absent optional column is stored as MISSING; later rows come here again for it
    // but add nothing. Pushing may move the list, hence the new pointer.
    if (mNextColumn == mOrder.data() + mOrder.size()) { // the first row asks
        mOrder.back() = found;
        mOrder.push_back(UNKNOWN);
        mNextColumn = &mOrder.back();
    }
    return found;
}

double RowReader::anyNumber(std::string_view cell) const {
    // Digits with a point are the usual case. Up to 15 of them and their power of ten are exact as they are,
    // so that the quotient is the nearest number.
    static constexpr double POWERS[] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                        1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    const size_t point = cell.find('.');
    if (point != cell.npos && cell.size() <= 16) {
        int64_t digits = 0;
        size_t i = 0;
        for (; i < cell.size(); ++i) {
            if (i == point) continue;
            if (cell[i] < '0' || cell[i] > '9') break;
            digits = digits * 10 + (cell[i] - '0');
        }
        // "12.5" gives the digits 125 and, with i at 4 and the point at 2, one decimal: 125 / 10.
        // A sign or a second point leaves the cell to toNumber().
        if (i == cell.size()) return double(digits) / POWERS[i - point - 1];
    }
    return toNumber(cell).value_or(0);
}

int RowReader::anyWholeNumber(int column) const {
    const std::string_view cell = mReader.cells()[size_t(column)];
    const double number = anyNumber(cell);
    // The limit is below the largest int, 2147483647, so the cast cannot overflow; "3.0" passes as
    // 3.
    if (number != std::floor(number) || std::abs(number) > 2e9)
        fail(text("column ", mColumns[size_t(column)].name, " holds ", cell, ", no whole number"));
    return int(number);
}

std::string RowReader::textWithBreaks(std::string_view cell) const {
    std::string out(cell);
    // Erasing the backslash moves the "n" into its place, where the line feed overwrites it.
    for (size_t at = 0; (at = out.find("\\n", at)) != out.npos; out[at] = '\n') out.erase(at, 1);
    return out;
}
}
