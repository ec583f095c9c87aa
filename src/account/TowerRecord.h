#pragma once
#include "src/account/Equip.h"
#include "tables/TowerTables.h"

enum class UpgradeCheck { Possible, FullLevel, TooLittleGold, PlayerLevel };
enum class AdvanceCheck { Possible, LastStep, TooFewPieces };

struct HeroRecord;

/// What a character wears of these pieces. In a slot for which there is none it has its base piece.
std::array<Equip, 3> wornEquips(const TowerRow& row, const std::vector<Equip>& pieces = {});

/// A character of a player, here called a tower, with what it wears. The row knows everything that does not
/// depend on level and equipment.
struct TowerRecord {
    explicit TowerRecord(const HeroRecord& entry);
    /// As it comes to a player.
    explicit TowerRecord(const std::string& number);
    /// One that nobody owns, for previews and for the towers that a battle hands out.
    TowerRecord(const std::string& number, int level, const std::array<Equip, 3>& equips);

    /// Takes a newer state; bonds stay.
    void update(const HeroRecord& entry);

    std::string ID; ///< by which the server knows it; stays when it advances
    const TowerRow* csv;
    int upgradeLevel;
    std::array<Equip, 3> mEquips;  ///< by slot: main hand, off-hand, hat
    std::array<int, 5> fateData{}; ///< 1 for each bond of the row that is active

    // --- Stats; of hit and critical rating, only the first slots may count -----------------------------

    double calcAttack() const;
    double calcHitLv(int slots = 3) const;
    double calcCriticalLv(int slots = 3) const;
    double calcHitPoint() const;
    double calcPDefence() const;
    double calcMDefence() const;
    double battlePower() const;

    // --- What the player can do with it, as account() stands -------------------------------------------

    UpgradeCheck canUpgrade(int64_t gold) const;
    AdvanceCheck canAdvance() const;
    /// Whether something that it wears can be advanced.
    bool canCompose() const;
    bool canUpgradeORAdvanced(int64_t gold) const;
    /// A stored piece that is better than the worn one; null when there is none.
    const Equip* getBestEquip(int slot) const;
    /// The same pieces one quality higher, where there are such.
    std::array<Equip, 3> getSuperTowerEquips() const;

    /// The pictures of what it can wear.
    std::string getWeaponFile() const { return text("tower/", csv->Prototype, "/equip.plist"); }
    /// Something for it to say.
    std::string randTowerSoliloquy() const;
};
