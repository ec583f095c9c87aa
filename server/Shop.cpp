#include "server/Shop.h"

#include "base/Log.h"
#include "server/Turns.h"

std::optional<int> stockOf(const Realm& realm, const Account& account, const GoodsRow& goods) {
    if (goods.view || !isBetween(goods.StartTime, goods.OverTime, realm.today)) return {};
    if (!goods.Restriction) return realm.settings.unlimitedStock;
    return std::max(0, goods.Restriction - account.bought.get(goods.ID));
}

Prizes handOver(ServerCall& call, const GoodsRow& goods) {
    auto& [realm, account, reply, deeds] = call;
    const Prizes prizes = prizesOf(goods);
    grant(account, prizes);
    if (goods.Restriction) ++account.bought[goods.ID];
    for (const Prize& prize : prizes) {
        if (kindOf(prize.id) == PrizeKind::Tool) deeds.toolsBought += prize.count;
        if (kindOf(prize.id) == PrizeKind::Stamina) ++deeds.staminaBought;
    }
    return prizes;
}

std::vector<std::string> missingTowers(const Account& account) {
    std::vector<std::string> missing;
    for (const int type : heroTypes())
        if (!account.hasHero(type)) missing.push_back(towerID(type, 1));
    return missing;
}

namespace {
/// Whoever draws ten times at once gets a tower that is new, as long as there is one.
Prize drawLast(const DrawPool& pool, const Account& account, Random& random) {
    const std::vector<std::string> missing = missingTowers(account);
    if (pool.last != "any tower" || missing.empty()) return settle({pool.last}, random);
    return {missing[size_t(random.range(0, int64_t(missing.size()) - 1))]};
}

/// What promotes the team; once all its towers have their last form, what promotes the others.
std::vector<std::string> teamPieces(const Account& account) {
    std::vector<std::string> ids, all;
    const auto add = [&](const OwnedTower& tower) {
        all.push_back(tower.row().UpgradeMaterial);
        if (!tower.row().UpgradeTower.empty()) ids.push_back(tower.row().UpgradeMaterial);
    };
    for (const std::string& member : account.team) add(*account.tower(member));
    if (ids.empty()) std::ranges::for_each(account.towers, add);
    return ids.empty() ? all : ids;
}
}

Prizes handOver(ServerCall& call, const TreasureRow& row) {
    auto& [realm, account, reply, deeds] = call;
    const DrawPool& pool = realm.settings.pools.at(row.ToolPackID);
    ++(row.Type == 1 ? deeds.singleDraws : deeds.tenDraws);
    Prizes prizes;
    for (int i = 1; i <= pool.draws; ++i) {
        const bool isLast = i == pool.draws && !pool.last.empty();
        prizes.push_back(isLast ? drawLast(pool, account, realm.random) : draw(pool.chances, realm.random));
        grant(account, prizes.back());
    }
    return prizes;
}

std::optional<Prizes> deliver(ServerCall& call, const std::string& id) {
    const Account before = call.account;
    try {
        if (const GoodsRow* goods = findGoods(id)) {
            const Prizes prizes = handOver(call, *goods);
            call.deeds.moneySpent += goods->UseNumber;
            return prizes;
        }
        const TreasureRow& draw = tables().Treasure.at(id);
        const Prizes prizes = handOver(call, draw);
        call.deeds.moneySpent += draw.CostCount;
        return prizes;
    } catch (const std::exception& error) {
        logLine("not delivered", id, error.what());
        call.account = before;
        return {};
    }
}

void deliverPaid(ServerCall& call) {
    for (const Orders::Order& order : call.realm.orders.paid(call.account.uin))
        if (const auto prizes = deliver(call, order.goods))
            call.realm.orders.setDelivered(order.number, *prizes);
}

std::vector<JsonText> dropList(const Prizes& prizes) {
    std::vector<JsonText> drops;
    for (const Prize& prize : prizes) drops.push_back(object("drop_id", prize.id, "count", prize.count));
    return drops;
}

std::vector<DailyOffer> dailyOffers(const std::vector<ShopOffer>& offers, const Account& account,
                                    int64_t period, const std::vector<int>& bought) {
    Random random(uint64_t(account.uin * 1'000'003 + period));
    const std::vector<std::string> pieces = teamPieces(account);
    std::vector<DailyOffer> list;
    size_t member = 0;
    for (ShopOffer offer : offers) {
        if (offer.goods.id == "team piece") offer.goods.id = pieces[member++ % pieces.size()];
        offer.goods = settle(offer.goods, random);
        const int type = codeOf(offer.goods.id, &PrizeCodes::offer);
        const bool sold = std::ranges::find(bought, int(list.size())) != bought.end();
        // Who changes the team after a look into the shop does not buy what he has not seen.
        list.push_back({text(period, "n", list.size(), offer.goods.id), type, offer, sold});
    }
    return list;
}

Refusal buyOffer(Account& account, const std::vector<DailyOffer>& offers, const std::string& type_id,
                 std::vector<int>& bought) {
    const auto chosen = std::ranges::find(offers, type_id, &DailyOffer::type_id);
    if (chosen == offers.end() || chosen->sold) return "HintNotAllowPurchase";
    if (const Refusal refusal = take(account, chosen->offer.price)) return refusal;
    grant(account, chosen->offer.goods);
    bought.push_back(int(chosen - offers.begin()));
    return nullptr;
}
