#include "base/Require.h"
#include "tools/run/ServerProgram.h"
#include "tools/run/Veteran.h"
#include "tools/tour/LegionVisit.h"
#include "tools/tour/Player.h"

#include <iostream>

namespace {
/// The first menu after a login tells what is new.
void readNotices(Player& player) {
    player.see("notices", "T03_HL");
    player.goBack();
}

/// The first login of a day is rewarded.
void claimLogin(Player& player) {
    player.see("logins", "CCControlButton1");
    player.tap("CCControlButton1");
    player.see("a login reward", "Select1", 0.4);
    player.goBack();
}

void lookAtSettings(Player& player) {
    player.tap("SettingBTN");
    player.see("settings", "Off1");
    player.tap("Off1");
    player.see("no sounds", "On1", 0.2);
    player.tap("On1");
    player.tap("T02");
    player.see("help", "PictureNode1");
    for (int page = 2; page <= 7; ++page) {
        player.turnPage(text("PictureNode", page - 1));
        player.see(text("help, page ", page), text("PictureNode", page));
    }
    player.tap("T04");
    player.see("about the game", "Version");
    player.tap("T01");
    player.tap("SetLogout");
    player.tap("ConfirmButton");
    readNotices(player);
}

/// A new player finds himself in the first level, which teaches him how to play. Whoever closes the game in
/// the middle of that begins anew.
void learnFirstLevel(Player& player) {
    player.see("first lesson", "Life", 1);
    player.restart();
    player.tap("ConfirmButton");
    player.see("first lesson again", "Life", 1);
    player.learn();
}

/// The first level waits for those who look away.
void leaveFirstLevel(Player& player) {
    player.see("countdown", "Life", 0.5);
    player.see("first level", "", 6);
    player.lookAway();
    player.see("pause", "Exit");
    player.tap("Exit");
    player.see("world map", "Level1", 1);
    player.tap("Back");
    readNotices(player);
}

/// Without a defence the first level is lost.
void loseFirstLevel(Player& player) {
    player.see("level dialog", "ButtonStartRaid");
    player.tap("Item2");
    player.see("loot", "SkillNode1");
    player.tap("SkillNode1");
    player.see("what a hero can do", "", 0.3);
    player.tap(Point{320, 20}); // beside the card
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

/// Fights for the level whose dialog is open until it is won, and leaves with its rewards.
void win(Player& player, const std::string& title) {
    player.see(title + " dialog", "ButtonStartRaid");
    player.tap("Battle");
    for (bool won = false; !won;) {
        player.see(title, "Life", 4);
        player.fight(20);
        player.see("fight", "", 0);
        player.fight();
        player.see("result", "GameScore", 3);
        player.tap("Continue");
        player.see("rewards", "Back");
        won = !player.sees("TryAgainNode");
        player.tap(won ? "Back" : "Again");
    }
}

/// Who has won something learns what gold is for.
void learnToRaise(Player& player) {
    player.see("second level dialog", "ButtonStartRaid");
    player.learn();
    player.see("what gold and oil are for", "", 1.5);
    if (player.sees("Close")) player.tap("Close"); // oil
    player.goBack();                               // heroes
}

/// The fifth hero waits in a chest.
void huntTreasure(Player& player) {
    player.see("a new way", "xunbao", 2);
    player.tap("xunbao");
    player.see("treasure hunt", "itemName");
    player.tap("free");
    player.see("the chest holds its breath", "", 1);
    player.see("the chest springs open", "", 0.4);
    player.see("a hero from the chest", "NodeCharactor");
    player.goBack();
    player.see("what was in the chest", "BoxNode");
    player.tap(Point{20, 500});
    player.see("one more for the team", "Team");
    player.tap("CharacterBTN");
    player.see("a place is free", "ChangeCharacter");
    player.tap("ChangeCharacter");
    player.see("who may join", "ChooseTower5");
    player.tap("ChooseTower5");
    player.see("a full team", "ChooseTower5");
    player.goBack();
    player.see("heroes with a new one", "UpgradeButton");
    player.goBack();
    player.see("five in the menu", "Team");
    player.tap(ISLAND);
}

/// Every victory opens the next level.
void winNewLevels(Player& player) {
    win(player, "first level");
    player.see("a cage opens", "Level1", 2);
    player.see("the way to the next level", "", 2.5);
    learnToRaise(player);
    win(player, "second level");
    win(player, "third level");
    huntTreasure(player);
    player.see("fourth level dialog", "ButtonStartRaid");
}

/// Gold makes heroes stronger.
void raiseHeroes(Player& player) {
    player.tap("CharacterBTN");
    player.see("heroes", "UpgradeButton");
    const std::string attack = player.read("Damage");
    player.tap("UpgradeButton");
    player.see("a stronger hero", "", 0.2);
    require(player.read("Damage") != attack, "the hero is as strong as before");
    player.tap("syntheticButton");
    player.see("oils", "plusButton");
    player.tap("plusButton");
    player.see("more oil", "CurExp", 0.2);
    player.tap("MessageYes");
    player.see("oiled", "", 3);
    if (player.sees("Close")) player.tap("Close"); // it goes by itself when the piece takes no more
    const std::string first = player.read("Damage");
    player.tap("T02Button");
    player.see("another hero", "UpgradeButton");
    require(player.read("Damage") != first, "the first hero is still in front");
    player.tap("UpgradeButton");
    player.goBack();
    player.see("back in the menu", "Team");
}

/// So far nobody has written.
void lookForMail(Player& player) {
    player.tap("MailBTN");
    player.see("no mail", "CCLabelEmpty");
    player.tap("Tab2");
    player.see("no news", "CCLabelEmpty");
    player.goBack();
    player.see("in the menu again", "Team");
}

/// A level with all stars can be won without a fight, with cards that a new player does not have.
void lookAtSweep(Player& player) {
    player.tap("Level1");
    player.tap("ButtonStartRaid");
    player.see("sweep", "ActiveButtonGreen");
    player.tap("Close");
    player.see("level dialog again", "ButtonStartRaid");
    player.goBack();
}

/// Money buys diamonds, and diamonds buy gold.
void shop(Player& player) {
    player.tap("AddGoldButton");
    player.see("gold for diamonds", "BuyButton");
    player.tap("ToolsTab");
    player.see("tools", "BuyButton");
    player.tap("OffersTab");
    player.see("offers", "BuyButton");
    player.tap("DiamondsTab");
    player.see("diamonds for money", "BuyButton");
    player.tap("CCNodeA2");
    player.see("a diamond snack", "BuyNow");
    player.tap("BuyNow");
    player.see("more diamonds", "MoneyTTF", 0.4);
    player.tap("GoldTab");
    player.tap("CCNodeA1");
    player.tap("BuyNow");
    player.see("more gold", "MoneyTTF", 0.4);
    player.goBack();
    player.see("out of the shop", "Team");
}

/// Who comes back and does his tasks is rewarded.
void claimRewards(Player& player) {
    player.tap("RewardBTN");
    player.see("daily tasks", "BarNumber");
    player.tap("Tab2");
    player.see("activity", "RewardButton");
    player.tap("RewardButton");
    player.see("a chest", "Choice2", 0.4);
    player.tap("Tab3");
    player.see("achievements", "SendPhysical");
    player.tap("SendPhysical");
    player.see("an achievement", "star1", 0.4);
    player.goBack();
    player.see("menu after the rewards", "Team");
}

/// What was won is still there the next day, and can be won again.
void winOldLevels(Player& player) {
    const std::string stars = player.read("StarCollectNumber");
    player.restart();
    player.tap("ConfirmButton");
    readNotices(player);
    player.see("the next day", "MainTab");
    lookAtSettings(player);
    player.see("menu of who has come back", "MainTab");
    raiseHeroes(player);
    lookForMail(player);
    claimRewards(player);
    player.tap(ISLAND);
    player.see("levels of the day before", "StarCollectNumber");
    require(player.read("StarCollectNumber") == stars, "there were ", stars, " stars");
    lookAtSweep(player);
    for (const char* level : {"Level1", "Level2", "Level3"}) {
        player.tap(level);
        win(player, level);
    }
    player.tap("Level4");
    player.see("fourth level again", "ButtonStartRaid");
}

/// From the first start to an account of one's own.
void signUp(Player& player) {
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
    learnFirstLevel(player);
    leaveFirstLevel(player);
    claimLogin(player);
    player.see("main menu", "MainTab");
}

/// The account is still there after a restart. It buys something and wins its first levels.
void playFirstDays(Player& player) {
    const std::string name = player.read("Name");
    player.restart();
    player.tap("ConfirmButton");
    leaveFirstLevel(player);
    player.see("the menu again", "MainTab");
    require(player.read("Name") == name, "the account has another name");
    shop(player);
    player.tap(ISLAND);
    player.tap("ButtonAble");
    loseFirstLevel(player);
    player.tap("ButtonAble");
    winNewLevels(player);
    winOldLevels(player);
}

/// What a player sees when the servers do not answer.
void loseConnection(Player& player, const std::filesystem::path& folder) {
    std::optional<ServerProgram> servers(std::in_place, folder);
    const int port = servers->port();
    player.restart(text("127.0.0.1:", port));
    player.see("login elsewhere", "ConfirmButton");
    servers->freeze();
    player.tap("ConfirmButton");
    player.see("connecting", "", 2);
    servers.reset();
    player.see("connection lost", "MessageRetry");
    servers.emplace(folder, port);
    player.tap("MessageYes");
    player.tap("Start");
    player.see("first level elsewhere", "Life");
}

/// A year later the legion is open.
void comeBack(Player& player, const std::filesystem::path& servers) {
    makeVeteran(servers, 20);
    player.restart();
    player.tap("ConfirmButton");
    readNotices(player);
    visitLegion(player);
}
}

/// tour DIR [WIDTH HEIGHT]: plays the game as a new player would, by touches and without a window, and saves
/// a picture of every screen into DIR, of this size in pixels. Fails at the first step that does not work.
int main(int count, char** words) {
    try {
        if ((count != 2 && count != 4) || *words[1] == '-')
            throw std::runtime_error("tour DIR [WIDTH HEIGHT]");
        Player player(words[1], count == 4 ? std::stoi(words[2]) : 640,
                      count == 4 ? std::stoi(words[3]) : 960);
        signUp(player);
        playFirstDays(player);
        loseConnection(player, text(words[1], "/servers"));
        comeBack(player, text(words[1], "/state/server"));
    } catch (const std::exception& problem) {
        std::cerr << "tour: " << problem.what() << '\n';
        return 1;
    }
}
