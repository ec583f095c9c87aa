#pragma once
#include "src/battle/pvp/PVPData.h"

class Node;

/// Shows what a battle of legions has brought, over its scene. The reply is the server's to the report; the
/// panel's button leads on.
void showPVPResult(Node& scene, const PVPData& data, bool win, const Json& reply,
                   std::function<void()> leave);
