/*
 * Takes request texts apart without copying them: parseRequest() checks digest and counter,
 * splitFields() finds the values. What they return are views, so the body must outlive them.
 */
#include "server/Request.h"

#include "base/Digest.h"

#include <charconv>

std::optional<SignedRequest> parseRequest(std::string_view body) {
    const std::string_view mark = "&sign=", counterMark = "&ts=";
    // The last mark counts, because a value may hold the same text.
    const size_t end = body.rfind(mark);
    if (end == body.npos) {
        // Without a digest only a text that has no "&" is accepted, and its digest stays empty.
        if (body.find('&') != body.npos) return {};
        return SignedRequest{body, {}, {}};
    }
    SignedRequest request{body.substr(0, end), body.substr(end + mark.size(), 32), {}};
    // A digest that was cut short fails here too, which is why the next step can skip 32
    // characters without running past the end.
    if (md5(request.text) != request.digest) return {};

    std::string_view rest = body.substr(end + mark.size() + 32);
    if (rest.empty()) return request;
    if (!rest.starts_with(counterMark)) return {};
    rest.remove_prefix(counterMark.size());
    int64_t counter = 0;
    const auto [stop, error] = std::from_chars(rest.begin(), rest.end(), counter);
    // The number must fill the whole rest: "12x", "-1" and one too large for 64 bits are refused.
    if (error != std::errc() || stop != rest.end() || counter < 0) return {};
    request.counter = counter;
    return request;
}

Fields splitFields(std::string_view text, const std::vector<const char*>& names) {
    Fields fields;
    // Points into the map, whose entries stay in place when others are added.
    std::string_view* last = nullptr;
    for (size_t at = 0; at < text.size();) {
        const size_t end = std::min(text.find('&', at), text.size());
        const std::string_view part = text.substr(at, end - at), name = part.substr(0, part.find('='));
        // With the names "name" and "id", "name=a&b=c&id=7" gives "a&b=c" and "7": the part "b=c"
        // has no listed name and lengthens the value before it. Parts ahead of the first listed
        // name are dropped.
        if (name.size() < part.size() && std::ranges::find(names, name) != names.end())
            last = &(fields[name] = part.substr(name.size() + 1));
        else if (last)
            *last = {last->begin(), part.end()};
        at = end + 1;
    }
    return fields;
}
