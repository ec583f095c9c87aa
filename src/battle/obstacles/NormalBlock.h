#pragma once
#include "src/battle/obstacles/Block.h"

class Sprite;

/// A plain obstacle: a picture that bursts and pays gold.
class NormalBlock : public Block {
public:
    NormalBlock(Battle& battle, const ObstacleRow& row, const Grid& corner);

    bool isPlain() const override { return true; }
    void playHitAnimation(const std::string& effect) override;
    bool die() override;

private:
    NormalBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, const Ref<Sprite>& picture);

    Sprite& mModel;
};
