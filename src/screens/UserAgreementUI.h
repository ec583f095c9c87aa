#pragma once
#include "engine/Node.h"

/// What a player agrees to before the first login.
struct UserAgreementUI {
    /// Lies over the scene until it is accepted.
    static void show(Node& scene, std::function<void()> onAccepted);
};
