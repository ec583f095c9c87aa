#pragma once
#include "src/battle/Points.h"
#include "tables/SkillTables.h"
#include "tables/StatusKind.h"

class Battle;
class Grid;
class TowerHost;

/// The zones of the after-skill table.

/// Where a skill can lay one that belongs on the road: in the middle of the free cell that it is aimed at, or
/// in a legion right there. None where there is no road.
std::optional<MapPoint> roadPlace(const TowerHost& host);

// Damage and buffs are those of the active skill, whatever has laid the zone.

/// For a while it hurts all who are in it, and some of these zones throw them into the air. Its figure may
/// play anew at each hit.
void damageRoad(TowerHost& host, const std::string& afterSkill, MapPoint place, bool playsAtHits = false);
/// A wall of ice on a piece of road stops the monsters that come to it, and pushes back those that come too
/// near.
void createIceWall(TowerHost& host, const std::string& afterSkill, Grid& cell);

// The cast that has laid one of these lasts as long as the zone does.

/// Ghosts haunt whoever comes, each once: Fear makes him run to and fro, FearBack runs him back.
void createSummonGhost(TowerHost& host, const std::string& afterSkill, MapPoint place, StatusKind fear);
/// Ghosts hold all who come, and hurt them.
void createSummonGhostHurt(TowerHost& host, const std::string& afterSkill, MapPoint place);
/// A ball holds all who come, hurts them and draws them in.
void createGravityBall(TowerHost& host, const std::string& afterSkill, MapPoint place);

/// What an obstacle leaves behind: it hurts and slows monsters alone, draws them back, throws them into the
/// air or bars their road.
void createAfterSkill(Battle& battle, const AfterSkillRow& row, Grid& cell);
