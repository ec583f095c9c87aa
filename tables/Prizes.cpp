/*
 * Turns what the tables pay, where each place numbers its prize types in its own way, into plain
 * lists of ids and counts, and finds the number for an id. KINDS holds the codes of each kind, and
 * a pointer to a member of PrizeCodes picks the place. Rewards, packs and ranking bands pass
 * through idOf(), which swaps a currency code for its id; goods and bonuses choose their currency
 * ids directly.
 */
#include "tables/Prizes.h"

#include "tables/Tables.h"

namespace {
struct KindRow {
    PrizeKind kind;
    PrizeCodes codes;
    Currency currency = {};
};
using enum PrizeKind;
// A code of 0 means that the place has no number for the kind. Kinds without a currency leave its
// id null, so test that before comparing.
constexpr KindRow KINDS[]{
    {Gold, {1, 1, 1, 1, 1, 1, 3, 3}, {"gold", "Gold", "GoldInfo", "HintInsufficientGold", Gold}},
    {Diamonds,
     {2, 2, 2, 2, 2, 2, 6, 10},
     {"Diamonds", "DiamondInfo", "DiamondInfo1", "HintInsufficientDiamond", Diamonds}},
    {Stamina,
     {5, 4, 3, 0, 3, 3, 0, 0},
     {"strength", "PhysicalPowerInfo", "PhysicalPowerInfo1", "HintInsufficientEnergy", Stamina}},
    {Merit, {8, 0, 8, 0, 0, 0, 0, 0}, {"merit", "MeritInfo", "MeritInfo1", "HintMeritPointNotEnough", Merit}},
    {Tool, {.mail = 4, .gift = 4, .offer = 5, .drop = 1}},
    {Tower, {.gift = 5, .offer = 1}},
    {TowerPieces, {.gift = 6, .offer = 2}},
    {Equipment, {.gift = 7, .offer = 4}},
    {Material, {.offer = 7}},
};
// None has no row here, and the result of the search is not checked: rule None out first, as
// codeOf() does.
const KindRow& rowOf(PrizeKind kind) { return *std::ranges::find(KINDS, kind, &KindRow::kind); }
}

const Currency* findCurrency(std::string_view id) {
    for (const KindRow& row : KINDS)
        if (row.currency.id && row.currency.id == id) return &row.currency;
    return nullptr;
}

// The first match wins, so the order decides for an id that several tables hold. Equipment is
// unpacked first because its id may carry a level. Pieces count only if the tower that they
// compose exists.
PrizeKind kindOf(std::string_view id) {
    if (const Currency* currency = findCurrency(id)) return currency->kind;
    const Tables& all = tables();
    if (all.EquipCsv.find(unpackEquip(id).ID)) return Equipment;
    if (all.TowerCsv.find(id)) return Tower;
    if (const TowerPieceRow* piece = all.TowerPieces.find(id))
        return all.TowerCsv.find(piece->Compose) ? TowerPieces : None;
    if (all.ToolCsv.find(id)) return Tool;
    const MaterialRow* material = all.Material.find(id);
    const bool shown = material && (material->Type == MaterialType::Generic || shardEquip(id));
    return shown ? Material : None;
}

// An unknown id, or a kind without a code in this place, goes out under the code of tools: a tower
// has no mail code, so it gets 4.
int codeOf(std::string_view id, int PrizeCodes::*where) {
    const PrizeKind kind = kindOf(id);
    const int code = kind == None ? 0 : rowOf(kind).codes.*where;
    return code ? code : rowOf(Tool).codes.*where;
}

std::string idOf(int PrizeCodes::*where, int code, const std::string& item) {
    // Without the test of code, 0 would match a currency that merely has no number in this place.
    for (const KindRow& row : KINDS)
        if (code && row.currency.id && row.codes.*where == code) return row.currency.id;
    return item;
}

Prizes prizesOf(int PrizeCodes::*where, int code, const std::string& item, int64_t count) {
    const std::string id = idOf(where, code, item);
    // Unused columns drop out here, so packs and bands may be partly filled. The count is not
    // looked at.
    return code < 1 || id.empty() ? Prizes() : Prizes{{id, count}};
}

namespace {
/// The three columns of a ranking.
Prizes prizesOfBand(const auto& band, const auto& types, int PrizeCodes::*where) {
    Prizes prizes;
    for (size_t i = 0; i < 3; ++i)
        std::ranges::copy(prizesOf(where, types[i], band.ToolsID[i], band.AttachmentNum[i]),
                          std::back_inserter(prizes));
    return prizes;
}
}

Prizes prizesOf(const Reward& reward) {
    if (reward.type == RewardType::Pack) return prizesOf(tables().ShopPackageCsv.at(reward.item));
    // The enum value itself serves as the code, so RewardType must stay in step with the reward
    // codes in KINDS.
    return prizesOf(&PrizeCodes::reward, int(reward.type), reward.item, reward.count);
}

Prizes prizesOf(const ShopPackageRow& pack) {
    Prizes prizes;
    for (const auto& [type, id, count] : pack.items)
        std::ranges::copy(prizesOf(&PrizeCodes::pack, int(type), id, count), std::back_inserter(prizes));
    return prizes;
}

Prizes prizesOf(const GoodsRow& goods) {
    Prizes prizes;
    // Packs go first; the comparison after them relies on Diamonds and Gold being the lowest
    // values of GoodsType.
    if (goods.BuyType == GoodsType::ToolPack)
        prizes = prizesOf(tables().ShopPackageCsv.at(goods.ToolsID));
    else if (goods.BuyType <= GoodsType::Gold) // diamond goods carry a payment code instead of an item
        prizes = {{goods.BuyType == GoodsType::Gold ? "gold" : "Diamonds", goods.BuyNumber}};
    else
        prizes = {{goods.ToolsID, goods.BuyNumber}};
    // The bonus is a separate entry, even in the same currency: 60 diamonds with 5 more give two
    // prizes.
    if (goods.GiftType != BonusGoods::None)
        prizes.push_back({goods.GiftType == BonusGoods::Stamina ? "strength" : "Diamonds", goods.GiftNumber});
    return prizes;
}

Prizes prizesOf(const PvpRankRow& band) { return prizesOfBand(band, band.AttachmentID, &PrizeCodes::rank); }

Prizes prizesOf(const EndlessRankRow& band) {
    return prizesOfBand(band, band.AttachmentType, &PrizeCodes::endless);
}

Prize prizeOf(const BonusRow& bonus) {
    const std::string currency = bonus.Bonustype == BonusReward::Gold ? "gold" : "Diamonds";
    // Whatever is neither Gold nor Tool pays diamonds.
    return {bonus.Bonustype == BonusReward::Tool ? bonus.BonusToolID : currency, bonus.Bonuscount};
}
