#pragma once
#include "src/account/Legion.h"
#include "src/screens/TeamEditor.h"

/// What the screens of the legion share.

/// The emblem of a lord's army.
Ref<Node> showCorpsElementClippingIcon(const LordRecord& lord);

/// A lord and his army, as cards and the team editor show them.
Candidate candidateOf(const LordRecord& lord);

/// Another player's card, with the five armies that fight for him. Without a challenge it has no button for
/// one.
void showPvpPlayerInfo(const PvpUserRecord& player, const Late<>& challenge = {});

/// Shows how long it is until the evening, and answers whether it begins now.
bool countDownToEvening(Label& label);
