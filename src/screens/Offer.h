#pragma once
#include "engine/Late.h"
#include "engine/Layout.h"
#include "tables/Prizes.h"

/// Something that is sold. Gold and diamonds lie in a heap, as large as there are many.
Ref<Node> showGoods(const Prize& prize, bool counted = true);

/// Something in a shop, as its cell shows it and the box that says more.
struct Offer {
    std::string name, description;
    std::function<Ref<Node>()> picture;
    PriceType currency;
    int64_t price;
    bool sold = false;
};

/// Fills the parts of a cell or box that all of them have: "ItemName", "CostGold" with "GoldPrice" and so on,
/// and "Buy", which gives way to "Sold". In a cell for several offers their names end in a mark: "Sold_2".
void showOffer(const Layout& place, const Offer& offer, const std::string& mark = "");

/// Tells more about it. Who buys it leaves the box.
void showOfferBox(const Offer& offer, Late<> buy);
