#pragma once
#include "src/account/PlayerAccount.h"
#include "src/battle/Battle.h"
#include "tests/common/Screens.h"

/// A battle of a new player on stage, without window and server.
class BattleField : public Screens {
protected:
    Ref<Battle> battle;

    void SetUp() override {
        Screens::SetUp();
        newAccount();
    }
    void TearDown() override {
        battle = nullptr;
        Screens::TearDown();
    }

    /// Puts a battle in place of the last one; the countdown has not begun.
    Battle& build(const BattleEntry& entry) {
        if (battle) battle->root->remove();
        account().game.init(entry.level, 0);
        battle = make<Battle>(entry);
        scene().add(battle->root);
        return *battle;
    }
    Battle& build(int level) { return build(BattleEntry{.level = level}); }
};
