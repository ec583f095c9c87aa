#pragma once
#include "src/battle/Control.h"
#include "src/battle/pvp/PVPControl.h"
#include "src/battle/pvp/PVPGameUI.h"

/// The scene of a battle between two legions. It runs by itself, and ends with a panel that tells the result.
class PVPScene : public Node {
public:
    /// Loads and shows the battle that the server's answer to startBattle() describes.
    static void start(const Json& reply);
    /// Leads on when the player has seen the result, which the account knows by then.
    static inline std::function<void()> leaveBattle = {};

    explicit PVPScene(const PVPData& data);

    /// What builds it, one by one: the screen, and then the ten armies.
    std::vector<std::function<void()>> steps();
    /// Counts down, and lets them fight.
    void countDown();

    const Ref<PVPControl> battle;
    std::optional<PVPGameUI> ui;

private:
    void report(bool win);

    Control mControl{*this};
};
