#include "src/battle/obstacles/TriggerBlock.h"

#include "src/battle/obstacles/BlockMng.h"

void TriggerBlock::fall() {
    mFallen = true;
    std::vector<TriggerBlock*> group;
    for (const Ref<Block>& block : mBattle.blocks->blockList)
        if (auto* const one = dynamic_cast<TriggerBlock*>(block.get())) {
            if (!one->mFallen) return;
            group.push_back(one);
        }
    for (TriggerBlock* one : group) {
        one->mFallen = false;
        one->lurk();
    }
}

void TriggerBlock::cool() {
    InteractionBlock::cool();
    beSkillSelected();
}

void TriggerBlock::standUp() {
    InteractionBlock::standUp();
    resetColor();
}
