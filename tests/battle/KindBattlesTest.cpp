#include "tests/battle/KindField.h"

/// Random battles, other ones each time: nothing throws, strikes after the end or stays behind.
class KindBattlesTest : public KindField {
protected:
    Random chance;
    std::vector<Weak<Target>> mBorn;
    int upTo(int most) { return int(chance.range(1, most)); }
    MapPoint anywhere() { return {float(upTo(640)), float(upTo(960))}; }

    TowerRecord someone() {
        const int type = upTo(15);
        const auto piece = [&](int slot) {
            const int star = upTo(4);
            return text(type, 'B', slot, 'S', star, star < 3 ? "T1" : text('T', upTo(2)));
        };
        return hero(type, {piece(1), piece(2), piece(3)});
    }

    void doSomething() {
        auto& towers = battle->towers->towers;
        Tower* const picked = towers.empty() ? nullptr : towers[size_t(upTo(int(towers.size()))) - 1].get();
        Grid& cell = *battle->map->getGrid(upTo(8) + 10 * upTo(12));
        switch (upTo(12)) {
        case 1:
        case 2:
        case 3:
            if (cell.type == GridType::Build) mBorn.emplace_back(&build(upTo(3), cell.getID(), someone()));
            return;
        case 4:
            mBorn.emplace_back(
                &stand(battle->map->getGrid(90 + upTo(8))->getPosition(), "M00001", 0.1 * upTo(20)));
            return;
        case 5: battle->gamePause(); return;
        case 6:
        case 7: battle->gameResume(); return;
        default: break;
        }
        if (!picked) return;
        switch (upTo(6)) {
        case 1: picked->sell(); return;
        case 2: picked->upGradeFree(upTo(2)); return;
        case 3:
            if (picked->beginThrow()) picked->disappear();
            return;
        case 4:
            picked->propertyChange({.kind = StatusKind::Cake, .duration = 2, .tag = "witch"},
                                   AttackKind::Basic);
            return;
        default: fillPower(*picked); picked->useSkill(anywhere());
        }
    }

    /// Of all who can still be struck; those who are falling may leave.
    std::vector<double> lives() {
        std::vector<double> all;
        for (const Monster& monster : *battle->monsters)
            if (monster.alive()) all.push_back(monster.getHp());
        for (const Ref<Block>& block : battle->blocks->blockList) all.push_back(block->getHp());
        return all;
    }
};

TEST_F(KindBattlesTest, EndAsTheyShould) {
    const auto seed = uint64_t(std::chrono::steady_clock::now().time_since_epoch().count());
    SCOPED_TRACE(text("seed ", seed));
    chance = Random(seed);
    int score = 0;
    for (int round = 0; round < 6; ++round) {
        lay(1, {{91, 98}}, {{74, "Level1_1x1ob1"}, {45, "Level1_2x2ob1"}}).changeStatus(BattleStatus::Start);
        for (int i = 0; i < 150; ++i) {
            doSomething();
            for (int step = upTo(20); step > 0; --step) {
                if (battle->isPlaying())
                    for (Monster& monster : *battle->monsters) monster.update(1 / 60.);
                steps(1);
            }
        }
        battle->gameResume();
        score += battle->score;
        battle->gameOver(false);
        const std::vector<double> before = lives();
        seconds(8);
        EXPECT_EQ(lives(), before);
        battle->root->remove();
        battle = nullptr;
        steps(2);
        for (const Weak<Target>& one : mBorn) EXPECT_FALSE(one) << "somebody is still held";
        mBorn.clear();
    }
    EXPECT_GT(score, 0) << "nobody has fought";
}
