#pragma once
#include "art/Pictures.h"

/// All armatures of the game, made from art/figures/*.txt, art/timing.txt and the tables that name them.
class Figures {
public:
    /// Reads everything below this folder, the root of the project.
    explicit Figures(const std::filesystem::path& root);

    /// Armature files by their path without ending: "Tower/chr_swordsman_sml/swordsman".
    const std::map<std::string, std::string>& files() const { return mFiles; }
    /// The pictures that they are made of.
    const std::vector<Drawing>& drawings() const { return mDrawings; }
    /// The atlas page with this number, without ending.
    static std::string pageName(int page) { return page ? "Parts_" + std::to_string(page + 1) : "Parts"; }

private:
    std::map<std::string, std::string> mFiles;
    std::vector<Drawing> mDrawings;
};
