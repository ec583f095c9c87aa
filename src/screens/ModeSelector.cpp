#include "src/screens/ModeSelector.h"

#include "src/account/DeviceSettings.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/screens/Screens.h"
#include "tables/Unlocks.h"

Ref<ModeSelector> ModeSelector::create(std::function<void(bool hard)> onChoice) {
    const auto modes = load<ModeSelector>(CCBResource::UI::LEVELMAP_MODE,
                                          {{"onClickNormalButton", pressed([onChoice] { onChoice(false); })},
                                           {"onClickHardButton", pressed([onChoice] { onChoice(true); })}});
    const TollgateData& levels = account().tollgate;
    modes->setLocked(levels.getLastUnlock() < OPENS_HARD_MODE);
    modes->showMode(levels.isHardMode());
    modes->glow();
    return modes;
}

void ModeSelector::showMode(bool hard) {
    NormalNode.setPosition(hard ? -0.6f * NormalButton.size().width : 0, NormalNode.position().y);
    HardNode.setPosition(hard ? 0 : -0.6f * HardButton.size().width, HardNode.position().y);
    WayBack.setVisible(hard && !account().tollgate.getStar(2001));
}

void ModeSelector::setLocked(bool locked) {
    LockPurple.setVisible(locked);
    ArrowPurple.setVisible(!locked);
}

void ModeSelector::glow() {
    if (account().tollgate.getLastUnlockHard() >= 2002 || !getLockTollgatePlayer(HARD_MODE_INTRODUCTION))
        return;
    const auto glow = playOnce(lockEffect, "eff_ui_switch", {*this, [this] { this->glow(); }});
    const Size button = HardButton.size();
    glow->setScale(1.2f * button.width / glow->size().width, 1.2f * button.height / glow->size().height);
}
