#pragma once
#include "engine/Late.h"

/// Named timers that call back once and outlive their scene. They call back only in the scene that they
/// were last handed to, but also count the time until it shows, while it loads, and that of sleep.
struct Timer {
    /// Takes the place of a timer of the same name that is still waiting.
    static void addTimer(const std::string& name, double seconds, Late<> func);
    static void clear();

    /// From now on the timers count in this scene.
    static void schedule(Node& scene);
};
