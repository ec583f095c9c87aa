#pragma once
#include "base/Record.h"
#include "tables/MetaTables.h"

/// How often the server still sells each goods to this player; 0 is sold out, what is not listed is not sold.
class ShopData {
public:
    /// For new players, each sold once, in this order.
    static constexpr std::array STARTER_PACKS{"NewUserPackage", "HeroPackage", "EnjoyPackage"};

    /// Whether the shop shows it.
    bool visible(const GoodsRow& row) const { return !row.view && mStock.contains(row.ID); }
    bool soldout(const GoodsRow& row) const { return countOf(row.ID) == 0; }
    /// Whether it vanishes now that it is sold out.
    bool setHide(const GoodsRow& row) const { return soldout(row) && row.vanishes(); }
    bool isCanBuy(const std::string& id) const { return countOf(id).value_or(0) != 0; }

    /// The first of these packs that can be bought: its place, 1 to 3, and id; 0 when there is none.
    std::pair<int, std::string> buyPlayerGoods() const;
    /// Whether the last of these packs is gone.
    bool finishBuyPacks() const;

    /// Takes new counts; what is not named keeps its own.
    void update(const Json& list);

private:
    std::optional<int> countOf(const std::string& id) const;
    std::map<std::string, int> mStock;
};
