#pragma once
#include "engine/Armature.h"
#include "engine/Layout.h"
#include "src/monsters/PathWalk.h"
#include "src/tables/MonsterTables.h"

class Monster;

/// What is seen of a monster: shadow, body, life bar and effects.
class MonsterDisplay : public Object {
public:
};
