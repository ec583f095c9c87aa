#include "src/battle/obstacles/Block.h"

#include "src/battle/GameMap.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/common/Effects.h"
#include "tables/Tables.h"

namespace {
constexpr float SMALLER = 0.7f; ///< one shoots at the obstacle, not at a flash
}

Block::Block(Battle& battle, const ObstacleRow& row, const Grid& corner, double hp, const Ref<Node>& figure)
    : csv(row), mBattle(battle), mFigure(figure), mMaxHp(hp), mHp(hp) {
    const MapPoint size{float(row.Width), float(row.Height)};
    node->setPosition((corner.corner() + size * 0.5f).inMapLayer());
    for (int x = 0; x < row.Width / int(CELL); ++x)
        for (int y = 0; y < row.Height / int(CELL); ++y) {
            Grid* const cell = battle.map->getGrid(corner.getID() + x + 10 * y);
            if (!cell) throw std::runtime_error(text(row.ID, " does not fit on cell ", corner.getID()));
            cell->setBlock(this);
            mCells.push_back(cell);
        }
    node->add(figure);
    battle.blocks->layer->add(node);
    mHpBar->setPosition(getArmaturePosition() + Point{0, float(row.Height) / 2 - CELL});
    mHpBar->seconds = 2.5;
    battle.ui->add(mHpBar, -2);
}

void Block::setHp(double hp) {
    mHp = hp;
    mHpBar->setHp(float(hp / mMaxHp));
}

void Block::playHitAnimation(const std::string& effect) {
    if (effect.size() < 2) return;
    if (mHitEffect) mHitEffect->remove();
    const auto shown = createCCSEffect(effect, {}, removeAtEnd);
    shown->setScale(shown->scaleX() * SMALLER);
    if (tables().MonsterEffectCsv.at(effect).AttachType == AttachPlace::Bottom)
        shown->setPosition(0, -float(csv.Height) / 2);
    node->add(shown, 1);
    mHitEffect = shown.get();
}

void Block::clear() {
    mHpBar->remove();
    node->remove();
}

void Block::leaveCells() {
    for (Grid* cell : mCells)
        if (cell->getBlock() == this) cell->setBlock(nullptr);
}

Rect Block::getRect() const {
    const Point corner = mCells.front()->corner().inWindow();
    return {corner.x, corner.y, float(csv.Width), float(csv.Height)};
}

bool Block::isWhere(At, const std::function<bool(MapPoint)>& test) const {
    return std::ranges::any_of(mCells, [&](const Grid* cell) { return test(cell->getPosition()); })
           || test(getPosition());
}

Struck Block::beAttacked(const Hit& hit) {
    return beAttackByHurt(hit.attacker, hit.kind, hit.factor * hit.attacker->getDamage(hit.kind, hit.strike),
                          hit.effect);
}

Struck Block::beAttackByHurt(Attacker* attacker, AttackKind kind, double damage, const std::string& effect) {
    return mBattle.blocks->attackBlock(*this, damage, kind, effect, attacker);
}

void Block::beSkillSelected() {
    mFigure->setColor({255, 48, 48});
    mFigure->setOpacity(128);
}

void Block::resetColor() {
    mFigure->setColor(WHITE);
    mFigure->setOpacity(255);
}

// --- With animations ---

ArmatureBlock::ArmatureBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, double hp)
    : ArmatureBlock(battle, row, corner, hp, loadArmature(row.file())) {}

ArmatureBlock::ArmatureBlock(Battle& battle, const ObstacleRow& row, const Grid& corner, double hp,
                             const Ref<Armature>& armature)
    : Block(battle, row, corner, hp, armature), mArmature(*armature) {
    mArmature.play(row.IdleAct);
    // Both may take the obstacle off the map.
    mArmature.onMovement([this](Armature&, Movement movement, const std::string& animation) {
        if (movement != Movement::Complete) return;
        const Ref<Block> self(this);
        ended(animation);
    });
    mArmature.onFrame([this](Bone&, const std::string& event, int, int) {
        const Ref<Block> self(this);
        frame(event);
    });
}

void ArmatureBlock::playHitAnimation(const std::string& effect) {
    mArmature.play(csv.PlayerHitAct);
    Block::playHitAnimation(effect);
}

void ArmatureBlock::ended(const std::string& animation) {
    if (animation == csv.PlayerHitAct) mArmature.play(csv.IdleAct);
}
