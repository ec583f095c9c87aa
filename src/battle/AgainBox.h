#pragma once
#include "engine/Layout.h"
#include "src/net/Connection.h"

/// A box over a battle that leads on to another try or out of it.
struct AgainBox : Layout {
    Label& Message = member("Message");
    Node &Notice = member("Notice"), &Won = member("Won"), &Lost = member("Lost"); ///< titles
};
AgainBox& offerAgain(Node& scene, const std::string& message, Late<> again, Late<> leave);

/// Sends a request until it succeeds, or the player has enough of it and leaves. The account gets the reply
/// in any case, and the rest happens only while the scene runs.
void askAgain(Node& scene, std::function<void(const OnReply&)> request,
              std::function<void(const Json& reply)> done, std::function<void()> leave);
