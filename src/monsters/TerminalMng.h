#pragma once
#include "engine/Armature.h"
#include "engine/Layout.h"
#include "src/monsters/PathWalk.h"

class Battle;
struct MonsterRow;

/// The goal: a princess at the end of the paths. Monsters that get through take her life. On escort levels
/// she walks along path 1 herself, and the battle is won when she arrives.
class TerminalMng {
public:
    explicit TerminalMng(Battle& battle);

    int HP; ///< what is left of her life; below 0 after a blow that took more

    /// Takes life; the last of it loses the battle.
    void onHurt(int cost);
    void setHp(int hp);

    /// Shows what kind of monster is about to come out of a path.
    void playStartAnim(int path, const MonsterRow& monster);

    /// On escort levels: whether she still walks ahead, before any monster comes.
    bool monsterLimit();
    void moveact(double seconds);

private:
    Battle& mBattle;
};
