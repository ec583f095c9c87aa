#pragma once
#include "src/battle/Battle.h"
#include "tests/engine/Headless.h"

/// A battle on stage, without window and server.
class BattleField : public Headless {
protected:
    Ref<Battle> battle;

    void SetUp() override { engine().files.addSearchPath("res"); }
    void TearDown() override {
        battle = nullptr;
        Headless::TearDown();
    }

    /// Puts a battle in place of the last one; the countdown has not begun.
    Battle& build(const BattleEntry& entry) {
        if (battle) battle->root->remove();
        battle = make<Battle>(entry);
        engine().director.scene().add(battle->root);
        return *battle;
    }
    Battle& build(int level) { return build(BattleEntry{.level = level}); }
};
