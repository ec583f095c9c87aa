#pragma once
#include "src/battle/Battle.h"

/// The clock of levels with a time limit. When it has run down, the battle is lost. Other levels have none.
class DieCountDown {
public:
    explicit DieCountDown(Battle& battle);

    int count = 0; ///< seconds left

private:
    void tick();
    void show();

    Battle& mBattle;
};
