#pragma once
#include "art/Pictures.h"

/// All armatures of the game.
struct Figures {
    /// Armature files by their path without ending: "Tower/chr_swordsman_sml/swordsman".
    std::map<std::string, std::string> files;
    /// The pictures that they are made of, by the atlases that hold them.
    std::map<std::string, std::vector<Drawing>> atlases;
};

/// Makes them from art/figures/*.txt, art/timing.txt and the tables that name them, below the project's root.
Figures readFigures(const std::filesystem::path& root);
