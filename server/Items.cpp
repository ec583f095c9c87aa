#include "server/Items.h"

#include "base/Random.h"
#include "tables/Prizes.h"

namespace {
/// The place of a currency in an account; null for an item.
template <class AnyAccount>
auto currencyOf(AnyAccount& account, std::string_view id) -> decltype(&account.gold) {
    const Currency* const currency = findCurrency(id);
    if (!currency) return nullptr;
    switch (currency->kind) {
    case PrizeKind::Gold: return &account.gold;
    case PrizeKind::Diamonds: return &account.gem;
    case PrizeKind::Stamina: return &account.strength;
    case PrizeKind::Merit: return &account.merit;
    case PrizeKind::None:
    case PrizeKind::Equipment:
    case PrizeKind::Tower:
    case PrizeKind::TowerPieces:
    case PrizeKind::Tool:
    case PrizeKind::Material: break;
    }
    return nullptr;
}

void grantTower(Account& account, const TowerRow& row) {
    if (account.hasHero(row.Type)) return grant(account, {row.UpgradeMaterial, row.RegetTowerPieces});
    OwnedTower tower{account.newID(), row.ID, 1, {}};
    for (size_t slot = 0; slot < 3; ++slot) tower.equipment[slot] = {account.newID(), row.BaseEquip[slot]};
    if (account.team.size() < 5) account.team.push_back(tower.id);
    account.towers.push_back(std::move(tower));
}
}

int64_t held(const Account& account, const std::string& id) {
    if (const int64_t* amount = currencyOf(account, id)) return *amount;
    return account.items.get(id);
}

Refusal take(Account& account, const Prize& price) {
    if (price.count < 0) return "HintInvalidParam";
    if (held(account, price.id) >= price.count) {
        int64_t* const currency = currencyOf(account, price.id);
        (currency ? *currency : account.items[price.id]) -= price.count;
        return nullptr;
    }
    if (const Currency* const currency = findCurrency(price.id)) return currency->lack;
    if (kindOf(price.id) != PrizeKind::Tool) return "HintInsufficientMaterial";
    return price.id == SWEEP_CARD  ? "HintDJ012NotEnough"
           : price.id == HUNT_CARD ? "HintOutOfGiftCard"
                                   : "HintInsufficientTool";
}

void grant(Account& account, const Prize& prize) {
    if (int64_t* const currency = currencyOf(account, prize.id)) {
        *currency += prize.count;
        return;
    }
    switch (kindOf(prize.id)) {
    case PrizeKind::TowerPieces:
    case PrizeKind::Tool:
    case PrizeKind::Material: account.items[prize.id] += prize.count; return;
    case PrizeKind::Tower:
        for (int64_t i = 0; i < prize.count; ++i) grantTower(account, tables().TowerCsv.at(prize.id));
        return;
    case PrizeKind::Equipment: {
        const auto [id, level] = unpackEquip(prize.id);
        for (int64_t i = 0; i < prize.count; ++i)
            account.equipment.push_back({account.newID(), id, equipExperience(level)});
        return;
    }
    case PrizeKind::Gold: // what there is an amount of has been added above
    case PrizeKind::Diamonds:
    case PrizeKind::Stamina:
    case PrizeKind::Merit:
    case PrizeKind::None: break;
    }
    throw std::runtime_error(text("nobody can own \"", prize.id, '"'));
}

void grant(Account& account, const Prizes& prizes) {
    for (const Prize& prize : prizes) grant(account, prize);
}

Prize settle(Prize prize, Random& random) {
    const auto type = int(random.range(1, heroTypes().back()));
    if (prize.id == "any piece")
        prize.id = tables().TowerCsv.at(towerID(type, 1)).UpgradeMaterial;
    else if (prize.id == "any tower")
        prize.id = towerID(type, 1);
    else if (prize.id == "any equipment")
        prize.id = equipID(type, int(random.range(1, 3)), 1, 1);
    else if (prize.id == "any material")
        prize.id = random.range(0, 1) ? "Material_03_01" : "Material_03_02";
    return prize;
}

Prize draw(const std::vector<Chance>& chances, Random& random) {
    int64_t sum = 0;
    for (const Chance& chance : chances) sum += chance.weight;
    int64_t point = random.range(1, sum);
    const Chance* drawn = chances.data();
    while ((point -= drawn->weight) > 0) ++drawn;
    return settle({drawn->id, random.range(drawn->least, drawn->most)}, random);
}
