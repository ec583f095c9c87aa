#pragma once
#include "art/Pictures.h"

/// The pictures of all that heroes hold and wear, by atlas: "tower/T0101/equip", and the same for
/// their icons, "tower/T0101/icon". Made from art/gear.txt.
std::map<std::string, std::vector<Drawing>> readGear(const std::filesystem::path& root);
