#include "base/Expression.h"

#include <charconv>

namespace {
struct Parser {
    const std::string& text;
    std::map<std::string, double> parameters;
    size_t at = 0;

    [[noreturn]] void fail() const {
        throw std::runtime_error(::text("broken expression at \"", text.substr(at), "\" in ", text));
    }
    /// The next character that is no blank; 0 at the end.
    char peek() {
        at = std::min(text.find_first_not_of(" \t\r\n", at), text.size());
        return text.c_str()[at];
    }
    bool take(char c) { return peek() == c && ++at; }
    void expect(char c) {
        if (!take(c)) fail();
    }
    std::string word() {
        const size_t from = at;
        while (isalnum(uint8_t(text.c_str()[at])) || text.c_str()[at] == '_') ++at;
        return text.substr(from, at - from);
    }

    /// A list or a map, up to this character.
    Json items(char end) {
        Json list = Json::array(), map = Json::object();
        while (peek() != end) {
            const size_t from = at;
            if (const std::string name = word(); !name.empty() && take('=')) {
                map[name] = sum();
            } else {
                at = from;
                list.push_back(sum());
            }
            if (peek() != end) expect(',');
        }
        if (!list.empty() && !map.empty()) fail();
        return map.empty() ? list : map;
    }

    Json sum() {
        Json value = product();
        for (;;) {
            if (take('+'))
                value = read<double>(value) + read<double>(product());
            else if (take('-'))
                value = read<double>(value) - read<double>(product());
            else
                return value;
        }
    }
    Json product() {
        Json value = factor();
        for (;;) {
            if (take('*'))
                value = read<double>(value) * read<double>(factor());
            else if (take('/'))
                value = read<double>(value) / read<double>(factor());
            else
                return value;
        }
    }
    Json factor() {
        const char c = peek();
        if (take('-')) return -read<double>(factor());
        if (take('(')) {
            Json value = sum();
            expect(')');
            return value;
        }
        if (take('{')) {
            Json value = items('}');
            expect('}');
            return value;
        }
        if (c == '"' || c == '\'') {
            const size_t end = text.find(c, ++at);
            if (end == text.npos) fail();
            return text.substr(std::exchange(at, end + 1), end - at);
        }
        if (isdigit(uint8_t(c)) || c == '.') {
            double number = 0;
            const char* const end = text.data() + text.size();
            const auto result = std::from_chars(text.data() + at, end, number);
            if (result.ec != std::errc()) fail();
            at = size_t(result.ptr - text.data());
            return number;
        }
        const auto parameter = parameters.find(word());
        if (parameter == parameters.end()) fail();
        return parameter->second;
    }
};
}

Expression::Expression(std::string_view text) : mText(text) {
    Parser{mText, {{"z", 0}, {"a", 0}, {"b", 0}, {"c", 0}}}.items('\0');
}

Json Expression::list() const { return Parser{mText, {}}.items('\0'); }

Json Expression::operator()(std::vector<double> parameters) const {
    if (mText.empty()) return {};
    Parser parser{mText, {}};
    for (size_t i = 0; i < parameters.size(); ++i)
        parser.parameters[parameters.size() == 1 ? "z" : std::string(1, char('a' + i))] = parameters[i];
    Json value = parser.sum();
    if (parser.peek()) parser.fail();
    return value;
}
