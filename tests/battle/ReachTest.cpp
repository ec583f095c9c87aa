#include "src/battle/SkillControl.h"
#include "src/battle/extras/Fever.h"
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

/// Whom he chooses and whom his aim turns red, a hero strikes.
class StruckTest : public KindField {
protected:
    static constexpr std::array WALKER_FLYER_AND_BOSSES{"M00001", "M00101", "M00113", "M00103"};
    /// The plain piece of a slot, and the last ones of its branches.
    static std::array<TowerRecord, 3> branches(int type, int slot) {
        const auto wearing = [=](const char* step) {
            std::array<std::string, 3> pieces;
            pieces[size_t(slot) - 1] = text(type, 'B', slot, step);
            return hero(type, pieces);
        };
        return {wearing("S1T1"), wearing("S3T1"), wearing("S3T2")};
    }

    /// Hurt, held or changed. A new one takes its place then.
    static bool isStruck(const Monster& monster) {
        using enum StatusKind;
        return lost(monster) > 0 || !monster.canMove()
               || std::ranges::any_of(
                   std::array{Dizzy, Rope, Morph, MorphCrit, MorphBoom, SavingPot, Fear, FearBack},
                   [&](StatusKind kind) { return monster.buffExist(kind); });
    }
    /// One in twenty blows misses.
    bool strikes(Tower& fighter, AttackKind kind, Target& target, const std::function<bool()>& isStruck) {
        for (int blow = 0; blow < 8; ++blow) {
            fighter.setTarget(&target);
            kind == AttackKind::Basic ? fighter.kind->normalSkillAttack(1)
                                      : fighter.kind->triggerSkillAttack();
            for (int step = 0; step < 90; ++step) {
                if (isStruck()) return true;
                fighter.skillFlag = SkillFlag::Trigger; // no attacks of his own
                steps(1);
            }
        }
        return false;
    }
    std::optional<AttackKind> choose(Tower& fighter, AttackKind kind) {
        fighter.skill(AttackKind::Trigger).mTriggerCount = kind == AttackKind::Trigger ? 99 : 0;
        fighter.setTarget(nullptr);
        return fighter.findTargetForAttack();
    }
    /// Whether someone on the next square turns red under an aim, but is not struck then.
    bool escapes(const TowerRecord& who, Monster& monster, MapPoint aim, bool walks) {
        Tower& fighter = build(3, 85, who);
        fillPower(fighter);
        battle->skills->showRange(fighter);
        battle->skills->showSelectRange(aim);
        const bool isRed = monster.mDisplay->getArmature().color() != WHITE;
        if (isRed) battle->skills->useSkill(aim);
        for (int step = 0; isRed && step < 180 && !isStruck(monster); ++step) {
            if (!fighter.isCasting()) fighter.skillFlag = SkillFlag::Trigger;
            if (walks) monster.update(1 / 60.);
            steps(1);
        }
        const bool escaped = isRed && !isStruck(monster);
        battle->skills->hideRange();
        monster.remove();
        fighter.disappear();
        battle->bullets->layer->removeChildren();
        battle->map->layer->removeChildren();
        return escaped;
    }
    /// What he does by himself, and with a single blow. Her beam, her sight and his silence are none.
    static bool isBlow(int type, AttackKind kind) {
        return type != 7 && !(type == 12 && kind == AttackKind::Trigger);
    }
    /// A rope and a spell, which do nothing to bosses.
    static bool onlyBuffs(int type, AttackKind kind) {
        return kind == AttackKind::Trigger && (type == 6 || type == 10);
    }
};

TEST_F(StruckTest, WhoIsChosen) {
    for (int type = 1; type <= 15; ++type)
        for (const AttackKind kind : {AttackKind::Basic, AttackKind::Trigger})
            for (const TowerRecord& who : branches(type, int(kind)))
                for (const int cell : {115, 105, 85, 75}) {
                    if (!isBlow(type, kind)) continue;
                    lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
                    Tower& fighter = build(2, cell, who);
                    std::string missed;
                    for (const char* id : WALKER_FLYER_AND_BOSSES) {
                        Ref<Monster> monster = &stand(ROAD, id);
                        for (float x = 40; x <= 360; x += 20) {
                            monster->setAllPosition({x, ROAD.y});
                            if (choose(fighter, kind) != kind) continue;
                            if (monster->isBoss() && onlyBuffs(type, kind)) continue;
                            if (!strikes(fighter, kind, *monster, [&] { return isStruck(*monster); }))
                                missed += text(' ', id, " at ", x);
                            monster->remove();
                            monster = &stand(ROAD, id);
                        }
                        monster->remove();
                    }
                    EXPECT_EQ(missed, "") << who.mEquips[size_t(kind) - 1].csv->ID << " on " << cell;
                }
}

TEST_F(StruckTest, ObstaclesThatAreChosen) {
    for (const char* id : {"Level1_1x1ob1", "Level1_2x1ob1", "Level1_2x2ob1"})
        for (int type = 1; type <= 15; ++type)
            for (const AttackKind kind : {AttackKind::Basic, AttackKind::Trigger}) {
                if (!isBlow(type, kind)) continue;
                lay(1, {{11, 18}}, {{64, id}}).changeStatus(BattleStatus::Start);
                Block& block = *battle->blocks->blockList.front();
                battle->focus->choose(block);
                std::string missed;
                for (int cell = 31; cell <= 98; ++cell) {
                    Grid* const grid = battle->map->getGrid(cell);
                    if (!grid || grid->type != GridType::Build) continue;
                    Tower& fighter = build(2, cell, hero(type));
                    block.setHp(1e9);
                    if (choose(fighter, kind) == kind) {
                        if (!strikes(fighter, kind, block, [&] { return block.getHp() < 1e9; }))
                            missed += text(' ', cell);
                    }
                    fighter.disappear();
                }
                EXPECT_EQ(missed, "") << id << " by " << type << " from";
            }
}

TEST_F(StruckTest, WhoTurnsRed) {
    for (int type = 1; type <= 15; ++type)
        for (const TowerRecord& who : branches(type, 3))
            for (const char* id : WALKER_FLYER_AND_BOSSES) {
                std::string missed;
                for (float x = -100; x <= 100; x += 50)
                    for (float y = -79; y <= 121; y += 40)
                        if (escapes(who, stand(ROAD, id), ROAD + MapPoint{x, y}, false))
                            missed += text(" (", x, ", ", y, ')');
                EXPECT_EQ(missed, "") << who.mEquips[2].csv->ID << " on " << id;
            }
}

TEST_F(StruckTest, WhoTurnsRedAndWalksOn) {
    struct Road {
        std::vector<int> path;
        MapPoint place, along; ///< beside the hero
    };
    // Who walks down moves away from a finger on his body.
    for (const auto& [path, place, along] :
         {Road{{91, 98}, ROAD, {1, 0}}, Road{{116, 16}, {440, 600}, {0, 1}}}) {
        lay(1, {path}).changeStatus(BattleStatus::Start);
        for (int type = 1; type <= 15; ++type)
            for (const TowerRecord& who : branches(type, 3))
                for (const float way : {-30.f, 0.f, 30.f}) {
                    Monster& monster = stand(place + along * way);
                    EXPECT_FALSE(escapes(who, monster, monster.getDisplayPosition(), true))
                        << who.mEquips[2].csv->ID << " on " << path[0] << " at " << way;
                }
    }
}

TEST_F(StruckTest, LightningAndLeapsAreNotCastAtNobody) {
    for (const auto& [type, hat] : {std::pair{1, ""}, {14, ""}, {14, "14B3S3T2"}}) {
        Tower& fighter = build(3, 85, hero(type, {"", "", hat}));
        fillPower(fighter);
        EXPECT_FALSE(fighter.useSkill(ROAD));
        EXPECT_EQ(fighter.getNowPower(), Tower::MAX_POWER);
        EXPECT_EQ(account().game.tower(fighter.csv().ID).use_skill, 0);
        EXPECT_EQ(battle->fever->points(), 0) << "what costs nothing brings nothing";
        fighter.disappear();
    }
}

TEST_F(StruckTest, WhoIsTappedInTheMiddle) {
    std::string missed;
    for (const MonsterRow& row : tables().MonsterCsv) {
        Monster& monster = stand(ROAD, row.ID);
        clock.time += 1;
        engine().touches.began(1, monster.getArmaturePosition());
        engine().touches.ended(1, monster.getArmaturePosition());
        if (battle->focus->target() != &monster && !monster.getIsBurrowed()) missed += ' ' + row.ID;
        battle->focus->lose(monster);
        monster.remove();
    }
    EXPECT_EQ(missed, "");
}
