#pragma once
#include "tables/MonsterTables.h"

/// What comes in the waves of a level, and the chests of an endless run.

/// Sends a group of monsters down a path, once.
struct WaveRow {
    int Wave = col("Wave"); ///< 1, 2 and so on; the rows of a wave stand together
    int Path = col("Path");
    int Level = col("Level");       ///< of the monsters
    double HPRate = col("HPRate");  ///< factor of their hit points
    std::string Name = col("Name"); ///< of the group
};

/// The file with the waves of a level, below "res/".
std::string waveFile(int level);

/// Monsters of one kind that follow each other. Distances are points on the path.
struct MonsterRun {
    std::string id; ///< empty for none
    int count;
    double space; ///< between two
    double gap;   ///< to whatever comes next
};

struct MonsterGroupRow {
    std::string ID = col("ID");
    std::array<MonsterRun, 3> runs{
        {{col("MonsterID1"), col("MonsterNumber1"), col("MonsterSpace1"), col("MonsterSpace12")},
         {col("MonsterID2"), col("MonsterNumber2"), col("MonsterSpace2"), col("MonsterSpace23")},
         {col("MonsterID3"), col("MonsterNumber3"), col("MonsterSpace3"), col("MonsterSpace34")}}};
};

/// One monster of the waves.
struct WaveMonster {
    const MonsterRow* monster;
    const WaveRow* row; ///< its path, level and rate of hit points
    double delay;       ///< seconds after the one before
};

/// The monsters of these rows in the order in which they come. They keep their distance whatever their speed:
/// each waits until the one before has walked it. A new wave begins after `pause` seconds instead.
std::vector<WaveMonster> waveMonsters(std::span<const WaveRow> rows, double pause);

/// Whether a boss comes on the level.
bool hasBoss(int level);

/// An endless wave that ended pays gold, and a chest may drop.
struct EndlessConfigRow {
    int WaveID = col("WaveID");
    int Prob = col("Prob"); ///< out of 10000
    int Money = col("Money");
    int ChestID = col("ChestID"); ///< what the chest holds
};

/// Monsters of an endless wave, elite ones among them at most, and waves for each that begins with a boss.
inline constexpr int ENDLESS_WAVE = 20, ENDLESS_ELITES = 2, ENDLESS_BOSS_WAVES = 3;

/// Waves past the last row pay as that one does.
const EndlessConfigRow& endlessPay(int wave);

/// Looks for endless waves. Nothing uses them.
struct InfinityChangeRow {
    int Wave = col("Wave");
    std::string block = col("block"), bg = col("bg"), road = col("road");
};

struct WaveTables {
    GroupTable<WaveRow> WaveCsv{"WaveCsv"}; ///< by level
    Table<std::string, MonsterGroupRow> MonsterGroupCsv{"MonsterGroupCsv"};
    Table<int, EndlessConfigRow> EndlessConfig{"EndlessConfig"};
    Table<int, InfinityChangeRow> InfinityChange{"InfinityChange"};
};
