#include "src/battle/obstacles/OrganBlock.h"

#include "src/battle/obstacles/BlockMng.h"

void OrganBlock::fall() {
    mFallen = true;
    std::vector<OrganBlock*> group;
    for (const Ref<Block>& block : mBattle.blocks->blockList)
        if (auto* const one = dynamic_cast<OrganBlock*>(block.get())) {
            if (!one->mFallen) return;
            group.push_back(one);
        }
    for (OrganBlock* one : group) {
        one->mFallen = false;
        one->lurk();
    }
}

void OrganBlock::cool() {
    InteractionBlock::cool();
    beSkillSelected();
}

void OrganBlock::standUp() {
    InteractionBlock::standUp();
    resetColor();
}
