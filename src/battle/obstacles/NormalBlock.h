#pragma once
#include "src/battle/CCBBlock.h"
#include "src/battle/obstacles/Block.h"

class Sprite;

/// A plain obstacle: a picture that bursts and pays gold.
class NormalBlock : public Block {
public:
    NormalBlock(Battle& battle, const ObstacleRow& row, const Grid& corner);

    void setHp(double hp) override;
    void playHitAnimation(const std::string& effect) override;
    bool die() override;
    void clear() override;
    void beSkillSelected() override;
    void resetColor() override;

private:
    const Ref<Sprite> mModel;
    const Ref<HpBar> mHpBar = CCBBlock::createHpBar();
    Weak<Node> mHitEffect;
};
