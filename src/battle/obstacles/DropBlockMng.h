#pragma once
#include "src/battle/Battle.h"
#include "src/battle/Grip.h"
#include "src/battle/obstacles/DropBlock.h"

/// The traps of a battle together. They are obstacles like all others, and stand in the list of the BlockMng.
class DropBlockMng {
public:
    explicit DropBlockMng(Battle& battle) : mBattle(battle) {}

    /// Every step begins with this. It finds those that are armed.
    void beginStep();
    /// Each armed trap looks at a monster, before it moves.
    void stopMonster(Monster& monster, double seconds);
    /// All armed bombs burst.
    void checkBombAllBlock();
    /// On whomever a trap holds. Once one has gone off all walk on; those that are armed stop them again.
    Grip grip;

    /// Whether no trap may lie there: on rails, at both ends of a path, and where another one lies.
    bool isReserved(const Grid& cell) const;
    /// The cells that the blast of a trap reaches.
    std::vector<Grid*> blast(const DropBlock& trap) const;
    /// Calls for each monster that lives there.
    void reach(const DropBlock& trap, const std::function<void(Monster&)>& call) const;

    /// Of all cactuses together: they prick for a while, and rest for a while.
    struct {
        Units rest = 0, next = 0, pricked = 0;
    } cactus;

private:
    Battle& mBattle;
    std::vector<Ref<DropBlock>> mArmed;
};
