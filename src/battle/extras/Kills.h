#pragma once
#include "src/battle/Battle.h"

struct MonsterRow;

/// Hears of every kill in a battle and tells all that hang on them: streak, awards, fever and record.
class Kills {
public:
    explicit Kills(Battle& battle) : mBattle(battle) {}

    /// A hit has killed a monster. There is no attacker when a tool, a bomb or a status did it.
    void monster(const MonsterRow& victim, AttackKind kind, const Attacker* attacker);
    /// A hit has destroyed an obstacle.
    void obstacle(AttackKind kind, const Attacker* attacker);

    /// Something has fallen, by a hit or not, and makes the streak longer: a monster, a plain obstacle, a
    /// trap that is used up.
    void fallen();

private:
    Battle& mBattle;
};
