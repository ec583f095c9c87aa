#pragma once
#include "base/Json.h"
#include "src/account/Equip.h"
#include "src/account/Level.h"
#include "tables/Tables.h"

/// A tower of the player at the head of an army of soldiers.
struct LordRecord {
    std::string lord_id = field("lord_id"); ///< by which the server knows it
    std::string lord_no = field("lord_no");
    int lord_lvl = field("lord_lvl", Level(1));
    std::vector<Equip> equipment = readEquips(field("lord_equip", Json::array()));
    int corps_level = field("corps_level", Level(1));
    int pos = field("pos", 0); ///< in the team

    const CorpsRow& csv() const { return tables().Corps.at(lord_no); }
    const TowerRow& tower() const { return tables().TowerCsv.at(lord_no); }
    std::string getCorpsIcon() const { return text("icn_corps_", padded(tower().Type, 2), ".png"); }
    double getBattlePower() const { return csv().CP.at(corps_level); }

    /// What one soldier has of each of the six stats on the chart, in its order: hit, critical, magic
    /// defence, physical defence, life and attack.
    std::array<Growth, 6> getProp() const;
    /// The chart value, 0 to 100, of an amount of one of them.
    int getRadar(size_t stat, double amount) const;
};

/// Those whom the tables do not know are left out.
std::vector<LordRecord> readLords(const Json& list);
