#pragma once
#include "base/Std.h"

/// Reads the records of a table file one by one, without copying their cells. A record is a line; it goes on
/// over the next ones while a quote is open. Blank lines vanish everywhere. A cell that begins with a quote
/// ends at the next single one, and two quotes inside it stand for one.
class CsvReader {
public:
    /// The name stands in errors.
    CsvReader(std::string text, std::string name) : mText(std::move(text)), mName(std::move(name)) {}

    /// Steps to the next record; false after the last one.
    bool next();

    /// The cells of this record. What they show stays as long as the reader; short records may be filled up.
    std::vector<std::string_view>& cells() { return mCells; }
    const std::vector<std::string_view>& cells() const { return mCells; }

    /// About how many records there are from this one on, judged by the next few.
    size_t guessRecords() const;

    const std::string& text() const { return mText; }

    /// The file and the line on which this record begins: "Tower.csv:12".
    std::string place() const;
    /// Throws the message with the place.
    [[noreturn]] void fail(std::string_view message) const;

private:
    bool nextQuoted();

    std::string mText, mName;
    size_t mRecord = 0, mNext = 0; ///< where this record and the next one begin
    std::vector<std::string_view> mCells;
};

/// What the header says of a column: "#Hp_n" is shared by client and server, named Hp, and holds numbers.
struct CsvColumn {
    explicit CsvColumn(std::string_view header);

    char side; ///< '$' client, '#' both, 0 server
    std::string name;
    std::string code; ///< "n" number, "s" text, "b" truth, "t", "v" and "f0" to "f3" expressions
    bool key = false; ///< "kn" and "ks"
    bool stored;      ///< comments and unknown codes are not
};

/// The cells as one record, in quotes where they need them.
std::string csvRecord(const std::vector<std::string>& cells);

/// The table with the columns of one side only, client or server. Its header also stands for the description.
/// Empty when the side has no columns.
std::string csvSide(std::string csv, bool client);
