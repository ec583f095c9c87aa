#include "src/battle/monsters/SkillTargets.h"

#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/obstacles/Block.h"
#include "src/battle/towers/TowerMng.h"

namespace {
class Search {
public:
    Search(Monster& caster, const MonsterSkillRow& row, MapPoint place, double cells)
        : mCaster(caster), mRow(row), mMap(*caster.battle.map), mPlace(place), mReach(cells * CELL + 1) {}

    /// The nearest first.
    Targets find() const {
        if (!mRow.TargetNumber) return {};
        if (mRow.TargetArea == SkillArea::Self) return {&mCaster};
        switch (mRow.TargetType) {
        case SkillTarget::Monster: return nearest(monsters());
        case SkillTarget::Tower: return mRow.TargetArea == SkillArea::View ? ahead() : nearest(towers());
        case SkillTarget::Obstacle: return beside();
        case SkillTarget::None: break;
        }
        return {};
    }

private:
    Targets monsters() const {
        Targets found;
        for (Monster& monster : *mCaster.battle.monsters) {
            const bool wanted = mRow.SummonID.empty() || monster.csv.ID == mRow.SummonID;
            const bool weak = mRow.TargetStatus != SkillFilter::BelowHp
                              || monster.getHp() < mRow.TargetStatusData * monster.mMaxHp;
            if (wanted && weak && monster.alive() && isInside(monster)) found.push_back(&monster);
        }
        return found;
    }
    Targets towers() const {
        Targets found;
        for (const Ref<Tower>& tower : mCaster.battle.towers->towers)
            if (!tower->mLock && isFree(*tower) && isInside(*tower)) found.push_back(tower);
        return found;
    }
    bool isFree(const Tower& tower) const {
        return !tower.isTaken()
               && !(mRow.TargetStatus == SkillFilter::NoDebuff && tower.buff.getIfIsDebuffed());
    }

    bool isInside(const Target& target) const {
        const MapPoint place = target.getPosition();
        if (distance(place, mPlace) > mReach) return false;
        const Grid *own = mMap.getGrid(mPlace), *its = mMap.getGrid(place);
        switch (mRow.TargetArea) {
        case SkillArea::Row: return own && its && own->gridY == its->gridY;
        case SkillArea::Column: return own && its && own->gridX == its->gridX;
        case SkillArea::Other: return &target != &mCaster;
        case SkillArea::Circle: return true;
        default: return false;
        }
    }
    Targets nearest(Targets found) const {
        std::ranges::stable_sort(
            found, {}, [this](const Ref<Target>& target) { return distance(target->getPosition(), mPlace); });
        if (found.size() > size_t(mRow.TargetNumber)) found.resize(size_t(mRow.TargetNumber));
        return found;
    }

    /// Towers in a lane three cells wide, cell by cell in the direction that the caster walks in.
    Targets ahead() const {
        Targets found;
        const Grid* const own = mMap.getGrid(mPlace);
        const MapPoint way = step(mCaster.way.mMoveDirection);
        const MapPoint side = way.x ? MapPoint{0, 1} : MapPoint{1, 0};
        for (int i = 1; own && i <= int(mRow.Range); ++i)
            for (const MapPoint aside : {MapPoint{}, side, side * -1}) {
                const Grid* const cell = mMap.getGrid(own->getPosition() + (way * float(i) + aside) * CELL);
                Tower* const tower = cell ? cell->getTower() : nullptr;
                if (!tower) continue;
                if (distance(tower->getPosition(), mPlace) > (mRow.Range + 1) * CELL) return found;
                if (isFree(*tower)) found.push_back(tower);
                if (found.size() == size_t(mRow.TargetNumber)) return found;
            }
        return found;
    }

    /// A plain obstacle on the cell to the right or to the left.
    Targets beside() const {
        const Grid* const own = mMap.getGrid(mPlace);
        for (const float way : {CELL, -CELL}) {
            const Grid* const cell = own ? mMap.getGrid(own->getPosition() + MapPoint{way, 0}) : nullptr;
            Block* const block =
                cell && std::abs(cell->getPosition().y - mPlace.y) <= 1 ? cell->getBlock() : nullptr;
            if (block && block->alive() && block->isPlain()) return {block};
        }
        return {};
    }

    Monster& mCaster;
    const MonsterSkillRow& mRow;
    GameMap& mMap;
    const MapPoint mPlace;
    const double mReach;
};
}

Targets findTargets(Monster& caster, const MonsterSkillRow& row, MapPoint place, double cells) {
    return Search(caster, row, place, cells).find();
}
