#pragma once
#include "engine/Node.h"

/// Makes the scene that a run of the game begins with, and every logout leads back to. Whoever owns that
/// scene sets this at the start of the program.
inline std::function<Ref<Node>()> createLoginScene;

/// Says that the session is over; then logs the platform's account out and shows the login.
void backToLogin();
