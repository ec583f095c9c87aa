#include "src/battle/BattleMarks.h"

#include "engine/Engine.h"
#include "engine/Sprite.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"

namespace {
void showMoney(Node& parent, Point place, int z, const char* file, int amount) {
    const auto money = loadEffect(file);
    money->get<Label>("MoneyTTF").setText(text(amount));
    money->setPosition(place);
    parent.add(money, z);
    engine().audio.playEffect("sound/effectsound/sound_getgold.mp3");
}

int tagOf(int cell) { return 130 + cell; }
}

void showMoney(Node& layer, Point place, int amount) {
    showMoney(layer, place, Global::UNDER_ZORDER_MONSTER_MONEY, CCBResource::Effect::MONEY, amount);
}

void showMoney(Node& button, int amount) {
    showMoney(*button.parent(), button.position() - Point{20, 0}, 1, CCBResource::Effect::MONEY_EX, amount);
}

void showCountdown(Node& layer, std::function<void()> start) {
    const auto sound = [](const char* file) { return [file] { engine().audio.playEffect(file); }; };
    const auto effect =
        load(CCBResource::Effect::COUNTDOWN, {{"onNumber", sound("music/Countdown_S_Beat.mp3")},
                                              {"onGo", sound("music/Countdown_S_Go.mp3")},
                                              {"onComplete", [start = std::move(start)](Layout& shown) {
                                                   shown.remove();
                                                   start();
                                               }}});
    effect->setPosition(Global::centerPoint());
    layer.add(effect, 1000);
}

void showCanSelectGrid(Node& parent, const std::map<int, Point>& cells) {
    for (const auto& [cell, place] : cells) {
        hideCanSelectGrid(parent, cell);
        const auto mark = loadEffect(CCBResource::Effect::CHOOSE);
        mark->playAnimation("Default Timeline");
        mark->setPosition(place);
        mark->setOpacity(110); // so many of them must not hide the field
        parent.add(mark, -1, tagOf(cell));
    }
}

void hideCanSelectGrid(Node& parent, int cell) { parent.removeChild(tagOf(cell)); }

void flashReach(Node& layer, Point place, double range) {
    constexpr double DRAWN = 125;
    const auto ring = make<Sprite>("attackRange.png");
    ring->setScale(float(range / DRAWN));
    ring->setPosition(place);
    ring->run(sequence(blink(0.6, 2), fadeOut(0.4), removeNode()));
    layer.add(ring, -1);
}

TargetMark::TargetMark(Node& layer)
    : mTarget(load(CCBResource::Effect::TARGET)), mCoins(make<Label>("", 26)), mHpLabel(make<Label>("", 50)),
      mLevelLabel(make<Label>("", 50)) {
    mHpLabel->setPosition(Global::centerPoint().x, 100);
    mLevelLabel->setPosition(Global::centerPoint().x, 200);
    mCoins->setColor({255, 226, 122});
    mCoins->setOutline({74, 42, 12}, 2);
    layer.add(mTarget, -1);
    layer.add(mCoins, -1);
    layer.add(mHpLabel);
    layer.add(mLevelLabel);
    hide();
}

void TargetMark::show(Point place, int coins, bool reached) {
    mCoins->setText(coins ? text('+', coins) : "");
    mCoins->setPosition(place - Point{0, 48});
    mCoins->setVisible(true);
    mTarget->setPosition(place);
    mTarget->setOpacity(reached ? 255 : 110);
    mTarget->setVisible(true);
    mTarget->playAnimation("Default Timeline");
}

void TargetMark::showLife(double hp, double most, int level) {
    if (config().mDebugMode != 1) return;
    mHpLabel->setText(text(hp, '/', most));
    mLevelLabel->setText(text(level));
    mHpLabel->setVisible(true);
    mLevelLabel->setVisible(true);
}

void TargetMark::hide() {
    for (Node* part :
         std::initializer_list<Node*>{mTarget.get(), mCoins.get(), mHpLabel.get(), mLevelLabel.get()})
        part->setVisible(false);
}
