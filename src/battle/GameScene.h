#pragma once
#include "engine/Layout.h"
#include "src/account/GameData.h"
#include "src/battle/Battle.h"
#include "src/net/Connection.h"

/// The scene of a battle: the way of a level through the server, the menu, and what comes after the fight.
/// Each time the level is played again, another battle takes the place of the last one.
class GameScene : public Node {
public:
    /// Asks the server for the account's current level and shows it; a refusal is told and changes nothing.
    static void normalStart();
    /// The same for the endless level.
    static void startInfinity();
    /// The map of a level as it stands before the fight, as large as the window; no touch reaches it.
    static Ref<Node> getSceneCapture(int level);
    /// The story before a world, 1 to 3, in the middle of the window. It plays at play(0).
    static Ref<Armature> loadComic(int world);

    /// How a battle went, for its result.
    struct Outcome {
        bool win;
        int64_t bestScore;        ///< of the level, before this battle
        std::vector<int> bonuses; ///< flags of its bonuses, before this battle
        Json drop_list;           ///< {`type`, `drop_id`, `count`, `effect`}
    };
    /// What comes after a battle stands above it, and puts itself here.
    struct Screens {
        /// Shows the result of a normal or hard level, and leads on by playAgain() or quitGame(). Without it,
        /// and for other levels, a small box does.
        std::function<void(GameScene&, const Outcome&)> showResult = {};
        /// Leads to a screen of the main menu, or without a name to the map of the levels or to the menu.
        std::function<void(const std::string& screen)> leaveBattle = {};
        /// Opens a screen above the battle.
        std::function<void(const std::string& screen, const Json& argument)> open = {};
    };
    static Screens screens;

    /// Stops the whole game and shows the menu, if the battle is running.
    void openMenu();

    /// Reports the battle and shows how it went. The battle calls it when it is over.
    void gameover(bool win, std::optional<MapPoint> place);
    void playAgain();
    void quitGame(const std::string& screen = "");

    /// Null until the loading screen is gone.
    Battle* battle() const { return mBattle.get(); }

private:
    explicit GameScene(const BattleEntry& entry);
    static void start(const BattleEntry& entry);
    void show();
    void begin();

    void makeMenu();
    void closeMenu();
    void restart();
    void quit();

    void report(BattleEnd end, std::function<void(const Json& reply)> done);
    void enter(bool sameThief);
    /// Sends a request until it succeeds, or the player has enough of it and leaves.
    void ask(std::function<void(const OnReply&)> request, std::function<void(const Json& reply)> done);
    /// A box that leads on to another try or out of the battle.
    struct AgainBox : Layout {
        Label& Message = member("Message");
        Node &Notice = member("Notice"), &Won = member("Won"), &Lost = member("Lost"); ///< titles
    };
    AgainBox& offer(const std::string& message, std::function<void()> again);
    void showResult(const Outcome& outcome);

    BattleEntry mEntry;
    Ref<Battle> mBattle;
    Ref<Layout> mMenu;
};
