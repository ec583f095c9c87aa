#include "src/battle/GameBattleMain.h"
#include "src/battle/lessons/Lessons.h"
#include "src/common/Toast.h"
#include "tables/Messages.h"

/// Lessons that only tell of something new before the battle starts.

namespace {
const std::map<int, std::vector<Page>> NEWS{
    {3,
     {{"obstacles", {"HintGuideObstacle02", "HintGuideObstacle01"}, "", true},
      {"boss", {"HintGuideBoss01"}}}},
    {8, {{"square2", {"HintGirdInfo02"}}}},
    {10, {{"mushroom", {"HintGuildObstacleDesc_3"}, "HintGuildObstacleTitle_3"}, {"castle", {"HintCGuide"}}}},
    {11, {{"protection", {"HintGuildInfo19"}, "HintGuildInfo18"}}},
    {12, {{"square3", {"HintGirdInfo03"}}}},
    {13, {{"bomb", {"HintGuildObstacleDesc_2"}, "HintGuildObstacleTitle_2"}}},
    {15, {{"rage", {"HintGuildInfo21"}, "HintGuildInfo20"}}},
    {16, {{"square4", {"HintGirdInfo04"}}}},
    {21, {{"castles", {"HintGuideCastle02"}}}},
    {23, {{"airborne", {"HintGuildInfo28"}, "HintGuildInfo27"}}},
    {32, {{"square8", {"HintGirdInfo06"}}}},
    {38, {{"square5", {"HintGirdInfo05"}}}},
    {44, {{"square7", {"HintGirdInfo08"}}}},
    {50, {{"square6", {"HintGirdInfo07"}}}},
};

class News : public Lesson {
public:
    explicit News(Battle& itsBattle) : Lesson(itsBattle) {
        holdBack();
        for (const Page& page : NEWS.at(battle.level.ID)) read(page);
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
