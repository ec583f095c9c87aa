#pragma once
#include "server/endpoints/Endpoint.h"

/// What the shop offers, and how it hands things over once they are paid.

/// How often they can still be bought; nothing when they are not offered.
std::optional<int> stockOf(const Realm& realm, const Account& account, const GoodsRow& goods);

/// The first forms of all towers that the account does not own, by number.
std::vector<std::string> missingTowers(const Account& account);

Prizes handOver(ServerCall& call, const GoodsRow& goods);
/// A draw of the treasure hunt.
Prizes handOver(ServerCall& call, const TreasureRow& draw);

/// Hands over what was paid with money: goods or a draw. Nothing while the tables do not know it; an update
/// may have taken it away and bring it back.
std::optional<Prizes> deliver(ServerCall& call, const std::string& id);
/// Hands over all orders that were paid since, whether the game asks for them or not.
void deliverPaid(ServerCall& call);

std::vector<JsonText> dropList(const Prizes& prizes);

/// An offer that an account can take once, before others come.
struct DailyOffer {
    std::string type_id; ///< names it in requests
    int type;            ///< code of the goods
    ShopOffer offer;
    bool sold;
};
/// The number of the period decides what the settings leave to chance; `bought` are places in the list.
std::vector<DailyOffer> dailyOffers(const std::vector<ShopOffer>& offers, const Account& account,
                                    int64_t period, const std::vector<int>& bought);
Refusal buyOffer(Account& account, const std::vector<DailyOffer>& offers, const std::string& type_id,
                 std::vector<int>& bought);
