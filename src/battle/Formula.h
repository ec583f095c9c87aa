#pragma once
#include "base/Random.h"
#include "src/battle/Target.h"

/// The number rules that the objects of a battle share; those that need a monster's row alone stand with it.
/// Every draw comes from the battle's own random numbers.
namespace Formula {
HitResult Hit(Random& random, double hit, double dodge, double critical);
/// Defences are percent. The hurt factor is the level's, for teams that are too weak.
double Damage(Random& random, Attack attack, double pDefence, double mDefence, HitResult result,
              double hurtFactor);
/// Score of a kill; the might is that of the tower, or 0.
int CalcScore4OneMonster(double baseHp, double speedLevel, double pDefence, double mDefence, bool flying,
                         double might);
/// Critical chance from a critical stat.
double countCritPer(double crit, int level);

bool judgePVPCrit(Random& random, double chance);
double countPvpHurt(Attack attack, double pDefence, double mDefence, bool critical);
inline double countPVPPower(double power) { return 2 * power; }

/// Damage of the sphinx's rays and of the bees, by obstacle level.
inline double countSphinxAttack(double level) { return 150 + 150 * level; }
inline double countBeeAttack(double level) { return 100 + 100 * level; }
/// How traps hurt: monsters fully, most bosses weakly.
enum class Blow { Full, Weak, OnObstacle };
/// Damage of a trap to a monster of these hit points; that to obstacles depends on the trap's own.
double getBombABlockHurt(Blow blow, double hp, int levelId, double damage);
/// What monsters lose for some seconds after a blast: part of their speed by a bomb, of their life by a rock.
inline constexpr double BOMB_SLOWDOWN = 0.34, ROCK_WOUND = 0.07, BLAST_SECONDS = 5;
/// Seconds until the rock of a map is back.
int getRockCdTimer(std::string_view mapId);

/// Seconds by which an early call of the next wave shortens the build cooldowns; the share is percent.
int getNextWaveTowerCD(double share);
/// Seconds by which a castle waits longer for its next monsters when so many fortresses are awake.
inline double getDownMonsterTimer(int awake) { return (awake - 1) * 0.5; }

inline constexpr int CASTLE_SPAWNS = 50; ///< after which a castle rests
inline constexpr double CASTLE_REST_SECONDS = 3;
inline constexpr int ESCORT_HEAD_START = 5; ///< cells that the escorted goal walks before monsters come
inline constexpr double ESCORT_SPEED = 40;  ///< points a second
inline constexpr double ESCORT_REST_SECONDS = 5;
inline constexpr int ESCORT_GOLD = 500; ///< paid at each stop
}
