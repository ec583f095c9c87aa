/*
 * Keeps texts as views into the file's own text, in one flat list with a cell for each language in
 * every row. read() takes the key column and the languages from the header, then numbers the keys;
 * find() joins the number of a key with the place of a language to reach the cell.
 */
#include "tables/TextTables.h"

std::optional<std::string_view> TextTable::find(std::string_view key, std::string_view language) const {
    const int row = mKeys.find(key);
    const auto column = std::find(mLanguages.begin(), mLanguages.end(), language);
    if (row < 0 || column == mLanguages.end()) return {};
    // With two languages, the second text of row 2 is cell 2 * 2 + 1 = 5.
    return mCells[size_t(row) * mLanguages.size() + size_t(column - mLanguages.begin())];
}

void TextTable::read(std::string csv, const std::string& file) {
    mLanguages.clear();
    mCells.clear();
    mKeys = {};
    // A new reader, not the old one refilled: tables copied from this one share the old one and
    // still show its text.
    mReader = std::make_shared<CsvReader>(std::move(csv), file);
    if (!mReader->next() || !mReader->next()) return; // the first record describes the columns in words

    size_t keyColumn = std::string::npos;
    std::vector<size_t> columns;
    for (size_t i = 0; i < mReader->cells().size(); ++i) {
        const CsvColumn column(mReader->cells()[i]);
        if (column.code != "s") continue;
        if (column.key) {
            keyColumn = i;
        } else {
            mLanguages.push_back(column.name);
            columns.push_back(i);
        }
    }
    if (keyColumn == std::string::npos) mReader->fail("no column with text keys");

    const size_t width = mReader->cells().size();
    while (mReader->next()) {
        if (mReader->cells().size() > width) mReader->fail("more cells than columns");
        mReader->cells().resize(width);
        if (mCells.empty()) {
            const size_t guess = mReader->guessRecords();
            mCells.reserve(guess * columns.size());
            mKeys.reserve(guess);
        }
        const size_t row = size_t(mKeys.add(mReader->cells()[keyColumn])) * columns.size();
        // A new key gets the next number, so its row starts right at the end and needs room. A
        // repeated key points to an earlier row, whose texts are overwritten.
        if (row == mCells.size()) mCells.resize(row + columns.size());
        for (size_t i = 0; i < columns.size(); ++i) mCells[row + i] = mReader->cells()[columns[i]];
    }
}
