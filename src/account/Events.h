#pragma once

/// Names of the events by which screens learn that something has changed. They carry nothing else.
inline constexpr const char* MSG_PLAYER = "msg_player_data"; ///< currencies, stamina, level or name
inline constexpr const char* MSG_ENERGY = "msg_energy";      ///< the daily stamina
inline constexpr const char* MSG_MAIL = "msg_mail_data";
inline constexpr const char* MSG_REWARD = "msg_reward_data"; ///< rewards to claim
inline constexpr const char* MSG_EVOLVE = "msg_equip_evolve";
inline constexpr const char* MSG_HANDBOOK = "msg_handbook_data";
inline constexpr const char* MSG_SHOP_RELOAD = "msg_shop_reload";
inline constexpr const char* MSG_SHOP_HIDE = "msg_shop_hide"; ///< the id of what is sold out follows
inline constexpr const char* MSG_ACTIVE_STAGE = "msg_active_stage";
inline constexpr const char* MSG_TOLLGATE = "msg_tollgate"; ///< a level was chosen elsewhere
