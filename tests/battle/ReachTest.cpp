#include "tests/battle/KindField.h"

/// Heroes on the squares beside a road, and who walks by on it. Below it a tall or flying body is farthest
/// away.
class ReachTest : public KindField {
protected:
    struct Side {
        const char* name;
        int hero;       ///< cell
        MapPoint place; ///< of the monster, in the middle of the next cell
        MapPoint along; ///< from there to the end of that cell
    };
    const std::vector<Side> sides{{"above", 107, {520, 680}, {40, 0}},
                                  {"below", 87, {520, 680}, {40, 0}},
                                  {"left", 64, {360, 440}, {0, 40}},
                                  {"right", 66, {360, 440}, {0, 40}}};

    void expectReach(int type, bool flying, bool (*reaches)(Tower&, const Monster&)) {
        lay(1, {{15, 95, 98}}).changeStatus(BattleStatus::Start);
        std::vector<Tower*> heroes;
        for (const Side& side : sides) heroes.push_back(&build(1, side.hero, hero(type)));
        for (const MonsterRow& row : tables().MonsterCsv) {
            if ((row.IsFlight == FlightType::Flying) != flying) continue;
            Monster& foe = stand({}, row.ID);
            if (foe.getIsBurrowed()) continue;
            for (size_t i = 0; i < sides.size(); ++i)
                for (const float share : {-1.f, 0.f, 1.f}) {
                    foe.setAllPosition(sides[i].place + sides[i].along * share);
                    EXPECT_TRUE(reaches(*heroes[i], foe))
                        << row.ID << " from " << sides[i].name << " by " << type << " at " << share;
                }
            foe.setAllPosition({-1000, -1000});
        }
    }
    /// Sooner or later: a blow may miss.
    static bool strikes(Tower& hero, const Monster& foe) {
        const double before = foe.getHp();
        if (!hero.findTargetForAttack()) return false;
        for (int blow = 0; blow < 100 && foe.getHp() == before; ++blow) hero.kind->normalSkillAttack(1);
        return foe.getHp() < before;
    }
};

TEST_F(ReachTest, FistsAndSwordsStrikeWhoeverWalksOnTheNextSquare) {
    for (const int type : {1, 3, 8, 9, 11, 14}) expectReach(type, false, strikes);
}

TEST_F(ReachTest, ShotsReachWhoeverFliesOverTheNextSquare) {
    for (const int type : {2, 4, 5, 6, 7, 10, 12, 15})
        expectReach(type, true,
                    [](Tower& hero, const Monster&) { return hero.findTargetForAttack().has_value(); });
}
