#include "tests/battle/KindField.h"

class KindPiecesTest : public KindField {};

/// A missing layout, effect, event or rule of any skill shows here.
TEST_F(KindPiecesTest, EveryPieceStrikesMonstersAndObstacles) {
    lay(1, {{91, 98}}, {{74, "Level1_1x1ob1"}}).changeStatus(BattleStatus::Start);
    Monster *victim = &stand(ROAD), *boss = &stand(ROAD, "M00113");
    Block& block = *battle->blocks->blockList.front();
    block.setHp(1e9);
    const size_t before = inFlight();
    seconds(1);
    log.clear();
    for (const EquipRow& piece : tables().EquipCsv) {
        std::array<std::string, 3> pieces;
        pieces[size_t(piece.Slot) - 1] = piece.ID;
        Tower& fighter = build(3, 84, hero(piece.Class, pieces));
        for (Target* target : std::initializer_list<Target*>{victim, boss, &block}) {
            fighter.setTarget(target);
            if (piece.Slot == 1) fighter.kind->normalSkillAttack(1);
            if (piece.Slot == 2) fighter.kind->triggerSkillAttack();
            seconds(0.3);
        }
        if (piece.Slot == 3) {
            fillPower(fighter);
            ASSERT_TRUE(fighter.useSkill(victim->getPosition())) << piece.ID;
            seconds(2);
        }
        fighter.disappear();
        for (Monster* monster : {victim, boss}) {
            go(*monster, 0.1);
            monster->setAllPosition(ROAD);
        }
        std::erase_if(log, [](const std::string& line) { return line.find("no sound") != line.npos; });
        ASSERT_TRUE(log.empty()) << piece.ID << ": " << log.front();
    }
    seconds(15);
    EXPECT_EQ(inFlight(), before);
    go(*victim, 30);
    EXPECT_TRUE(victim->getPosition() != ROAD) << "somebody still holds it";
}
