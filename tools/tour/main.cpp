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
    player.see("arrival", "Team");
}

/// Three onions of the last build level hold the first road.
void winFirstLevel(Player& player) {
    player.tap("Play");
    player.see("countdown again", "Life", 4);
    const Point cells[] = {{120, 520}, {200, 520}, {120, 280}};
    for (const Point cell : cells) {
        player.tap(cell);
        player.see("build menu", "MageIcon", 0.3);
        player.tap("MageIcon");
        player.see("onion", "", 1);
        player.swipe(cell, cell + Point{0, 60});
    }
    player.see("battle", "", 10);
    player.see("victory", "Won");
    player.tap("Leave");
    player.see("arrival after the first level", "Team");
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
    player.tap("Play");
    player.tap("ButtonAble");
    player.see("first level from the map", "Life");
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
        winFirstLevel(player);
        loseConnection(player, text(words[1], "/servers"));
    } catch (const std::exception& problem) {
        std::cerr << "tour: " << problem.what() << '\n';
        return 1;
    }
}
