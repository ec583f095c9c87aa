#pragma once

/// What happens in a battle, for its lessons: engine().events.send(MSG_SKILL) is heard by hear(MSG_SKILL).

inline constexpr auto MSG_NEXT_WAVE = "GuildMessageClickNext"; ///< the player has called the next wave,
inline constexpr auto MSG_FEVER = "GuildMessageFeverClick";    ///< pressed the button of the fever,
inline constexpr auto MSG_SKILL = "GuildMessageUseSkill";      ///< cast a skill,
inline constexpr auto MSG_TRAP = "GuildMessageDropBlock";      ///< or laid a trap

// For lessons to come; nothing hears them yet.

inline constexpr auto MSG_WAVE_WAITS = "GuildMessageShowNext"; ///< an ordinary wave can be called
inline constexpr auto MSG_FEVER_READY = "GuildMessageFeverUp";
inline constexpr auto MSG_SLIDE = "GuildMessageSlideUpgrade"; ///< a finger slides up from a tower to raise it
inline constexpr auto MSG_STREAK = "GuildShowKnowInfo";       ///< a kill of a streak, from the third on
inline constexpr auto MSG_GIFT = "UserToolsFinish";           ///< a gift has been tapped,
inline constexpr auto MSG_GIFT_TO_TOWER = "DropSeleTowerFinish"; ///< or dragged to a tower
