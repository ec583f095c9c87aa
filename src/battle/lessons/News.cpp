#include "src/battle/GameBattleMain.h"
#include "src/battle/lessons/Lessons.h"
#include "src/common/Toast.h"
#include "tables/Messages.h"

/// Lessons that only tell of something new before the battle starts.

namespace {
const std::multimap<int, Page> NEWS{
    {3, {"obstacles", {"HintGuideObstacle02", "HintGuideObstacle01"}, "", true}},
    {3, {"boss", {"HintGuideBoss01"}}},
    {OPENS_ROCK, {"mushroom", {"HintGuildObstacleDesc_3"}, "HintGuildObstacleTitle_3"}},
    {10, {"castle", {"HintCGuide"}}},
    {11, {"protection", {"HintGuildInfo19"}, "HintGuildInfo18"}},
    {OPENS_BOMB, {"bomb", {"HintGuildObstacleDesc_2"}, "HintGuildObstacleTitle_2"}},
    {15, {"rage", {"HintGuildInfo21"}, "HintGuildInfo20"}},
    {21, {"castles", {"HintGuideCastle02"}}},
    {23, {"airborne", {"HintGuildInfo28"}, "HintGuildInfo27"}},
    {OPENS_SQUARE.at(RoadGridType::MAttack), {"square2", {"HintGirdInfo02"}}},
    {OPENS_SQUARE.at(RoadGridType::Speed), {"square3", {"HintGirdInfo03"}}},
    {OPENS_SQUARE.at(RoadGridType::Power), {"square4", {"HintGirdInfo04"}}},
    {OPENS_SQUARE.at(RoadGridType::Attack), {"square8", {"HintGirdInfo06"}}},
    {OPENS_SQUARE.at(RoadGridType::Crit), {"square5", {"HintGirdInfo05"}}},
    {OPENS_SQUARE.at(RoadGridType::Price), {"square7", {"HintGirdInfo08"}}},
    {OPENS_SQUARE.at(RoadGridType::Gold), {"square6", {"HintGirdInfo07"}}},
};

class News : public Lesson {
public:
    explicit News(Battle& itsBattle) : Lesson(itsBattle) {
        holdBack();
        for (auto [page, end] = NEWS.equal_range(battle.level.ID); page != end; ++page) read(page->second);
    }
};

/// The first castle: what it asks for stays on the screen.
class Castle : public News {
public:
    explicit Castle(Battle& itsBattle) : News(itsBattle) {
        then([this] { guildTipsInfo(battle.hud->display->HintNode, getMessage("HintCGuide")); });
    }
};

/// A tool comes to its place on the display.
class Tool : public Lesson {
public:
    Tool(Battle& itsBattle, const Page& page, Node& tool, Node& cover) : Lesson(itsBattle) {
        holdBack();
        read(page);
        then([&tool, &cover] {
            tool.setVisible(true);
            cover.setVisible(false);
            engine().audio.playEffect("music/sound_Unlock1.mp3");
        });
    }
};
}

Ref<Lesson> tellNews(Battle& battle) { return make<News>(battle); }
Ref<Lesson> showCastle(Battle& battle) { return make<Castle>(battle); }

Ref<Lesson> giveSlowTool(Battle& battle) {
    auto& display = *battle.hud->display;
    return make<Tool>(battle,
                      Page{.picture = "slow", .lines = {"HintGuideTime"}, .shows = &display.LeftButtonNode},
                      display.LeftButtonNode, display.Disable1);
}

Ref<Lesson> giveIceTool(Battle& battle) {
    auto& display = *battle.hud->display;
    return make<Tool>(battle,
                      Page{.picture = "ice", .lines = {"HintGuideFreeze"}, .shows = &display.RightButtonNode},
                      display.RightButtonNode, display.Disable2);
}
