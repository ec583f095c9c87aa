#include "src/net/ThirdParty.h"

ThirdParty::ThirdParty(const PlatformAccount& account) : id(account.uid), displayName(account.name) {
    if (auto extra = parseJson(account.extraJson); extra && extra->is_object()) mExData = std::move(*extra);
}

std::string ThirdParty::extra(const char* name) const {
    const auto found = mExData.find(name);
    return found == mExData.end() ? "" : read<std::string>(*found);
}
