#pragma once
#include "engine/Late.h"

/// Where a new player chooses a name and a portrait.
struct CreateUserUI {
    /// Begins with what the server suggests. Done is called when the server has taken the choice.
    static void show(const std::string& randomName, int randomIcon, Late<> done);
};
