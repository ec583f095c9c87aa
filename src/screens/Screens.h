#pragma once
#include "engine/Layout.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"

/// How screens are found, opened, filled with buttons, and closed again.

/// A panel as large as the screen, with its centre as anchor. The main menu shows one at a time, others lay
/// it over what is there.
struct Screen {
    /// Makes the panel anew. The argument is the screen's own, mostly a tab.
    std::function<Ref<Node>(const Json& argument)> show;
    /// Asked before the menu goes there: the screen calls on when it has what it needs, or says why it does
    /// not.
    std::function<void(Late<> goOn)> beforeShowUI = {};
    /// When the panel has popped in.
    std::function<void(Node& panel)> afterShowUI = {};
    /// A small card, which a touch beside it closes.
    bool isCard = false;
};

/// All screens by name, so that any can lead to any other without knowing it: "ShopUI" is makeShopUI() of
/// AllScreens.h. What has no entry is shown by a function of its own, with what that needs: showOils(hero,
/// slot).
std::map<std::string, Screen>& screens();

/// The screen of this name. For one that is not part of the game yet there is null, and a word to the player.
const Screen* findScreen(const std::string& name);

/// Lays a screen over the running scene, on a mask of its own. It closes when the mask goes.
Ref<Node> openScreen(const std::string& name, const Json& argument = {});

/// The same over another screen. `back` is called when the player sees that again.
void openOver(Node& screen, const std::string& name, const Json& argument, std::function<void()> back);

/// Lays a dialog over the running scene, on a mask of its own, until the player closes it or is led to a
/// level.
void showDialog(const Ref<Node>& dialog);
/// The same for a small card, which a touch beside it closes.
void showCard(const Ref<Node>& card);

/// Closes a screen, dialog or card: it goes with the dark ground on which it lies; one that the menu shows
/// gives way to the home screen.
void close(Node& screen);

/// Tabs to open a screen with: openScreen("ShopUI", ShopTab::Gold).
enum class ShopTab { Offers = 1, Tools, Diamonds, Gold };
enum class RewardTab { Daily = 1, Activity, Achievements, Login };

/// The tab that a screen's argument names, or else this one.
template <class Tab> Tab tabOf(const Json& argument, Tab otherwise) {
    return argument.is_number() ? Tab(argument.get<int>()) : otherwise;
}

// --- Buttons and questions -----------------------------------------------------------------------------

/// A button that sounds and, with an event, is counted:
///
///     {{"onClickBuy", pressed([this] { buy(); }, Behavior::BuyToolPage)}, {"onClickCancel", closing()}}
Callback pressed(Callback action, std::optional<Behavior> event = {});
/// The same for one that closes its layout.
Callback closing(std::optional<Behavior> event = {});

/// What to do with the reply to something that the player wants: it tells a refusal, or applies the reply to
/// the account and goes on. What is to happen either way comes last.
///
///     server().Raid(level, 3, accepted({*this, [this](const Json& reply) { show(reply); }}));
OnReply accepted(Late<const Json&> done, Late<> either = {});
