#pragma once
#include "base/Record.h"
#include "engine/Node.h"

/// The scene of a battle between two legions. It runs by itself, and ends with a panel that tells the result.
class PVPScene : public Node {
public:
    /// Loads and shows the battle that the server's answer to startBattle() describes.
    static void start(const Json& reply);
    /// Leads on when the player has seen the result, which the account knows by then.
    static inline std::function<void()> leaveBattle = {};
};
