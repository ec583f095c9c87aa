#pragma once
#include "base/Json.h"
#include "engine/Late.h"

/// How the stores of the channels sell: goods or a draw by their id. The game server is asked what has been
/// paid for, and its reply applied; nobody but it gives anything away. `delivered` hears that reply, if ever,
/// maybe long after the screen that sold it has gone.
using Delivered = Late<const Json&>;

/// The server opens an order, the store takes the money, and the server is asked until it has heard of that.
void payAndroid(const std::string& goods, Delivered delivered);
/// The same in front of the player's eyes, and in the background. Neither says when it is over.
void payIosSync(const std::string& goods);
void payIosAsync(const std::string& goods);

/// The store sells products, and the server takes its receipts.
void payAppStore(const std::string& goods, Delivered delivered);
/// Hears of its answers from now on, and of purchases of earlier runs that were never finished.
void openAppStore();
