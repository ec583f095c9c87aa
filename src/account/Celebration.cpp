#include "src/account/Celebration.h"

#include "src/account/HeadData.h"
#include "src/account/PlayerAccount.h"
#include "src/common/LevelUp.h"
#include "src/net/Endpoints.h"

void celebrateLevel() {
    PlayerData& player = account().player;
    const int before = std::exchange(player.mLevelCompose, player.mLevel);
    if (before < player.mLevel)
        celebrateLevelUp({server().getDisplayName(), HeadData::showIcon(), before, player.mLevel});
}
