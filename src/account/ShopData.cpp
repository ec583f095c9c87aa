#include "src/account/ShopData.h"

#include "base/Json.h"
#include "engine/Engine.h"
#include "src/common/GameEvents.h"
#include "tables/Rules.h"

namespace {
struct ShopStockRecord {
    std::string id = field("id");
    int remain_count = field("remain_count");
};
}

std::optional<int> ShopData::countOf(const std::string& id) const {
    const auto found = mStock.find(id);
    return found == mStock.end() ? std::nullopt : std::optional(found->second);
}

std::pair<int, std::string> ShopData::buyPlayerGoods() const {
    for (size_t i = 0; i < STARTER_PACKS.size(); ++i)
        if (isCanBuy(STARTER_PACKS[i])) return {int(i) + 1, STARTER_PACKS[i]};
    return {0, ""};
}

bool ShopData::finishBuyPacks() const { return !isCanBuy(STARTER_PACKS.back()); }

void ShopData::update(const Json& list) {
    for (const auto& [id, count] : read<std::vector<ShopStockRecord>>(list)) {
        const auto before = countOf(id);
        mStock[id] = count;
        if (before == count || count != 0) continue;
        if (const GoodsRow* row = findGoods(id); row && row->vanishes())
            engine().events.send(MSG_SHOP_HIDE + id);
    }
}
