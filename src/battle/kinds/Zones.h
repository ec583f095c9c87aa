#pragma once
#include "src/battle/Points.h"

class Grid;
class TowerHost;

/// Leaves a zone of the after-skill table on the field. For a while it hurts all who are in it, and some
/// zones lift them. Damage and buffs are those of the active skill, whatever has placed the zone.
void damageRoad(TowerHost& host, const std::string& afterSkill, MapPoint place);

/// Puts a wall of ice on a piece of road. For a while it stops the monsters that come to it, and pushes back
/// those that come too near.
void createIceWall(TowerHost& host, const std::string& afterSkill, Grid& cell);
