#pragma once

/// Escape closes what is open, and pauses a battle.
constexpr int BACK_KEY = 27;
