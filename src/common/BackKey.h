#pragma once

/// Escape goes back, and pauses a battle.
constexpr int BACK_KEY = 27;

/// What scenes do with keys: Escape presses the topmost button that leads back, as a finger would. What lies
/// over the button keeps it from that.
void goBackByKey(int code);
