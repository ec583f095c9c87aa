#include "src/common/ItemIcon.h"

#include "base/Require.h"
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/Shapes.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
constexpr int SPARKLING = 4; ///< quality from which on things glow

std::string qualityName(int quality) {
    static constexpr const char* names[] = {"white", "green", "blue", "purple", "orange"};
    return quality >= 1 && quality <= 5 ? names[quality - 1] : "";
}

void loadAtlases(std::initializer_list<const char*> names) {
    for (const char* name : names) engine().frames.load(text(name, ".plist"));
}

void addCentred(Node& ground, const Ref<Node>& part) {
    part->setPosition(ground.size().width / 2, ground.size().height / 2);
    ground.add(part);
}

/// Holds a picture with numbers on it.
struct Icon : Layout {
    Node& IconNode = member("IconNode");
    Label& Number = member("Number");
    Node& Tip = member("Tip"); ///< the badge behind the number
    Label& GoldNumber = member("GoldNumber");
    Node& Quality = member("Quality");

    void setCount(Amount count) {
        Number.setText(text(count.value_or(1)));
        Number.setVisible(count.value_or(1) > 1);
        Tip.setVisible(Number.visible());
    }
};

// --- Square icons ---

/// The ground of a square icon with a picture under gloss and frame.
Ref<Sprite> squareIcon(const Ref<Sprite>& picture, const std::string& frame) {
    const auto ground = make<Sprite>("towerframe_bg.png");
    addCentred(*ground, picture);
    addCentred(*ground, make<Sprite>("tower_highlight.png"));
    addCentred(*ground, make<Sprite>(frame));
    return ground;
}

/// The icon as it is, or with the number of several on it.
Ref<Node> counted(const Ref<Node>& one, Amount count) {
    if (count.value_or(1) <= 1) return one;
    const auto icon = load<Icon>(CCBResource::UI::ICON);
    icon->IconNode.add(one);
    icon->setCount(count);
    icon->GoldNumber.setVisible(false);
    return icon;
}

std::string itemFrame(int quality) { return text("Equipmentframe_", qualityName(quality), ".png"); }

/// A picture and its gloss, cut to a shape.
Ref<Node> cutOut(const Ref<Sprite>& picture, const char* shape) {
    const auto clip = make<ClipNode>(make<Sprite>(shape));
    clip->add(picture);
    clip->add(make<Sprite>("tower_highlight.png"));
    return clip;
}

/// The picture of a piece of equipment as large as an icon has room for; long ones lie across it.
Ref<Sprite> equipmentPicture(const EquipRow& row) {
    engine().frames.load(row.iconAtlas());
    const auto picture = make<Sprite>(row.ItemShow);
    if (!picture->frame()) return picture;
    const Rect art = picture->frame()->trimmed; // its box has its middle where a hand holds it
    picture->setAnchor(
        {(art.x + art.width / 2) / picture->size().width, (art.y + art.height / 2) / picture->size().height});
    const float longer = std::max(art.width, art.height), shorter = std::min(art.width, art.height);
    const bool across = longer > 1.8f * shorter;
    picture->setScale((across ? 84.f : 62.f) / longer);
    if (across) picture->setRotation(art.height > art.width ? 45 : -45);
    return picture;
}

// --- Shards ---

Ref<Sprite> shardIcon(const Ref<Sprite>& picture) {
    const auto ground = make<Sprite>("Fragmentframe_ms_bg.png");
    addCentred(*ground, cutOut(picture, "Fragmentframe_mask.png"));
    addCentred(*ground, make<Sprite>("Fragmentframe_anbian.png"));
    addCentred(*ground, make<Sprite>("Fragmentframe_blue.png"));
    return ground;
}

/// Three of a kind, lying staggered, with their number.
Ref<Node> pile(const std::function<Ref<Node>()>& makeOne, int count) {
    const auto icon = load<Icon>(CCBResource::UI::ICON);
    const Ref<Node> behind = makeOne(), middle = makeOne(), front = makeOne();
    behind->setAnchor({0.4f, 0.4f});
    front->setAnchor({0.6f, 0.6f});
    for (const auto& one : {behind, middle, front}) icon->IconNode.add(one);
    icon->setCount(count);
    const float shift = middle->size().width * 0.12f;
    for (Node* part : {static_cast<Node*>(&icon->Number), &icon->Tip})
        part->setPosition(icon->Tip.position() + Point{shift, -shift});
    return icon;
}

// --- Currencies ---

Ref<Node> framedAmount(const Ref<Sprite>& art, const char* frame, int amount) {
    loadAtlases({"ui/icn_material"});
    const auto ground = make<Sprite>(frame);
    addCentred(*ground, art);
    const auto icon = load<Icon>(CCBResource::UI::ICON);
    icon->IconNode.add(ground);
    icon->Quality.setVisible(false);
    icon->setCount({});
    icon->GoldNumber.setText(text(amount));
    icon->GoldNumber.setVisible(amount > 0);
    return icon;
}

Ref<Node> currencyIcon(const char* picture, float scale, Amount amount) {
    loadAtlases({"ui/CommonIcon"});
    const auto art = make<Sprite>(picture);
    if (!amount) return art;
    art->setScale(scale);
    return framedAmount(art, "icn_frame_01.png", *amount);
}

/// A currency whose art grows with the amount.
Ref<Node> growingIcon(const char* small, const std::array<const char*, 4>& arts, Amount amount, bool plain) {
    if (!amount) return currencyIcon(small, 1, {});
    static constexpr const char* frames[] = {"icn_frame_01.png", "icn_frame_02.png", "icn_frame_03.png",
                                             "icn_frame_04.png"};
    const size_t tier = (*amount >= 15'000) + (*amount >= 25'000) + (*amount >= 50'000);
    loadAtlases({"ui/Nshop"});
    const auto art = make<Sprite>(arts[tier]);
    if (plain) return art;
    art->setScale(0.6f);
    return framedAmount(art, frames[tier], *amount);
}
}

Ref<Node> showItemIcon(std::string_view id, Amount count) {
    switch (kindOf(id)) {
    case PrizeKind::Equipment: return showEquipmentIcon(unpackEquip(id).ID, count);
    case PrizeKind::Tower: return showTowerIcon(id);
    case PrizeKind::TowerPieces: return showTowerPieceIcon(id, count);
    case PrizeKind::Tool: return showToolIcon(id, count);
    case PrizeKind::Gold: return showGoldIcon(count);
    case PrizeKind::Diamonds: return showDiamondIcon(count);
    case PrizeKind::Stamina: return showPowerIcon(count);
    case PrizeKind::Merit: return showSuccessIcon(count);
    case PrizeKind::Material: return showMaterialIcon(id, count, true);
    case PrizeKind::None: break;
    }
    if (id.starts_with("Gold")) return showGoldIcon(count); // bags of any size
    if (id == "PlayerExp") return showPlayExp(count);
    logLine(text("itemID:", id));
    return nullptr;
}

void fillItemIcon(Node& place, std::string_view id) { fillItemIcon(place, showItemIcon(id)); }

void fillItemIcon(Node& place, const Ref<Node>& icon) {
    place.removeChildren();
    if (!icon) return;
    const Size room = place.size(), size = icon->size();
    if (size.width > 0) icon->setScale(std::min(room.width / size.width, room.height / size.height));
    icon->setPosition(room.width / 2, room.height / 2);
    place.add(icon);
}

std::string getItemName(std::string_view id) {
    if (const Currency* currency = findCurrency(id)) return getMessage(currency->name);
    const Tables& all = tables();
    if (all.EquipCsv.find(id)) return getMessage(text("EquipName_", id));
    if (const TowerRow* tower = all.TowerCsv.find(id)) return getTowerName(tower->Prototype);
    if (all.TowerPieces.find(id)) return getTowerName(id);
    if (const ToolRow* tool = all.ToolCsv.find(id)) return getMessage(tool->NameKey);
    if (all.Material.find(id)) return getMessage(text("MaterialName_", id));
    if (id == "PlayerExp") return getMessage("EXPInfo");
    logLine(text("itemID:", id));
    return "";
}

Ref<Node> showEquipmentIcon(std::string_view id, Amount count) {
    const EquipRow& row = tables().EquipCsv.at(id);
    loadAtlases({"newui/character"});
    const auto ground = squareIcon(equipmentPicture(row), itemFrame(row.Star));
    if (row.Star >= SPARKLING) addCentred(*ground, playEquipEffect());
    const auto icon = load<Icon>(CCBResource::UI::ICON);
    icon->IconNode.add(ground);
    icon->setCount(count);
    icon->GoldNumber.setVisible(false);
    return icon;
}

Ref<Node> showEquipmentPieceIcon(std::string_view id, Amount count, bool stacked) {
    if (stacked && count.value_or(1) > 1) return pile([id] { return showEquipmentPieceIcon(id); }, *count);
    const EquipRow* row = shardEquip(id);
    require(row, "equip peice invalid:", id);
    loadAtlases({"newui/character"});
    const auto icon = shardIcon(equipmentPicture(*row));
    if (row->Star >= SPARKLING) addCentred(*icon, playEquipEffect());
    return icon;
}

Ref<Node> showTowerIcon(std::string_view id) {
    const TowerRow& row = tables().TowerCsv.at(id);
    const std::string quality = qualityName(row.Level);
    loadAtlases({"newui/character", "ui/towerAtlas"});
    const auto ground = make<Sprite>("towerframe_bg.png");
    addCentred(*ground, cutOut(make<Sprite>(row.IconTower), "towerframe_bg.png"));
    addCentred(*ground, make<Sprite>(text("towerframe_", quality, ".png")));
    if (row.Level >= SPARKLING) addCentred(*ground, playEquipEffect());
    if (row.Level > 1)
        for (const Ref<Node>& part : {Ref<Node>(make<Sprite>(text("towerframe_", quality, "up_bg.png"))),
                                      Ref<Node>(make<Label>(text('+', row.Level), 18, "system"))}) {
            part->setPosition(ground->size().width * 0.9f, ground->size().height * 0.9f);
            ground->add(part);
        }
    return ground;
}

Ref<Node> showTowerPieceIcon(std::string_view id, Amount count) {
    if (count.value_or(1) > 1) return pile([id] { return showTowerPieceIcon(id); }, *count);
    loadAtlases({"newui/character", "ui/towerAtlas"});
    const auto picture = make<Sprite>(tables().TowerPieces.at(id).ModelID);
    picture->setScale(0.8f);
    return shardIcon(picture);
}

Ref<Node> showToolIcon(std::string_view id, Amount count) {
    const ToolRow& row = tables().ToolCsv.at(id);
    loadAtlases({"newui/character", "ui/CommonIcon"});
    return counted(squareIcon(make<Sprite>(row.photo), itemFrame(row.toolStars)), count);
}

Ref<Node> showSkillIcon(std::string_view id) { return make<Sprite>(tables().TowerSkillCsv.at(id).SkillFile); }

Ref<Node> showMaterialIcon(std::string_view id, Amount count, bool stacked) {
    const MaterialRow& row = tables().Material.at(id);
    if (row.Type == MaterialType::Shard) return showEquipmentPieceIcon(id, count, stacked);
    return counted(showMaterialIconByModel(row.ModelID, row.Star), count);
}

Ref<Node> showMaterialIconByModel(const std::string& picture, int star) {
    loadAtlases({"newui/character", "ui/icn_material", "ui/Nshop"});
    const auto art = make<Sprite>(picture);
    const auto ground = squareIcon(art, itemFrame(star));
    const Size whole = ground->size(), own = art->size();
    if (own.width > 0) art->setScale(whole.width / own.width, whole.height / own.height);
    if (star >= SPARKLING) addCentred(*ground, playEquipEffect());
    return ground;
}

Ref<Node> showTreasureIcon(std::string_view id) {
    const TollgateDropRow& row = tables().TollgateDrop.at(id);
    switch (row.IsPieces) {
    case DropKind::Other: return showMaterialIconByModel(row.ModelID, row.Star);
    case DropKind::TowerPiece: return showTowerPieceIcon(id);
    case DropKind::Tower: return showTowerIcon(id);
    case DropKind::Equipment: return showEquipmentIcon(id);
    case DropKind::Material: return showMaterialIcon(id);
    }
    return nullptr;
}

Ref<Node> showGoldIcon(Amount amount, bool plain) {
    return growingIcon(
        "shopGold.png",
        {"shopIconGold_M.png", "shopIconGold_L.png", "shopIconGold_XXL.png", "shopIconGold_XXXL.png"}, amount,
        plain);
}

Ref<Node> showDiamondIcon(Amount amount, bool plain) {
    return growingIcon(
        "shopDiamond.png",
        {"shopIconDiamond_M.png", "shopIconDiamond_N.png", "shopIconDiamond_L.png", "shopIconDiamond_XL.png"},
        amount, plain);
}

Ref<Node> showPowerIcon(Amount amount) { return currencyIcon("shopDynamic.png", 0.6f, amount); }
Ref<Node> showPlayExp(Amount amount) { return currencyIcon("zhuangbeiexp.png", 1, amount); }
Ref<Node> showSuccessIcon(Amount amount) { return currencyIcon("service.png", 1, amount); }
