#pragma once
#include "engine/Button.h"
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

    void tap(Point window) {
        engine().touches.began(1, window);
        engine().touches.ended(1, window);
    }
    /// The button with this caption, where one is shown.
    static Button* button(const std::string& caption, Node& below = engine().director.scene()) {
        auto* const self = dynamic_cast<Button*>(&below);
        if (self && self->shown() && self->caption().text() == caption) return self;
        for (const Ref<Node>& child : below.children())
            if (Button* const found = button(caption, *child)) return found;
        return nullptr;
    }
    /// Taps a button as soon as it can be tapped.
    bool press(const std::string& caption) {
        if (!wait([&] { return !engine().director.fading() && button(caption); })) return false;
        tap(button(caption)->windowPosition());
        return true;
    }
};
