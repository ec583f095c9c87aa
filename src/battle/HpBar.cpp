#include "src/battle/HpBar.h"

#include "src/common/CCBResource.h"

void HpBar::setHp(float fraction) {
    fraction = std::clamp(fraction, 0.f, 1.f);
    setVisible(fraction < 1);
    GreenBar.setScale(fraction, 1);
    if (mPlain) return;

    YellowBar.stopActions();
    YellowBar.setScale(std::max(fraction, std::exchange(mLast, fraction)), 1);
    YellowBar.run(scaleTo(0.3, fraction, 1));
    YellowBar.run(sequence(delay(seconds), call([this] { setVisible(false); })));
}

Ref<HpBar> createHpBar() {
    const auto bar = load<HpBar>(CCBResource::Effect::HPBAR);
    bar->setVisible(false);
    return bar;
}

Ref<HpBar> createBar() {
    const auto bar = createHpBar();
    bar->mPlain = true;
    bar->YellowBar.setScale(0, 1);
    return bar;
}
