#pragma once
#include "server/Account.h"

class Random;

/// Everything that an account gains or pays goes through here.

/// Why something is refused: a key of the hint texts. Null when it is not.
using Refusal = const char*;

/// How much of a currency or a counted item the account has.
int64_t held(const Account& account, const std::string& id);

/// Takes so much of a currency or a counted item; refuses when there is less.
Refusal take(Account& account, const Prize& price);

/// Gives anything. Equipment may come with a level: "4B1S2T1L9". A new tower joins the team while that is
/// short of five; one that is owned already comes as pieces.
void grant(Account& account, const Prize& prize);
void grant(Account& account, const Prizes& prizes);

/// Settles what "any piece" and its like are this time.
Prize settle(Prize prize, Random& random);
Prize draw(const std::vector<Chance>& chances, Random& random);
