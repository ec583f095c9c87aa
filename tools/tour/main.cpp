#include "base/Require.h"
#include "tools/tour/Player.h"
#include "tools/tour/ServerProcess.h"

#include <iostream>

namespace {
/// A new player finds himself in the first level. It waits for those who look away.
void leaveFirstLevel(Player& player) {
    player.see("countdown", "Life", 0.5);
    player.see("first level", "", 6);
    player.lookAway();
    player.see("pause", "Exit");
    player.tap("Exit");
    player.see("world map", "Level1", 1);
    player.tap("Back");
    player.see("main menu", "Team");
}

/// Without a defence the first level is lost.
void loseFirstLevel(Player& player) {
    player.see("level dialog", "ButtonStartRaid");
    player.tap("Tab2");
    player.see("map of the level");
    player.tap("Tab3");
    player.see("best players", "SelfName");
    player.tap("Battle");
    player.see("first level from the map", "Life", 5);
    player.see("nobody defends", "", 90);
    player.see("defeat", "GameScore", 2);
    player.tap("Continue");
    player.see("no rewards", "TryAgainNode");
    player.tap("Back");
    player.see("back on the map", "Level1");
}

/// Onions between two stretches of the road hold it.
void winFirstLevel(Player& player) {
    player.tap("ButtonAble");
    player.tap("Battle");
    player.see("another try", "Life", 4);
    player.tap("StarConditionButton");
    player.see("objectives", "StarConditionButtonRetract", 0.5);
    player.tap("StarConditionButtonRetract");
    for (const Point cell : {Point{120, 280}, {200, 280}}) {
        player.tap(cell);
        player.see("build menu", "MageIcon", 0.5);
        player.tap("MageIcon");
        for (int level = 2; level <= 3; ++level) {
            player.see("onion", "", 2);
            player.swipe(cell, cell + Point{0, 60});
        }
        player.see("fight", "", 26); // until the next one can be built
    }
    player.see("victory", "GameScore", 3);
    player.tap("Continue");
    player.see("rewards", "Back");
    player.tap("Back");
    player.see("a cage opens", "Level1", 2);
    player.see("the way to the next level", "", 2.5);
    player.see("second level dialog", "ButtonStartRaid");
    player.tap("Battle");
    player.see("second level", "Life", 4);
    player.lookAway();
    require(player.read("LevelNumber") == "2", "the second level is still closed");
}

/// From the first start to an account of one's own, and back to it.
void logIn(Player& player) {
    player.see("agreement", "StartButtonGray");
    player.tap("Agree");
    player.see("accepted", "StartButton");
    player.tap("StartButton");
    player.see("login", "ConfirmButton");
    player.tap("ConfirmButton");
    player.see("new player", "Random");
    player.tap("Sprite7");
    player.tap("Random");
    player.see("another name", "Random");
    player.tap("Start");
    player.see("loading", "LoadingBar", 0);
    leaveFirstLevel(player);

    const std::string name = player.read("Name");
    player.restart();
    player.tap("ConfirmButton");
    leaveFirstLevel(player);
    require(player.read("Name") == name, "the account has another name");
    player.tap(Point{320, 200});
    player.tap("ButtonAble");
    loseFirstLevel(player);
    winFirstLevel(player);
}

/// What a player sees when the servers do not answer.
void loseConnection(Player& player, const std::filesystem::path& folder) {
    ServerProcess servers(folder);
    player.restart(servers.address());
    player.see("login elsewhere", "ConfirmButton");
    servers.freeze();
    player.tap("ConfirmButton");
    player.see("connecting", "", 2);
    servers.stop();
    player.see("connection lost", "MessageRetry");
    servers.start();
    player.tap("MessageYes");
    player.tap("Start");
    player.see("first level elsewhere", "Life");
}
}

/// tour DIR: plays the game as a new player would, by touches and without a window, and saves a picture of
/// every screen into DIR. Fails at the first step that does not work.
int main(int count, char** words) {
    try {
        if (count < 2) throw std::runtime_error("tour DIR");
        Player player(words[1]);
        logIn(player);
        loseConnection(player, text(words[1], "/servers"));
    } catch (const std::exception& problem) {
        std::cerr << "tour: " << problem.what() << '\n';
        return 1;
    }
}
