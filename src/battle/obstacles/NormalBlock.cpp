#include "src/battle/obstacles/NormalBlock.h"

#include "engine/Sprite.h"
#include "src/battle/Battle.h"
#include "src/battle/Grid.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/common/Effects.h"

namespace {
constexpr int SQUEEZE = 1;

Ref<Sprite> picture(const Battle& battle, const ObstacleRow& row) {
    engine().frames.load(text("level", battle.level.MapID, "/obstacle.plist"));
    return make<Sprite>(row.ModelID);
}
}

NormalBlock::NormalBlock(Battle& battle, const ObstacleRow& row, const Grid& corner)
    : NormalBlock(battle, row, corner, picture(battle, row)) {}

NormalBlock::NormalBlock(Battle& battle, const ObstacleRow& row, const Grid& corner,
                         const Ref<Sprite>& picture)
    : Block(battle, row, corner, battle.blocks->hpOf(row), picture), mModel(*picture) {}

void NormalBlock::playHitAnimation(const std::string& effect) {
    mModel.stopAction(SQUEEZE);
    mModel.run(sequence(scaleTo(0.05, 1.08f, 0.9f), easeBackOut(scaleTo(0.16, 1))), SQUEEZE);
    Block::playHitAnimation(effect);
}

bool NormalBlock::die() {
    leaveCells();
    engine().audio.playEffect(text("music/Obstacle_S_Break", csv.GridNumber, ".mp3"));
    mBattle.blocks->layer->add(createDieEff(getPosition().inMapLayer()));
    std::vector<Grid*> bare;
    std::ranges::copy_if(cells(), std::back_inserter(bare), [](Grid* cell) { return !cell->getRoadGrid(); });
    mBattle.blocks->dropFrom(csv, bare);
    mBattle.kills->fallen();
    return true;
}
