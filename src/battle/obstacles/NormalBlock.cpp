#include "src/battle/obstacles/NormalBlock.h"

#include "engine/Sprite.h"
#include "src/battle/Battle.h"
#include "src/battle/Grid.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/frame/Effects.h"
#include "src/tables/Tables.h"

namespace {
constexpr int HIDE = 1, SQUEEZE = 2;
constexpr double BAR_SECONDS = 2.5; ///< after the last change

Ref<Sprite> picture(const Battle& battle, const ObstacleRow& row) {
    engine().frames.load(text("level", battle.level.MapID, "/obstacle.plist"));
    return make<Sprite>(row.ModelID);
}
}

NormalBlock::NormalBlock(Battle& battle, const ObstacleRow& row, const Grid& corner)
    : Block(battle, row, corner), mModel(picture(battle, row)) {
    node->add(mModel);
    battle.blocks->layer->add(node);
    mHpBar->setPosition(getArmaturePosition() + Point{0, float(row.Height) / 2 - CELL});
    battle.ui->add(mHpBar, -2);
}

void NormalBlock::setHp(double hp) {
    Block::setHp(hp);
    mHpBar->setHp(float(hp / getMaxHp()));
    mHpBar->stopAction(HIDE);
    mHpBar->run(sequence(delay(BAR_SECONDS), call([bar = mHpBar.get()] { bar->setVisible(false); })), HIDE);
}

void NormalBlock::playHitAnimation(const std::string& effect) {
    mModel->stopAction(SQUEEZE);
    mModel->run(sequence(scaleTo(0.05, 1.08f, 0.9f), easeBackOut(scaleTo(0.16, 1))), SQUEEZE);
    if (effect.size() < 2) return;
    if (mHitEffect) mHitEffect->remove();
    const auto shown = createCCSEffect(effect, {}, removeAtEnd);
    if (tables().MonsterEffectCsv.at(effect).AttachType == AttachPlace::Bottom)
        shown->setPosition(0, -float(csv.Height) / 2);
    node->add(shown);
    mHitEffect = shown.get();
}

bool NormalBlock::die() {
    std::vector<Grid*> bare;
    for (Grid* cell : mCells) {
        cell->setBlock(nullptr);
        if (!cell->getRoadGrid()) bare.push_back(cell);
    }
    mBattle.blocks->layer->add(createDieEff(getPosition().inMapLayer()));
    mBattle.blocks->dropFrom(csv, bare);
    mBattle.kills->fallen();
    return true;
}

void NormalBlock::clear() {
    mHpBar->remove();
    Block::clear();
}

void NormalBlock::beSkillSelected() {
    mModel->setColor({255, 48, 48});
    mModel->setOpacity(128);
}

void NormalBlock::resetColor() {
    mModel->setColor(WHITE);
    mModel->setOpacity(255);
}
