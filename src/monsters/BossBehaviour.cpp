#include "src/monsters/BossBehaviour.h"

Ref<BossBehaviour> BossBehaviour::create(Monster&) { return nullptr; }
