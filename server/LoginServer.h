#pragma once
#include "server/Answer.h"

/// The login server: says whether a game may run, and where its account plays.
Answer answerLogin(Realm& realm, const std::string& endpoint, const std::string& body);
