#pragma once
#include "engine/Node.h"

/// What one part of the game tells all screens: engine().events.send(MSG_PLAYER).
inline constexpr auto MSG_PLAYER = "msg_player_data";        ///< anything that the player has, or can do
inline constexpr auto MSG_MAIL = "msg_mail_data";            ///< mails have come or been read
inline constexpr auto MSG_SHOP_HIDE = "msg_shop_hide";       ///< followed by the id of what is sold out
inline constexpr auto MSG_ACTIVE_STAGE = "msg_active_stage"; ///< the list of event stages
inline constexpr auto MSG_ENERGY = "msg_energy";             ///< the daily gift of stamina
inline constexpr auto MSG_TOLLGATE = "msg_tollgate";         ///< a level was chosen as the source of an item
inline constexpr auto MSG_BACKGROUND = "msg_background";     ///< the app leaves the screen

/// Hears these events whenever the node is on stage, from now on:
///
///     uiRegisterListener(*header, {{MSG_PLAYER, [=] { showGold(); }}});
void uiRegisterListener(Node& node, const std::map<std::string, std::function<void()>>& handlers);
