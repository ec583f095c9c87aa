#pragma once
#include "base/Std.h"

/// Plays music in place of what plays. A loop that plays already goes on, so screens that share one just ask
/// for it.
void playMusic(const std::string& file, bool loop = true);
void stopMusic();

/// What every button sounds like.
void playButtonSound();
