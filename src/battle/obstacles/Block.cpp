#include "src/battle/obstacles/Block.h"

#include "src/battle/GameMap.h"
#include "src/battle/obstacles/BlockMng.h"

Block::Block(Battle& battle, const ObstacleRow& row, const Grid& corner)
    : csv(row), mBattle(battle), mMaxHp(row.hp(battle.blocks->level()) * battle.level.ObstacleHP),
      mHp(mMaxHp) {
    const MapPoint size{float(row.Width), float(row.Height)};
    node->setPosition((corner.corner() + size * 0.5f).inMapLayer());
    for (int x = 0; x < row.Width / int(CELL); ++x)
        for (int y = 0; y < row.Height / int(CELL); ++y) {
            Grid* const cell = battle.map->getGrid(corner.getID() + x + 10 * y);
            if (!cell) throw std::runtime_error(text(row.ID, " does not fit on cell ", corner.getID()));
            cell->setBlock(this);
            mCells.push_back(cell);
        }
}

Rect Block::getRect() const {
    const Point corner = mCells.front()->corner().inWindow();
    return {corner.x, corner.y, float(csv.Width), float(csv.Height)};
}

bool Block::standsWhere(const std::function<bool(MapPoint)>& test) const {
    return std::ranges::any_of(mCells, [&](const Grid* cell) { return test(cell->getPosition()); });
}

Struck Block::beAttacked(const Hit& hit) {
    return beAttackByHurt(hit.attacker, hit.kind, hit.factor * hit.attacker->getDamage(hit.kind, hit.strike),
                          hit.effect);
}

Struck Block::beAttackByHurt(Attacker* attacker, AttackKind kind, double damage, const std::string& effect) {
    return mBattle.blocks->attackBlock(*this, damage, kind, effect, attacker);
}
