#pragma once
#include "engine/Window.h"

#include <filesystem>

/// Opens the screens of the game as a new player sees them and as one who owns nearly everything does, in
/// both languages. Each time the game runs anew, with the servers inside it.
void drawScreens(Window& window, const std::filesystem::path& out);
