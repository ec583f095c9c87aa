#include "src/battle/Focus.h"

#include "src/battle/Battle.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/Block.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/CCBResource.h"

Focus::Focus(Battle& battle) : mBattle(battle), mMark(*battle.ui) {}

bool Focus::choose(Target& target) {
    if (!target.alive()) return false;
    const bool chosen = mTarget.get() == &target;
    letGo();
    if (chosen) return true;
    mTarget = &target;
    if (const auto* const monster = dynamic_cast<Monster*>(&target)) {
        monster->mDisplay->attachCCBEffect(CCBResource::Effect::TARGET, "Target");
        mMark.showLife(monster->getHp(), monster->mMaxHp, monster->vigour.level);
    } else {
        mark(dynamic_cast<Block&>(target));
    }
    return true;
}

void Focus::lose(const Target& target) {
    if (mTarget.get() == &target) letGo();
}

void Focus::letGo() {
    if (const auto* const monster = dynamic_cast<Monster*>(mTarget.get()); monster && monster->alive())
        monster->mDisplay->detachCCBEffect("Target");
    mMark.hide();
    mTarget = {};
}

void Focus::mark(const Block& block) {
    const Tower* const nearest = mBattle.towers->nearest(block.getPosition());
    const bool reached = std::ranges::any_of(
        mBattle.towers->towers, [&](const Ref<Tower>& tower) { return tower->reaches(block).has_value(); });
    mMark.show(block.getArmaturePosition(), block.isGiveMoney ? block.csv.GetGold : 0, reached);
    if (nearest && !reached)
        flashReach(*mBattle.ui, nearest->getPosition().inWindow(),
                   nearest->skill(AttackKind::Basic).getRange());
}
