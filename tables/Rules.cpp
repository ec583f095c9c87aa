#include "tables/Rules.h"

#include "tables/Tables.h"

const GoodsRow* findGoods(const std::string& id) {
    for (const auto* shop : {&tables().SalesShop, &tables().NormalShop, &tables().GiftPackCsv})
        if (const GoodsRow* row = shop->find(id)) return row;
    return nullptr;
}
