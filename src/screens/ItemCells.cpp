#include "src/screens/ItemCells.h"

#include "src/common/CCBResource.h"
#include "src/common/ItemIcon.h"
#include "src/screens/ItemView.h"
#include "src/screens/Widgets.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

Ref<Layout> makeEquipCell(const Equip& piece, EquipUse use, std::function<void()> chosen) {
    const EquipRow& row = *piece.csv;
    Callbacks callbacks{{"onClickEquipViewButton",
                         [id = row.ID, level = piece.level()] {
                             openScreen("ItemView", {{"id", id}, {"level", level}});
                         }},
                        {"onClickAbilityButton", [&row] { showSkillCard(row); }}};
    if (chosen) callbacks.emplace("onClickSelectEquipButton", pressed(std::move(chosen)));
    const auto cell = load(CCBResource::UI::DEPOT_TAB1, callbacks);
    cell->get<Label>("ItemName_1").setText(getMessage(text("EquipName_", row.ID)));
    cell->get<Node>("ItemIcon").add(showEquipmentIcon(row.ID));
    cell->get<Label>("lv1").setText(text("Lv", piece.level()));
    cell->get<Label>("SellPrice").setText(text(row.SellPrice));
    cell->get<Label>("SkillName2").setText(getMessage(text("TowerSkillName_", row.Skill)));
    cell->get<Node>("Ability").add(showSkillIcon(row.Skill));
    for (int line = 1; const auto& [name, growth] : equipStats(row)) {
        cell->get<Label>(text("Stat", line)).setText(name);
        cell->get<Label>(text("Value", line++)).setText(text(growth.at(piece.level())));
    }
    cell->get<Node>("EquipNode").setVisible(use == EquipUse::Wears);
    cell->get<Node>("EquipBagNode").setVisible(use == EquipUse::Gives);
    cell->get<Node>("SelectNode").setVisible(use == EquipUse::Sells);
    return cell;
}

Ref<Layout> makeStackCell(const std::string& id, int count) {
    const auto cell =
        load(CCBResource::UI::DEPOT_TAB2, {{"onClickItemIcon", [id] { openScreen("ItemView", id); }}});
    const bool ofHero = tables().TowerPieces.find(id);
    cell->get<Label>("ItemName_1").setText(getItemName(id));
    cell->get<Label>("MaterialDescribe")
        .setText(getMessage(text(ofHero ? "TowerDescription_" : "MaterialDescribe_", id)));
    fillItemIcon(cell->get<Node>("ItemIcon"), id);
    cell->get<Label>("ItemLevel").setText(text("x", count));
    return cell;
}
