/*
 * Turns JSON values into numbers, texts, lists and map entries for the readers in Record.h, and
 * throws with the start of the offending JSON when one does not fit. Fields are looked up in
 * `source`, which is set per thread while a record is being made. parseJson() comes before all
 * this and answers broken text with nothing instead of throwing.
 */
#include "base/Json.h"

void detail::wrongJson(const char* wanted, const Json& json) {
    throw std::runtime_error(text("expected ", wanted, ", got ", json.dump().substr(0, 200)));
}

void detail::noField(const char* name) {
    // Needs `source` to be set; findField() has checked that before a Field exists.
    throw std::runtime_error(text("no field \"", name, "\" in ", source->dump().substr(0, 200)));
}

bool detail::isNull(const Json& json) { return json.is_null(); }
bool detail::isObject(const Json& json) { return json.is_object(); }

bool detail::truthFrom(const Json& json) {
    return json.is_boolean() ? json.get_ref<const bool&>() : numberFrom(json) != 0;
}

double detail::numberFrom(const Json& json) {
    if (json.is_number_float()) return json.get_ref<const double&>();
    // integerFrom() sends back only what is not a whole number, so the two cannot call each other
    // forever.
    if (json.is_number()) return double(integerFrom(json));
    if (json.is_string())
        if (const auto number = toNumber(json.get_ref<const std::string&>())) return *number;
    wrongJson("a number", json);
}

int64_t detail::integerFrom(const Json& json) {
    if (json.is_number_integer()) {
        // The parser keeps numbers without a minus sign as unsigned; up to INT64_MAX they read the
        // same as signed.
        if (json.is_number_unsigned() && json.get_ref<const uint64_t&>() > uint64_t(INT64_MAX))
            wrongJson("a smaller number", json);
        return json.get_ref<const int64_t&>();
    }
    const double number = numberFrom(json);
    // Written as a negation so that NaN is refused too; from 2^63 on the cast would be undefined.
    // What passes is cut toward zero: 2.7 becomes 2.
    if (!(std::abs(number) < 0x1p63)) wrongJson("a smaller number", json);
    return int64_t(number);
}

std::string detail::textFrom(const Json& json) {
    if (json.is_string()) return json.get_ref<const std::string&>();
    if (json.is_number()) return json.dump();
    wrongJson("a text", json);
}

Json detail::Reader<Json>::from(const Json& json) { return json; }

size_t detail::countItems(const Json& json) {
    // Null and an empty map pass as an empty list; a text or number is never empty() and throws.
    if (!json.is_array() && !json.empty()) wrongJson("a list", json);
    return json.size();
}

const Json& detail::itemAt(const Json& list, size_t index) { return list[index]; }

void detail::eachEntry(const Json& json,
                       const std::function<void(const Json& key, const Json& value)>& call) {
    if (json.is_array()) {
        // [{"a":1},{"b":2}] calls for a and then for b; an empty list calls for nothing.
        for (const Json& part : json) eachEntry(part, call);
    } else {
        if (!json.is_object()) wrongJson("a map", json);
        for (const auto& [key, value] : json.items()) call(key, value);
    }
}

const Json& noFields() {
    static const Json none = Json::object();
    return none;
}

const Json* detail::findField(const char* name) {
    if (!source) throw std::logic_error(text("field \"", name, "\" is read outside of read()"));
    const auto found = source->find(name);
    return found == source->end() || found->is_null() ? nullptr : &*found;
}

namespace {
/// Whoever walks through a value needs stack for each level.
constexpr int DEEPEST = 100;

// Counts open brackets outside quoted texts: 100 nested lists pass, the 101st stops the scan.
// Unbalanced brackets are left to the parser.
bool isTooDeep(std::string_view text) {
    int depth = 0;
    bool quoted = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c == '"')
            quoted = !quoted;
        else if (quoted)
            i += c == '\\'; // what follows stands for itself
        else if (c == '{' || c == '[')
            ++depth;
        else if (c == '}' || c == ']')
            --depth;
        if (depth > DEEPEST) return true;
    }
    return false;
}
}

std::optional<Json> parseJson(std::string_view text) {
    // Has to come before the parser, so that no deeply nested value is ever built.
    if (isTooDeep(text)) return {};
    Json json = Json::parse(text, nullptr, false);
    if (json.is_discarded()) return {};
    return json;
}
