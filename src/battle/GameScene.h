#pragma once
#include "base/Json.h"
#include "engine/Armature.h"
#include "src/battle/BattleFlow.h"
#include "src/battle/PauseMenu.h"

/// The scene of a battle. Each time the level is played again, another battle takes the place of the last
/// one.
class GameScene : public Node {
public:
    /// Loads what a battle needs and shows it; before the first level of a world comes its story.
    static void start(const BattleEntry& entry);
    /// Tells the story of a world, 1 to 3, again over the running scene, to its end or the next touch.
    static void showComic(int world);

    /// How a battle went, for its result.
    struct Outcome {
        bool win;
        int bestScore;            ///< of the level, before this battle
        std::vector<int> bonuses; ///< flags of its bonuses, before this battle
        Json drop_list;           ///< {`type`, `drop_id`, `count`, `effect`}
    };
    /// What comes after a battle stands above it, and puts itself here.
    struct Screens {
        /// Shows the result, and leads on by the flow's playAgain() or quitGame(). Without it a small box
        /// does.
        std::function<void(GameScene&, const Outcome&)> showResult = {};
        /// Leads to a screen of the main menu, or without a name to the map of the levels or to the menu.
        std::function<void(const std::string& screen)> leaveBattle = {};
        /// Opens a screen above the battle.
        std::function<Ref<Node>(const std::string& screen, const Json& argument)> open = {};
    };
    static Screens screens;

    /// Puts up the battle of the flow's entry and counts down.
    void begin();
    void showResult(const Outcome& outcome);

    BattleFlow flow;
    /// Null until the loading screen is gone, like the menu.
    Battle* battle() const { return mBattle.get(); }
    PauseMenu* menu() const { return mMenu.get(); }

private:
    explicit GameScene(const BattleEntry& entry);
    void show();

    Ref<Battle> mBattle;
    std::unique_ptr<PauseMenu> mMenu;
};
