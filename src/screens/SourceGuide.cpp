#include "src/screens/SourceGuide.h"

#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/GameEvents.h"
#include "src/common/ItemIcon.h"
#include "src/common/Sounds.h"
#include "src/screens/LevelStartUI.h"
#include "src/screens/MainUI.h"
#include "src/screens/Widgets.h"
#include "src/screens/WorldMap.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

namespace {
constexpr float LEVEL_ROW = 96;
constexpr int TREASURE_HUNT = 0; ///< stands among the levels

void openLevel(int level) {
    if (!dynamic_cast<WorldMap*>(&engine().director.scene())) return WorldMap::show(level);
    LevelStartUI::show(level);
    engine().events.send(MSG_TOLLGATE);
}

void openEvent(int level) {
    const int tab = level / 1000 % 10 + 1;
    if (dynamic_cast<MainUI*>(&engine().director.scene())) {
        engine().events.send(MSG_TOLLGATE);
        MainUI::showUI("ActivityStageUI", tab);
    } else {
        MainUI::show("ActivityStageUI", tab);
    }
}

/// The way to a level, if there is one already.
std::function<void()> wayTo(int level) {
    const TollgateData& progress = account().tollgate;
    if (level == TREASURE_HUNT || isEndlessLevel(level)) return {};
    if (isEventLevel(level))
        return progress.isEventUnlocked(level) ? [level] { openEvent(level); } : std::function<void()>();
    return progress.isUnlock(level) ? [level] { openLevel(level); } : std::function<void()>();
}

/// Where it is: the number of a level, or the way to play.
std::string placeOf(int level) {
    if (level == TREASURE_HUNT) return getMessage("HintFromTreasure");
    if (isEndlessLevel(level)) return getMessage("HintFromInfinity");
    if (isEventLevel(level)) return getMessage("HintFromActivity");
    return fillText(getMessage("HintTollgate"), getTollgateIndex(level));
}

Ref<Node> makeRow(int level, const std::function<void()>& go) {
    Callbacks callbacks;
    if (go) callbacks.emplace("onClickBattle", pressed(go));
    const auto row = load(CCBResource::UI::HANDBOOK_CHARACTER_TAB, callbacks);
    const bool onMap = level != TREASURE_HUNT && (isNormalLevel(level) || isHardLevel(level));
    const TollgateRow* const known = tables().TollgateScv.find(level);
    row->get<Label>("TopTitle").setText(known ? getMessage(text("TollgateName_", known->MapID)) : "");
    row->get<Label>("Below").setText(placeOf(level));
    row->get<Node>("Ordinary").setVisible(onMap && isNormalLevel(level));
    row->get<Node>("Elite").setVisible(onMap && isHardLevel(level));
    row->get<Node>("Unlocked").setVisible(!go && (onMap || isEventLevel(level)));
    row->get<Node>("ButtonStartBattle").setVisible(bool(go));
    row->get<Node>("Nomber").setVisible(onMap && go);
    if (onMap)
        row->get<Label>("Nomber").setText(
            text(account().tollgate.getRemainTimes(level).left, "/", known->Restrictions));
    return row;
}
}

Ref<Node> makeSourceGuide(const std::string& item, Late<> leaving) {
    playButtonSound();
    const auto guide = load(CCBResource::UI::HANDBOOK_CHARACTER_PANEL, {{"onClickCancel", closing()}});
    guide->get<Label>("ItemName").setText(getItemName(item));
    fillItemIcon(guide->get<Node>("ItemIcon"), item);
    std::vector<ListEntry> rows;
    const auto& drops = tables().DropTollgateMap;
    if (const auto levels = drops.find(item); levels != drops.end())
        for (const int level : levels->second) {
            std::function<void()> go;
            if (const auto way = wayTo(level))
                go = [way, leaving] {
                    leaving();
                    way();
                };
            rows.push_back({LEVEL_ROW, [level, go] { return makeRow(level, go); }, go});
        }
    guide->get<Node>("Nowhere").setVisible(rows.empty());
    fillList(guide->get<Node>("Size2"), std::move(rows));
    return guide;
}
