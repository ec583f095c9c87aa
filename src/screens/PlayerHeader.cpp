#include "src/screens/PlayerHeader.h"

#include "engine/Engine.h"
#include "src/account/HeadData.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/GameEvents.h"
#include "src/common/Toast.h"
#include "src/screens/Screens.h"
#include "tables/Messages.h"
#include "tables/Rules.h"
#include "tables/Tables.h"

void PlayerHeader::keep() {
    const auto refresh = [this] {
        PlayerData& player = account().player;
        player.updateStrength();
        LifeBar.setPercentage(100 * float(player.mStrength) / FULL_STAMINA);
        NumberLifeBar.setText(text(player.mStrength, '/', FULL_STAMINA));
        NumGold.setText(text(player.mGold));
        NumDynamic.setText(text(player.mGem));
    };
    refresh();
    every(1, [refresh](double) { refresh(); });
    uiRegisterListener(*this, {{MSG_PLAYER, refresh}});
}

Callback tellingStamina(const char* place, const char* words) {
    return pressed([=](Layout& header) {
        const PlayerData& player = account().player;
        if (player.mStrength < FULL_STAMINA && !player.mLifeCountDownStr.empty())
            showToast(header.get<Node>(place), getMessage(words) + player.mLifeCountDownStr);
    });
}

namespace {
ProgressTimer& addLevelBar(Node& place, HeadStyle style) {
    engine().frames.load("ui/RewardAchievements.plist");
    const auto widget = load(CCBResource::UI::BAR_LEVEL);
    place.add(widget, 10);
    auto& bar = widget->get<ProgressTimer>("ProgressBar_1");
    if (style == HeadStyle::MainMenu) {
        bar.setPicture("NachievementProgressBar_1.png");
        bar.setScale(0.65f, bar.scaleY());
    } else {
        bar.setPicture("NachievementProgressBar_narrow3.png");
        bar.setPosition(bar.position() - Point{2, 0});
    }
    return bar;
}
}

void showPlayer(Layout& screen, HeadStyle style) {
    auto& portrait = screen.get<Node>("Sprite6");
    portrait.add(HeadData::showIcon());
    portrait.setScale(0.95f);
    portrait.setVisible(true);

    ProgressTimer& bar = addLevelBar(screen.get<Node>("BarNode1"), style);
    const auto refresh = [&screen, &bar, style] {
        const PlayerData& player = account().player;
        screen.get<Label>("level").setText(text(player.mLevel));
        bar.setPercentage(float(player.mExpPercent));
        if (style != HeadStyle::MainMenu) return;
        const RoleExpRow* row = tables().RoleExp.find(player.mLevel);
        screen.get<Label>("Name").setText(player.playerName);
        screen.get<Label>("ExpLabel").setText(text(player.mExp, " / ", row ? row->ExpRequired : 0));
    };
    refresh();
    uiRegisterListener(bar, {{MSG_PLAYER, refresh}});
}
