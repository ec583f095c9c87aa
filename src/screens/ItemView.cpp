#include "src/screens/ItemView.h"

#include "engine/Engine.h"
#include "engine/Layout.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "src/screens/AllScreens.h"
#include "src/screens/SourceGuide.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
struct Question {
    std::string id = field("id");
    Amount amount = field("amount", std::nullopt);
    int level = field("level", 1);       ///< of a piece of equipment
    bool source = field("source", true); ///< whether a hero's card leads to his pieces
};

/// The quality of equipment.
Color starColor(int star) {
    return star == 4   ? Color{238, 117, 253}
           : star == 3 ? Color{44, 221, 254}
           : star == 2 ? Color{90, 255, 113}
                       : Color{237, 237, 237};
}

/// A button that takes the player from one card to the next.
Callback leadingTo(std::function<void()> next) {
    return [next = std::move(next)](Layout& card) {
        close(card);
        next();
    };
}

/// Closes with its button.
Ref<Layout> makeCard(const char* file, Callbacks callbacks = {}) {
    playButtonSound();
    callbacks.emplace("onClickCancel", closing());
    return load(file, callbacks);
}

Ref<Node> showHero(const TowerRow& row, bool source) {
    // A hero of one's own shows what he wears.
    std::array<std::string, 3> equips = row.BaseEquip;
    if (const TowerRecord* own = account().player.getTowerDetail(row.ID))
        for (size_t i = 0; i < equips.size(); ++i) equips[i] = own->mEquips[i].csv->ID;
    Callbacks callbacks{
        {"onClickButton", leadingTo([piece = row.UpgradeMaterial] { showCard(makeSourceGuide(piece)); })}};
    for (size_t i = 0; i < equips.size(); ++i)
        callbacks.emplace(text("onClickChoose", i + 1),
                          leadingTo([&piece = tables().EquipCsv.at(equips[i])] { showSkillCard(piece); }));
    const auto card = makeCard(CCBResource::UI::VIEW_TOWER, callbacks);
    card->get<Label>("Name").setText(getMessage(text("TowerName_", row.Prototype)));
    card->get<Label>("Name").setColor(nameColor(row));
    card->get<Label>("Title").setText(explainItem(row.ID));
    card->get<Node>("Button").setVisible(source);
    card->get<Node>("MonsterNode").add(createArmature(TowerRecord(row.ID)));
    const bool magic = row.AtkType == AttackType::Magic;
    card->get<Node>("CCSpriteStaff").setVisible(magic);
    card->get<Node>("CCSpriteSword").setVisible(!magic);
    for (size_t i = 0; i < equips.size(); ++i) {
        const std::string& skill = tables().EquipCsv.at(equips[i]).Skill;
        card->get<Node>(text("SkillNode", i + 1)).add(showSkillIcon(skill));
        card->get<Label>(text("SkillName", i + 1)).setText(getMessage(text("TowerSkillName_", skill)));
    }
    return card;
}

/// The first hero of those who can wear a piece.
std::string wearerOf(const EquipRow& row) { return towerID(row.Class, 1); }

Ref<Node> showEquip(const EquipRow& row, int level) {
    const std::string explanation = getMessage(text("TowerSkillDescription_", row.Skill));
    Callbacks callbacks{
        {"onClickPiecesIcon", leadingTo([id = wearerOf(row)] { openScreen("ItemView", id); })},
        {"onClickAbilityButton",
         pressed([explanation](Layout& card) { showToast(card.get<Node>("Ability"), explanation); })}};
    const auto card = makeCard(CCBResource::UI::VIEW_EQUIP, callbacks);
    card->get<Label>("ItemName").setText(getMessage(text("EquipName_", row.ID)));
    card->get<Label>("ItemName").setColor(starColor(row.Star));
    card->get<Node>("ItemIcon").add(showEquipmentIcon(row.ID));
    card->get<Label>("Local").setText(getMessage(text("SlotName_", row.Slot)));
    for (int i = 1; i <= 4; ++i) card->get<Node>(text("Star", i)).setVisible(i <= row.Star);
    for (int line = 1; const auto& [name, growth] : equipStats(row)) {
        card->get<Label>(text("Stat", line)).setText(name);
        card->get<Label>(text("Value", line++)).setText(text(growth.at(level)));
    }
    card->get<Label>("Skill").setText(getMessage(text("TowerSkillName_", row.Skill)));
    card->get<Label>("SkillExplain").setText(explanation);
    card->get<Node>("Ability").add(showSkillIcon(row.Skill));
    card->get<Node>("Pieces").add(showTowerIcon(wearerOf(row)));
    return card;
}

Ref<Node> showThing(const std::string& id, Amount amount) {
    const auto card = makeCard(CCBResource::UI::VIEW_MATERIAL);
    card->get<Label>("ItemName").setText(getItemName(id));
    card->get<Label>("MaterialDescribe1").setText(explainItem(id));
    if (const auto icon = showItemIcon(id, amount)) card->get<Node>("ItemIcon").add(icon);
    return card;
}

Ref<Node> explain(const Json& argument) {
    auto [id, amount, level, source] =
        read<Question>(argument.is_string() ? Json{{"id", argument}} : argument);
    if (id.starts_with("Gold")) id = "gold"; // bags of any size
    if (const TowerPieceRow* piece = tables().TowerPieces.find(id); piece && !piece->Compose.empty())
        id = piece->Compose;
    if (const TowerRow* hero = tables().TowerCsv.find(id)) return showHero(*hero, source);
    if (const EquipRow* equip = tables().EquipCsv.find(id)) return showEquip(*equip, level);
    if (tables().Material.find(id)) return makeSourceGuide(id);
    return showThing(id, amount);
}
}

Callback explaining(const Prize& prize) {
    return pressed([prize] { openScreen("ItemView", {{"id", prize.id}, {"amount", prize.count}}); });
}

std::string explainItem(const std::string& id) {
    if (const Currency* currency = findCurrency(id)) return getMessage(currency->description);
    const TowerRow* const hero = tables().TowerCsv.find(id);
    if (hero || tables().TowerPieces.find(id))
        return getMessage(text("TowerDescription_", hero ? hero->Prototype : id));
    if (tables().EquipCsv.find(id)) return getMessage(text("EquipName_", id, "Describe"));
    if (tables().Material.find(id)) return getMessage(text("MaterialDescribe_", id));
    if (const ToolRow* tool = tables().ToolCsv.find(id)) return getMessage(tool->ExplanationKey);
    return id == "PlayerExp" ? getMessage("EXPInfo1") : "";
}

void showSkillCard(const EquipRow& row) {
    const auto card =
        makeCard(CCBResource::UI::VIEW_SKILL,
                 {{"onClickPiecesIcon", leadingTo([id = wearerOf(row)] { openScreen("ItemView", id); })}});
    card->get<Label>("ItemName").setText(getMessage(text("TowerSkillName_", row.Skill)));
    card->get<Label>("SkillDescribe").setText(getMessage(text("TowerSkillDescription_", row.Skill)));
    card->get<Node>("ItemIcon").add(showSkillIcon(row.Skill));
    card->get<Node>("Pieces").add(showTowerIcon(wearerOf(row)));
    showCard(card);
}

Screen makeItemView() { return {.show = explain, .isCard = true}; }
