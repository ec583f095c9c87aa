#pragma once
#include "src/account/TowerRecord.h"

#include <set>

class Random;

/// The towers of a player, the battle team and the bonds.
struct Roster {
    std::map<std::string, TowerRecord> towers; ///< by server id; each stays the same object
    std::set<std::string> FateData;            ///< ids of the active bonds
    /// Whether one has come that was not owned; until a screen that edits the team has been seen.
    bool hasNewTower = false;

    /// Null when the player has no such tower.
    const TowerRecord* getTowerDetail(std::string_view number) const;
    /// Whether the last change of towers named this number. It answers so once: of two that came together,
    /// only the first is new.
    bool takeLastUpdatedTower(const std::string& number) { return mLastUpdatedTowers.erase(number) > 0; }
    /// Whether the player has the character in any form.
    bool hasCategoryOfTower(std::string_view prototype) const;

    // --- Battle team: one to five towers ---------------------------------------------------------------

    /// By position; the first is [0].
    std::vector<const TowerRecord*> getMainTowerTeam() const;
    size_t getUnlockedSlots() const { return mTeamSlots.size(); }
    double battlePower() const;
    /// The first position whose main-hand piece can be advanced, from 1; 0 when there is none.
    int getComTowerIndex() const;

    // --- What a battle hands out, as strong as the team ------------------------------------------------

    int getSealTowerLevel() const;
    /// The number of a tower; not of the avoided type.
    std::string getTowerIDToItemBlock(Random& random, int avoidType = 0) const;
    /// What such a tower wears.
    std::array<Equip, 3> getEquipsToItemBlock(Random& random, const std::string& number) const;

    // --- Sections of replies ---------------------------------------------------------------------------

    void initTower(const Json& section);
    /// Either may be null.
    void updateTower(const Json& towerList, const Json& team);
    void initFate(const Json& bonds);
    void updateFate(const Json& bonds);

private:
    /// The mean of the team, rounded up.
    int mean(const std::function<int(const TowerRecord&)>& value) const;

    std::vector<std::string> mTeamSlots; ///< server ids
    std::set<std::string> mLastUpdatedTowers;
};
