#include "art/Description.h"

#include "base/Files.h"
#include "base/Text.h"

const std::string& Line::word(size_t i) const {
    if (i >= words.size()) fail("something is missing at its end");
    return words[i];
}

double Line::number(size_t i) const {
    const auto value = toNumber(word(i));
    if (!value) fail("not a number: " + word(i));
    return *value;
}

void Line::fail(std::string_view message) const { throw std::runtime_error(text(place, ": ", message)); }

namespace {
bool isColor(std::string_view word) {
    return word.size() == 7 && word.find_first_not_of("0123456789abcdefABCDEF", 1) == word.npos;
}

struct Indented {
    size_t depth;
    Line line;
};

/// Takes the lines from `i` on that stand deeper than `depth`.
std::vector<Line> nest(std::vector<Indented>& all, size_t& i, size_t depth) {
    std::vector<Line> lines;
    while (i < all.size() && all[i].depth >= depth) {
        const size_t own = all[i].depth;
        lines.push_back(std::move(all[i++].line));
        lines.back().below = nest(all, i, own + 1);
    }
    return lines;
}
}

std::vector<Line> readDescription(const std::filesystem::path& file) {
    const auto bytes = readFile(file);
    if (!bytes) throw std::runtime_error("cannot read " + file.string());
    std::vector<Indented> all;
    int number = 0;
    for (const std::string& row : splitAll(*bytes, '\n')) {
        ++number;
        Line line{{}, {}, text(file.string(), ":", number)};
        for (const std::string& word : splitAll(row, ' ')) {
            if (word.starts_with('#') && !isColor(word)) break;
            if (!word.empty()) line.words.push_back(word);
        }
        if (!line.words.empty()) all.push_back({row.find_first_not_of(' '), std::move(line)});
    }
    size_t i = 0;
    return nest(all, i, 0);
}

std::vector<std::string> unfold(const std::string& pattern) {
    const size_t open = pattern.find('{'), close = pattern.find('}', open);
    if (close == pattern.npos) return {pattern};
    std::vector<std::string> all;
    for (const std::string& one : splitAll(pattern.substr(open + 1, close - open - 1), ','))
        for (const std::string& rest : unfold(pattern.substr(close + 1)))
            all.push_back(pattern.substr(0, open) + one + rest);
    return all;
}
