#include "src/net/ThirdParty.h"

#include "base/Json.h"

ThirdParty::ThirdParty(const PlatformAccount& account) : id(account.uid), displayName(account.name) {
    const auto extra = parseJson(account.extraJson);
    if (!extra || !extra->is_object()) return;
    for (const auto& [name, value] : extra->items())
        if (value.is_string() || value.is_number()) mExData[name] = read<std::string>(value);
}

std::string ThirdParty::extra(const char* name) const {
    const auto found = mExData.find(name);
    return found == mExData.end() ? "" : found->second;
}
