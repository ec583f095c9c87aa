#include "server/Items.h"

#include "base/Random.h"

namespace {
constexpr int TOWER_TYPES = 15;

/// The place of a currency in an account; null for an item.
template <class AnyAccount> auto* currencyOf(AnyAccount& account, std::string_view id) {
    return id == "gold"       ? &account.gold
           : id == "Diamonds" ? &account.gem
           : id == "strength" ? &account.strength
           : id == "merit"    ? &account.merit
                              : nullptr;
}

void grantTower(Account& account, const TowerRow& row) {
    for (const OwnedTower& tower : account.towers)
        if (tower.row().Type == row.Type) return grant(account, {row.UpgradeMaterial, row.RegetTowerPieces});
    OwnedTower tower{account.newID(), row.ID, 1, {}};
    for (size_t slot = 0; slot < 3; ++slot) tower.equipment[slot] = {account.newID(), row.BaseEquip[slot]};
    if (account.team.size() < 5) account.team.push_back(tower.id);
    account.towers.push_back(std::move(tower));
}

/// Rows name an item by its id and a currency by a code: here are those of the table, from 1 on.
void add(Prizes& prizes, auto code, const std::string& item, int count,
         std::initializer_list<const char*> currencies) {
    if (!int(code)) return;
    prizes.push_back({item.empty() ? std::data(currencies)[int(code) - 1] : item, count});
}

Prizes prizesOf(const ShopPackageRow& pack) {
    Prizes prizes;
    for (const PackItem& item : pack.items)
        add(prizes, item.type, item.id, item.count, {"gold", "Diamonds", "", "strength"});
    return prizes;
}
}

PrizeKind kindOf(std::string_view id) {
    const Tables& all = tables();
    if (all.EquipCsv.find(id)) return PrizeKind::Equipment;
    if (all.TowerCsv.find(id)) return PrizeKind::Tower;
    if (const TowerPieceRow* piece = all.TowerPieces.find(id))
        return all.TowerCsv.find(piece->Compose) ? PrizeKind::TowerPieces : PrizeKind::None;
    if (all.ToolCsv.find(id)) return PrizeKind::Tool;
    if (id == "gold") return PrizeKind::Gold;
    if (id == "Diamonds") return PrizeKind::Diamonds;
    if (id == "strength") return PrizeKind::Stamina;
    if (id == "merit") return PrizeKind::Merit;
    const MaterialRow* material = all.Material.find(id);
    const bool shown = material && (material->Type == MaterialType::Generic || shardEquip(id));
    return shown ? PrizeKind::Material : PrizeKind::None;
}

int codeOf(std::string_view id, std::initializer_list<PrizeKind> order) {
    return int(std::ranges::find(order, kindOf(unpackEquip(id).ID)) - order.begin()) + 1;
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
    switch (kindOf(price.id)) {
    case PrizeKind::Gold: return "HintInsufficientGold";
    case PrizeKind::Diamonds: return "HintInsufficientDiamond";
    case PrizeKind::Stamina: return "HintInsufficientEnergy";
    case PrizeKind::Merit: return "HintMeritPointNotEnough";
    case PrizeKind::Tool:
        return price.id == "DJ012"   ? "HintDJ012NotEnough"
               : price.id == "DJ016" ? "HintOutOfGiftCard"
                                     : "HintInsufficientTool";
    default: return "HintInsufficientMaterial";
    }
}

void grant(Account& account, const Prize& prize) {
    if (int64_t* const currency = currencyOf(account, prize.id)) {
        *currency += prize.count;
        return;
    }
    const PackedEquip equipment = unpackEquip(prize.id);
    switch (kindOf(equipment.ID)) {
    case PrizeKind::TowerPieces:
    case PrizeKind::Tool:
    case PrizeKind::Material: account.items[prize.id] += prize.count; return;
    case PrizeKind::Tower:
        for (int64_t i = 0; i < prize.count; ++i) grantTower(account, tables().TowerCsv.at(prize.id));
        return;
    case PrizeKind::Equipment:
        for (int64_t i = 0; i < prize.count; ++i)
            account.equipment.push_back({account.newID(), equipment.ID, equipExperience(equipment.level)});
        return;
    default: throw std::runtime_error(text("nobody can own \"", prize.id, '"'));
    }
}

void grant(Account& account, const Prizes& prizes) {
    for (const Prize& prize : prizes) grant(account, prize);
}

Prize settle(Prize prize, Random& random) {
    const auto type = int(random.range(1, TOWER_TYPES));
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

Prizes prizesOf(const Reward& reward) {
    if (reward.type == RewardType::Pack) return prizesOf(tables().ShopPackageCsv.at(reward.item));
    Prizes prizes;
    add(prizes, reward.type, reward.item, reward.count,
        {"gold", "Diamonds", "", "", "strength", "", "", "merit"});
    return prizes;
}

Prizes prizesOf(const GoodsRow& goods) {
    Prizes prizes;
    if (goods.BuyType == GoodsType::ToolPack)
        prizes = prizesOf(tables().ShopPackageCsv.at(goods.ToolsID));
    else if (goods.BuyType <= GoodsType::Gold) // diamond goods carry a payment code instead of an item
        prizes = {{goods.BuyType == GoodsType::Gold ? "gold" : "Diamonds", goods.BuyNumber}};
    else
        prizes = {{goods.ToolsID, goods.BuyNumber}};
    if (goods.GiftType != BonusGoods::None)
        prizes.push_back({goods.GiftType == BonusGoods::Stamina ? "strength" : "Diamonds", goods.GiftNumber});
    return prizes;
}

Prizes prizesOf(const PvpRankRow& band) {
    Prizes prizes;
    for (size_t i = 0; i < 3; ++i)
        add(prizes, band.AttachmentID[i], band.ToolsID[i], band.AttachmentNum[i],
            {"gold", "Diamonds", "strength", "", "", "", "", "merit"});
    return prizes;
}

Prizes prizesOf(const EndlessRankRow& band) {
    Prizes prizes;
    for (size_t i = 0; i < 3; ++i)
        add(prizes, band.AttachmentType[i], band.ToolsID[i], band.AttachmentNum[i], {"gold", "Diamonds"});
    return prizes;
}
