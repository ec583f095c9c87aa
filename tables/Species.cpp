#include "tables/Species.h"

namespace {
const std::string HIVE = "Level1_2x2ob5", SPHINX = "Level2_Sphinx01_4ob3", BOG = "Level3_Bog";

const std::map<std::string_view, Species> SPECIES{
    {"M00113", {.boss = BossKind::Bear, .obstacle = HIVE}},
    {"M00114", {.boss = BossKind::Bear, .obstacle = HIVE}},

    {"M00207", {.risesAs = "M00201"}},
    {"M00208", {.risesAs = "M00202"}},
    {"M00209", {.risesAs = "M00203"}},
    {"M00210", {.burrowed = true}},
    {"M00211", {.burrowed = true}},
    {"M00212", {.burrowed = true}},
    // The pharaohs come in their coffins.
    {"M00216", {.risesAs = "M00217", .physicalHit = "Invincible_Hit"}},
    {"M00217", {.magicHit = "Invincible_Hit02", .boss = BossKind::Pharaoh, .obstacle = SPHINX}},
    {"M00218", {.risesAs = "M00219", .physicalHit = "Invincible_Hit"}},
    {"M00219", {.magicHit = "Invincible_Hit02", .boss = BossKind::Pharaoh, .obstacle = SPHINX}},

    {"M00314", {.boss = BossKind::Centipede, .obstacle = BOG}},

    {"M00413", {.boss = BossKind::SnowDespot}},
    {"M00414", {.boss = BossKind::SnowDespot}},
    {"M00415", {.boss = BossKind::SnowDespot}},
    {"M00416", {.boss = BossKind::SnowDespot}},

    {"ExM10101", {.loot = Loot::Coin}},
    {"ExM10102", {.loot = Loot::Gem}},
    {"ExM10103", {.loot = Loot::Box}},
};
}

const Species& speciesOf(std::string_view monster) {
    static const Species plain;
    const auto found = SPECIES.find(monster);
    return found != SPECIES.end() ? found->second : plain;
}

std::vector<std::string> treasureThieves() {
    std::vector<std::string> thieves;
    for (const auto& [id, species] : SPECIES)
        if (species.loot != Loot::None) thieves.emplace_back(id);
    return thieves;
}
