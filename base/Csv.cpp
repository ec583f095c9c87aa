#include "base/Csv.h"

#include "base/Log.h"

std::string CsvReader::place() const { return ::text(mName, ":", lineAt(mText, mRecord)); }

void CsvReader::fail(std::string_view message) const {
    throw std::runtime_error(::text(place(), ": ", message));
}

size_t CsvReader::guessRecords() const {
    const std::string_view rest = std::string_view(mText).substr(mRecord), sample = rest.substr(0, 1000);
    const auto lines = size_t(std::count(sample.begin(), sample.end(), '\n')) + 1;
    return 1 + rest.size() * lines * 5 / 4 / std::max<size_t>(1, sample.size());
}

bool CsvReader::next() {
    mCells.clear();
    const char* const begin = mText.c_str();
    const char* const end = begin + mText.size();
    const char* at = begin + mNext;
    while (*at == '\n') ++at;
    mRecord = size_t(at - begin);
    if (at == end) return false;

    for (const char* cell = at;; ++at) {
        while (uint8_t(*at) > ',') ++at; // all that matters lies below; the text ends with a 0
        if (*at == '"') return nextQuoted();
        if (*at != ',' && *at != '\n' && at != end) continue;
        mCells.emplace_back(cell, size_t(at - cell));
        cell = at + 1;
        if (*at != ',') break;
    }
    mNext = size_t(at - begin);
    return true;
}

bool CsvReader::nextQuoted() {
    mCells.clear();
    char* const end = mText.data() + mText.size();
    char* const record = mText.data() + mRecord;
    char* stop = record;
    char* feed;
    bool open = false;
    for (char* line = record;; line = feed) {
        while (line != end && *line == '\n') ++line;
        if (line == end) {
            logLine(::text(mName, ": the text after the last open quote is lost"));
            mNext = mText.size();
            return false;
        }
        feed = std::find(line, end, '\n');
        open ^= std::count(line, feed, '"') % 2;
        stop = stop == line ? feed : std::copy(line, feed, stop); // closes up where blank lines stood
        if (!open) break;
        *stop++ = '\n';
    }
    mNext = size_t(feed - mText.data());
    std::fill(stop, feed, '\n'); // lines are still counted right

    for (char* at = record;; ++at) {
        if (at == stop || *at != '"') {
            char* const cell = at;
            at = std::find(at, stop, ',');
            mCells.emplace_back(cell, size_t(at - cell));
        } else {
            char* const cell = ++at;
            char* out = cell; // pairs of quotes become one in place
            for (;;) {
                char* const quote = std::find(at, stop, '"');
                if (quote == stop) fail("unmatched \"");
                out = out == at ? quote : std::copy(at, quote, out);
                at = quote + 1;
                if (at == stop || *at != '"') break;
                *out++ = *at++;
            }
            std::fill(out, at - 1, ' '); // here too
            mCells.emplace_back(cell, size_t(out - cell));
            at = std::find(at, stop, ',');
        }
        if (at == stop) return true;
    }
}

CsvColumn::CsvColumn(std::string_view header) {
    side = !header.empty() && (header[0] == '$' || header[0] == '#') ? header[0] : '\0';
    if (side) header.remove_prefix(1);
    if (header.ends_with('\n')) header.remove_suffix(1);
    if (header.ends_with('\r')) header.remove_suffix(1);
    const size_t end = header.find('_');
    name = header.substr(0, end);
    code = end == header.npos ? "n" : header.substr(end + 1);
    key = code == "kn" || code == "ks";
    if (key) code.erase(0, 1);
    static const std::string_view known[] = {"n", "s", "b", "t", "v", "f0", "f1", "f2", "f3"};
    stored = std::find(std::begin(known), std::end(known), code) != std::end(known);
}

std::string csvRecord(const std::vector<std::string>& cells) {
    std::string line;
    for (size_t i = 0; i < cells.size(); ++i) {
        if (i > 0) line += ',';
        if (cells[i].find_first_of(",\"\n") == std::string::npos) {
            line += cells[i];
        } else {
            line += '"';
            for (const char c : cells[i]) line.append(c == '"' ? 2 : 1, c);
            line += '"';
        }
    }
    return line.empty() ? "\"\"" : line; // a blank line would vanish
}

std::string csvSide(std::string csv, bool client) {
    CsvReader reader(std::move(csv), "");
    reader.next();
    std::vector<size_t> columns;
    std::string out;
    while (reader.next()) {
        std::vector<std::string_view>& cells = reader.cells();
        const bool header = out.empty();
        for (size_t i = 0; header && i < cells.size(); ++i)
            if (const char side = CsvColumn(cells[i]).side; side == '#' || (side == '$') == client)
                columns.push_back(i);
        if (columns.empty()) break;
        cells.resize(std::max(cells.size(), columns.back() + 1));
        std::vector<std::string> chosen;
        for (const size_t column : columns) chosen.emplace_back(cells[column]);
        for (int copies = header ? 2 : 1; copies > 0; --copies) out += csvRecord(chosen) + '\n';
    }
    return out;
}
