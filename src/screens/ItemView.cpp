#include "src/screens/ItemView.h"

#include "engine/Engine.h"
#include "engine/Layout.h"
#include "src/account/Account.h"
#include "src/frame/CCBResource.h"
#include "src/frame/ItemIcon.h"
#include "src/frame/Sounds.h"
#include "src/frame/Toast.h"
#include "src/frame/TowerFigure.h"
#include "src/screens/Widgets.h"
#include "src/tables/Messages.h"
#include "src/tables/Tables.h"

namespace {
/// Closes with its button.
Ref<Layout> makeCard(const char* file, Callbacks callbacks = {}) {
    playButtonSound();
    callbacks.emplace("onClickCancel", closing());
    return load(file, callbacks);
}

Ref<Node> showHero(const TowerRow& row) {
    // A hero of one's own shows what he wears.
    std::array<std::string, 3> equips = row.BaseEquip;
    if (const TowerRecord* own = account().player.getTowerDetail(row.ID))
        for (size_t i = 0; i < equips.size(); ++i) equips[i] = own->mEquips[i].csv->ID;
    Callbacks callbacks;
    for (size_t i = 0; i < equips.size(); ++i)
        callbacks.emplace(text("onClickChoose", i + 1), [i, equip = equips[i]](Layout& card) {
            const std::string& skill = tables().EquipCsv.at(equip).Skill;
            showToast(card.get<Node>(text("SkillNode", i + 1)),
                      getMessage(text("TowerSkillDescription_", skill)));
        });
    const auto card = makeCard(CCBResource::UI::VIEW_TOWER, callbacks);
    card->get<Label>("Name").setText(getMessage(text("TowerName_", row.Prototype)));
    card->get<Label>("Name").setColor(nameColor(row));
    card->get<Label>("Title").setText(getMessage(text("TowerDescription_", row.Prototype)));
    card->get<Node>("MonsterNode").add(showTowerIconWithoutFrame(row.ID));
    const bool magic = row.AtkType == AttackType::Magic;
    card->get<Node>("CCSpriteStaff").setVisible(magic);
    card->get<Node>("CCSpriteSword").setVisible(!magic);
    for (size_t i = 0; i < equips.size(); ++i) {
        const TowerSkillRow& skill = tables().TowerSkillCsv.at(tables().EquipCsv.at(equips[i]).Skill);
        card->get<Node>(text("SkillNode", i + 1)).add(make<Sprite>(skill.SkillFile));
        card->get<Label>(text("SkillName", i + 1))
            .setText(getMessage(text("TowerSkillName_", skill.SkillID)));
    }
    return card;
}

Ref<Node> showEquip(const EquipRow& row) {
    const auto card = makeCard(CCBResource::UI::VIEW_EQUIP);
    card->get<Label>("ItemName").setText(getMessage(text("EquipName_", row.ID)));
    card->get<Node>("ItemIcon").add(showEquipmentIcon(row.ID));
    card->get<Label>("Local").setText(getMessage(text("SlotName_", row.Slot)));
    for (int i = 1; i <= 4; ++i) card->get<Node>(text("Star", i)).setVisible(i <= row.Star);
    for (int line = 1; const auto& [name, growth] : equipStats(row)) {
        card->get<Label>(text("Stat", line)).setText(name);
        card->get<Label>(text("Value", line++)).setText(text(growth.at(1)));
    }
    card->get<Label>("Skill").setText(getMessage(text("TowerSkillName_", row.Skill)));
    card->get<Label>("SkillExplain").setText(getMessage(text("TowerSkillDescription_", row.Skill)));
    card->get<Node>("Ability").add(make<Sprite>(tables().TowerSkillCsv.at(row.Skill).SkillFile));
    return card;
}

/// The text that explains a tool, a material or a currency; empty for those that their name explains.
std::string describe(const std::string& id) {
    static const std::map<std::string, const char*> TEXTS{
        {"gold", "GoldInfo"},
        {"Diamonds", "DiamondInfo1"},
        {"DJ202", "ShopItemDescription_Freeze_1"},
        {"DJ003", "ShopItemDescription_Time_1"},
        {"DJ011", "ShopItemDescription_RefreshCard_1"},
        {"DJ012", "ShopItemDescription_TollgateCard_1"},
        {"DJ013", "ShopItemDescription_IndianOil_S"},
        {"DJ014", "ShopItemDescription_IndianOil_M"},
        {"DJ015", "ShopItemDescription_IndianOil_L"},
        {"DJ016", "GiftCardInfo01"},
    };
    const auto found = TEXTS.find(id);
    return found == TEXTS.end() ? "" : getMessage(found->second);
}

Ref<Node> showThing(const std::string& id) {
    const auto card = makeCard(CCBResource::UI::VIEW_MATERIAL);
    card->get<Label>("ItemName").setText(getItemName(id));
    card->get<Label>("MaterialDescribe1").setText(describe(id));
    if (const auto icon = showItemIcon(id)) card->get<Node>("ItemIcon").add(icon);
    return card;
}

Ref<Node> explain(const Json& argument) {
    std::string id = argument.get<std::string>();
    if (id.starts_with("Gold")) id = "gold"; // bags of any size
    if (const TowerPieceRow* piece = tables().TowerPieces.find(id); piece && !piece->Compose.empty())
        id = piece->Compose;
    if (const TowerRow* hero = tables().TowerCsv.find(id)) return showHero(*hero);
    if (const EquipRow* equip = tables().EquipCsv.find(id)) return showEquip(*equip);
    if (const EquipRow* equip = shardEquip(id)) return showEquip(*equip);
    return showThing(id);
}
}

Screen makeItemView() { return {.show = explain, .isCard = true}; }
