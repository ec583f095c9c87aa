#include "src/looks/Celebration.h"

#include "src/account/Account.h"
#include "src/frame/LevelUp.h"
#include "src/looks/HeadData.h"
#include "src/net/Endpoints.h"

void celebrateLevel() {
    PlayerData& player = account().player;
    const int before = std::exchange(player.mLevelCompose, player.mLevel);
    if (before < player.mLevel)
        celebrateLevelUp({server().getDisplayName(), HeadData::showPicture(), before, player.mLevel});
}
