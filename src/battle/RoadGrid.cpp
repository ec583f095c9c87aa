#include "src/battle/RoadGrid.h"

#include "src/battle/Grid.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/Tower.h"
#include "src/common/Global.h"
#include "tables/Unlocks.h"

std::string RoadGrid::draw(Random& random, int lastUnlock, int& lastType) {
    std::vector<int> known;
    for (const auto& [type, level] : OPENS_SQUARE)
        if (type == RoadGridType::PAttack || lastUnlock >= level) known.push_back(int(type));
    int type = known[0];
    if (known.size() == OPENS_SQUARE.size()) {
        // Every other square is of type 1.
        while (type == lastType) type = int(random.range(1, 8));
        lastType = type;
    } else {
        type = known[size_t(random.range(0, int64_t(known.size()) - 1))];
    }
    return text("rg", type, '_', random.range(1, 4));
}

RoadGrid::RoadGrid(Battle& battle, const RoadGridRow& row, const Grid& cell)
    : csv(row), mBattle(battle), mGround(createCCSEffect(row.RoadEffect)) {
    mGround->play(text("lv", row.TypeLevel));
    mGround->setPosition(cell.getPosition().inMapLayer());
    mGround->setVisible(cell.type == GridType::Build);
    battle.under->add(mGround, 1);
    // So that nothing has to be read when a tower comes.
    for (const std::string& effect : {row.TowerEffect, row.WordEffect}) loadingCCSByEffectID(effect);
}

bool RoadGrid::suits(const Tower& tower) const {
    const AttackType attack = tower.csv().AtkType;
    return !(csv.Type == RoadGridType::PAttack && attack == AttackType::Magic)
           && !(csv.Type == RoadGridType::MAttack && attack == AttackType::Physical);
}

void RoadGrid::setTower(Tower* tower) {
    show(!tower);
    if (!tower || !suits(*tower)) return;
    if (csv.Type != RoadGridType::Power && csv.Type != RoadGridType::Gold)
        tower->display.front->add(createCCSEffect(csv.TowerEffect), 0, ROAD_SQUARE_EFFECT);
    const auto words = createCCSEffect(csv.WordEffect, {}, removeAtEnd);
    words->setPosition(tower->getPosition().inMapLayer() + Point{0, CELL / 2}); // above its head
    mBattle.under->add(words, Global::UNDER_ZORDER_MONSTER_MONEY);              // in front of the tower
}

std::vector<StatChange> RoadGrid::changes() const {
    const double more = 1 + csv.Effect;
    switch (csv.Type) {
    case RoadGridType::PAttack: return {{&TowerStats::pAtt, more}};
    case RoadGridType::MAttack: return {{&TowerStats::mAtt, more}};
    case RoadGridType::Speed: return {{&TowerStats::speed, more}};
    case RoadGridType::Crit: return {{&TowerStats::crit, more}};
    case RoadGridType::Attack: {
        const double both = 1 / (1 - csv.Effect);
        return {{&TowerStats::pAtt, both}, {&TowerStats::mAtt, both}};
    }
    case RoadGridType::Power:
    case RoadGridType::Gold:
    case RoadGridType::Price: break; // the tower itself sees to these
    }
    return {};
}
