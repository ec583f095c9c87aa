#pragma once
#include "engine/Armature.h"

class Battle;
struct MonsterRow;

/// The signs where paths begin. Paths that loop have none.
class StartSigns {
public:
    explicit StartSigns(Battle& battle);

    /// Shows at the beginning of a path what kind of monster is about to come.
    void playStartAnim(int path, const MonsterRow& monster);

private:
    std::map<int, Ref<Armature>> mSigns; ///< by path
};
