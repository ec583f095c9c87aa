#pragma once
#include "src/account/GameData.h"
#include "src/battle/Battle.h"
#include "src/net/Connection.h"

/// The way of a level through the server: how it is entered, reported and played again.
class BattleFlow {
public:
    /// Asks the server for the account's current level and shows it; a refusal is told and changes nothing.
    static void normalStart();
    /// The same for the endless level.
    static void startInfinity();

    BattleFlow(GameScene& scene, const BattleEntry& entry) : mScene(scene), mEntry(entry) {}
    /// What the next battle is built from.
    const BattleEntry& entry() const { return mEntry; }

    /// Reports the battle and shows how it went. The battle calls it when it is over.
    void gameOver(bool win, std::optional<MapPoint> place);
    /// Breaks off the battle, for another try or for good.
    void restart();
    void quit();

    // --- Another try -----------------------------------------------------------------------------------

    /// What another try costs now; nothing when there is none left today.
    std::optional<int> priceOfTry() const;
    /// Goes on if the player can have another try, and asks him first about one beyond those of the day. Else
    /// it says why not.
    void offerTry(Late<> again, Late<> otherwise = {}) const;
    void playAgain();
    void quitGame(const std::string& screen = "");

private:
    void report(BattleEnd end, std::function<void(const Json& reply)> done);
    void enter();
    void ask(std::function<void(const OnReply&)> request, std::function<void(const Json& reply)> done);

    GameScene& mScene;
    BattleEntry mEntry;
};
