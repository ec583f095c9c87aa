#pragma once
#include "engine/Node.h"

/// A box, a bubble or small effects that any screen can show.
struct Helper {
    const char* name;
    void (*show)(Node& scene); ///< on the running one
    int steps = 20;            ///< after which it is worth a look
};
extern const std::vector<Helper> HELPERS;
