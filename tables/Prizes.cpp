#include "tables/Prizes.h"

#include "tables/Tables.h"

PrizeKind kindOf(std::string_view id) {
    const Tables& all = tables();
    if (all.EquipCsv.find(unpackEquip(id).ID)) return PrizeKind::Equipment;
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

Prizes prizesOf(int code, const std::string& item, int64_t count,
                std::initializer_list<const char*> currencies) {
    if (code < 1) return {};
    if (!item.empty()) return {{item, count}};
    const size_t place = size_t(code) - 1;
    return place < currencies.size() ? Prizes{{std::data(currencies)[place], count}} : Prizes();
}

namespace {
/// The three columns of a ranking.
Prizes prizesOfBand(const auto& band, const auto& types, std::initializer_list<const char*> currencies) {
    Prizes prizes;
    for (size_t i = 0; i < 3; ++i)
        std::ranges::copy(prizesOf(int(types[i]), band.ToolsID[i], band.AttachmentNum[i], currencies),
                          std::back_inserter(prizes));
    return prizes;
}
}

Prizes prizesOf(const Reward& reward) {
    if (reward.type == RewardType::Pack) return prizesOf(tables().ShopPackageCsv.at(reward.item));
    return prizesOf(int(reward.type), reward.item, reward.count,
                    {"gold", "Diamonds", "", "", "strength", "", "", "merit"});
}

Prizes prizesOf(const ShopPackageRow& pack) {
    Prizes prizes;
    for (const auto& [type, id, count] : pack.items)
        std::ranges::copy(prizesOf(int(type), id, count, {"gold", "Diamonds", "", "strength"}),
                          std::back_inserter(prizes));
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
    return prizesOfBand(band, band.AttachmentID, {"gold", "Diamonds", "strength", "", "", "", "", "merit"});
}

Prizes prizesOf(const EndlessRankRow& band) {
    return prizesOfBand(band, band.AttachmentType, {"gold", "Diamonds"});
}
