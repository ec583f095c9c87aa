#pragma once
#include "server/Account.h"

class Random;

/// Computer players are numbered from 1, the best, to the last one of `count`. They have no account on disk:
/// whoever asks for one gets the same one again. Their names are Chinese, or else English.

inline constexpr int64_t FIRST_ACCOUNT = 1'000'001; ///< smaller numbers are theirs

/// What others see of the player: name, five towers, progress.
Account computerPlayer(int number, int count, std::string_view language);

/// The score of an endless battle.
int64_t computerScore(int number, int count);

/// Names for people, which differ from those of all computer players.
std::string randomName(Random& random, int computers, std::string_view language);
bool isComputerName(std::string_view name, int computers, std::string_view language);
