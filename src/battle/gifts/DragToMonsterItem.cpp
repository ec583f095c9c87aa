#include "src/battle/Grid.h"
#include "src/battle/gifts/ItemKinds.h"

bool DragToMonsterItem::onUsed(Grid& /*cell*/) { return false; }
