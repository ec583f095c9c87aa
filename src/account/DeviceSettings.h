#pragma once

/// What is remembered on this device, not in the account.

/// The switches of the settings screen. They begin switched on.
enum class Setting { Sound, Music, Notifications };
bool isOn(Setting setting);
void toggle(Setting setting);
/// Gives sound effects and music the volume that the switches say.
void applyVolumes();

/// Whether a comic, 1 to 3, has been shown.
bool isComicPlayed(int comic);
void setComicPlay(int comic);

/// Whether this account has seen an introduction on the world map.
inline constexpr int HARD_MODE_INTRODUCTION = 102;
bool getLockTollgatePlayer(int introduction);
void setLockTollgatePlayer(int introduction);
