/*
 * Passes each kill on to the awards, the fever and the player's record. monster() and obstacle()
 * do not lengthen the streak; that is done by fallen(), which callers have to call as well.
 */
#include "src/battle/extras/Kills.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/SerialKill.h"
#include "src/battle/extras/SerialKillBonus.h"
#include "tables/Tables.h"

void Kills::monster(const MonsterRow& victim, AttackKind kind, const Attacker* attacker) {
    const GlobalRow& points = tables().globalCsv.at(1);
    mBattle.awards->kill(SerialKillBonus::Monster, kind);
    // The meter itself refuses these points while a fever runs or when it is full.
    mBattle.fever->increase(victim.Type == MonsterType::Boss    ? points.FeverKillBoss
                            : victim.Type == MonsterType::Elite ? points.FeverKillElite
                                                                : points.FeverKillNormal);
    // Kills by a tool are recorded under "ZD" for want of an attacker. Other kills without one are
    // not recorded.
    if (attacker || kind == AttackKind::Tool)
        account().game.addKillMonster(attacker ? attacker->csv().ID : "ZD", victim);
}

void Kills::obstacle(AttackKind kind, const Attacker* attacker) {
    mBattle.awards->kill(SerialKillBonus::Obstacle, kind);
    mBattle.fever->increase(tables().globalCsv.at(1).FeverKillNormal);
    if (attacker) ++account().game.tower(attacker->csv().ID).kill_obstacle;
}

void Kills::fallen() {
    if (!mBattle.isOver()) mBattle.streak->killMonsterJudge();
}
