#include "src/battle/monsters/BossBehaviour.h"

Ref<BossBehaviour> BossBehaviour::create(Monster&) { return nullptr; }
