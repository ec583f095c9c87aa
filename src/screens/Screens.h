#pragma once
#include "base/Json.h"
#include "engine/Node.h"

/// A panel as large as the screen, with its centre as anchor. The main menu shows one at a time, others lay
/// it over what is there.
struct Screen {
    /// Makes the panel anew. The argument is the screen's own, mostly a tab.
    std::function<Ref<Node>(const Json& argument)> show;
    /// Asked before the menu goes there: the screen calls on when it has what it needs, or says why it does
    /// not.
    std::function<void(std::function<void()> goOn)> beforeShowUI = {};
    /// When the panel has popped in.
    std::function<void()> afterShowUI = {};
    /// A small card, which a touch beside it closes.
    bool isCard = false;
};

/// All screens by name, so that any can lead to any other without knowing it.
std::map<std::string, Screen>& screens();

/// The screen of this name. For one that is not part of the game yet there is null, and a word to the player.
const Screen* findScreen(const std::string& name);

/// Lays a screen over the running scene, on a mask of its own. It closes when the mask goes.
Ref<Node> openScreen(const std::string& name, const Json& argument = {});
