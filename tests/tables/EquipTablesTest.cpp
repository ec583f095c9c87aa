#include "tables/Tables.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
const EquipRow& equip(std::string_view id) { return tables().EquipCsv.at(id); }

/// What a player holds, by id.
HeldInputs bag(const std::map<std::string, int>& items) {
    return [=](const EquipInput& input) {
        const auto item = items.find(input.id);
        return item == items.end() ? 0 : item->second;
    };
}
}

TEST(EquipTables, ChainsOnlyMakeStronger) {
    size_t targets = 0;
    for (const EquipRow& piece : tables().EquipCsv) {
        SCOPED_TRACE(piece.ID);
        const int branch = piece.EquipProto.back() - '0';
        EXPECT_EQ(piece.ID, equipID(piece.Class, piece.Slot, piece.UserStar, branch));
        EXPECT_EQ(piece.EquipProto, piece.ID.substr(0, piece.ID.find('_')));
        const AttackType kind = tables().TowerCsv.at(towerID(piece.Class, 1)).AtkType;
        EXPECT_GT((kind == AttackType::Magic ? piece.MAttack : piece.PAttack).perLevel, 0);
        EXPECT_EQ((kind == AttackType::Magic ? piece.PAttack : piece.MAttack).at(60), 0);

        const TowerSkillRow& skill = tables().TowerSkillCsv.at(piece.Skill);
        EXPECT_EQ(int(skill.SkillType), piece.Slot);
        const double strikes = piece.Slot > 1 ? 0 : piece.Class == 7 ? 0.25 : 1;
        EXPECT_NEAR(piece.Speed.base * skill.CD, strikes, 0.01) << "players read Speed as strikes a second";

        for (const EquipRow* next : piece.targets()) {
            ++targets;
            EXPECT_EQ(next->UserStar, piece.UserStar + 1);
            EXPECT_EQ(next->inputs[0].id, piece.ID);
            EXPECT_GT(next->SellPrice, piece.SellPrice);
            for (const auto stat : {&EquipRow::attack, &EquipRow::firstStat, &EquipRow::secondStat}) {
                EXPECT_GE((next->*stat)().base, (piece.*stat)().base);
                EXPECT_GE((next->*stat)().perLevel, (piece.*stat)().perLevel);
            }
        }
        for (const EquipInput& input : piece.inputs) {
            if (input.kind == EquipInput::Equipment) {
                EXPECT_LT(equip(input.id).UserStar, piece.UserStar) << "making it would never end";
            } else if (input.kind == EquipInput::Material) {
                EXPECT_EQ(tables().Material.at(input.id).Star, piece.Star);
            }
            EXPECT_EQ(input.count > 0, input.kind != EquipInput::None);
        }
    }
    EXPECT_EQ(targets, tables().EquipCsv.size() - 3 * heroTypes().size())
        << "all but the first pieces are the target of one other";
}

TEST(EquipTables, EachSlotGivesStatsOfItsOwn) {
    const EquipRow &weapon = equip("2B1S1T1"), &shield = equip("2B2S1T1"), &hat = equip("2B3S1T1");
    EXPECT_EQ(&weapon.attack(), &weapon.MAttack) << "a magician's";
    for (const auto& [stat, expected] : {std::pair{&weapon.firstStat(), &weapon.Hit},
                                         {&weapon.secondStat(), &weapon.Speed},
                                         {&shield.firstStat(), &shield.Crit},
                                         {&shield.secondStat(), &shield.PDefence},
                                         {&hat.firstStat(), &hat.Hp},
                                         {&hat.secondStat(), &hat.MDefence}})
        EXPECT_EQ(stat, expected);
}

TEST(EquipTables, ExperienceMakesLevels) {
    const EquipRow& piece = equip("1B1S1T1");
    for (int level = 1; level <= piece.MaxLevel; ++level) {
        const int start = equipExperience(level), next = equipExperience(level + 1);
        for (const int experience : {start, next - 1}) {
            const EquipProgress progress = piece.progress(experience);
            EXPECT_THAT((std::array{progress.level, progress.inside, progress.required}),
                        ElementsAre(level, experience - start, next - start));
        }
    }
    const int complete = equipExperience(piece.MaxLevel + 1);
    EXPECT_EQ(piece.progress(complete).level, piece.MaxLevel);
    EXPECT_EQ(piece.progress(complete).inside, complete);

    EXPECT_EQ(experienceRoom(0, 1), 0);
    const EquipProgress filled = piece.progress(30 + experienceRoom(30, 5));
    EXPECT_EQ(filled.level, 5);
    EXPECT_EQ(filled.inside, 0);
    EXPECT_EQ(experienceRoom(5000, 5), 0) << "a piece may come from a better tower";
}

TEST(EquipTables, OtherIdsLeadToPieces) {
    EXPECT_EQ(equipID(4, 2, 3, 2), "4B2S2T1_1");
    EXPECT_EQ(equipID(4, 2, 12, 2), "4B2S4T2_3") << "there is no step above 10";
    EXPECT_EQ(equip("3B1S2T1_1").oneStarUp().ID, "3B1S3T1_1");
    EXPECT_EQ(equip("5B2S4T2_2").oneStarUp().ID, "5B2S4T2_2");

    EXPECT_EQ(shardEquip("13B3S4T2_pi"), &equip("13B3S4T2"));
    for (const char* other : {"20B1S3T1_pi", "T0101_pi", "Material_03_01", "13B3S4T2", "_pi", ""})
        EXPECT_EQ(shardEquip(other), nullptr) << other;
    for (const MaterialRow& material : tables().Material) {
        const EquipRow* piece = shardEquip(material.ID);
        EXPECT_EQ(material.ModelID, piece ? piece->ItemShow : material.ModelID);
    }

    EXPECT_EQ(unpackEquip("4B1S2T1L19").ID, "4B1S2T1");
    EXPECT_EQ(unpackEquip("4B1S2T1L19").level, 19);
    EXPECT_EQ(unpackEquip("4B1S2T1").level, 1);
}

TEST(EquipTables, RecipesAskForWhatIsMissing) {
    const struct {
        const char* worn;
        std::map<std::string, int> held;
        bool first, any; ///< whether the first target can be made at once, and any one on the way
    } cases[]{
        {"1B1S1T1", {}, false, false},
        {"1B1S1T1", {{"1B1S1T1", 1}}, true, true},
        {"11B2S3T1_2", {{"11B2S4T1_pi", 99}, {"Material_04_01", 99}}, true, true},
        {"11B2S3T1_2", {{"11B2S4T1_pi", 99}}, false, false},
        // the fork
        {"4B3S2T1_1", {{"4B3S3T2_pi", 99}, {"Material_03_02", 99}}, false, true},
        // the piece of the partner is made on the way, from two of its first one
        {"5B1S2T1", {{"10B1S2T1", 1}}, true, true},
        {"5B1S2T1", {{"10B1S1T1", 2}}, false, true},
        {"5B1S2T1", {{"10B1S1T1", 1}}, false, false},
        // the end of the chain
        {"1B1S4T1_3", {{"1B1S4T1_pi", 99}, {"Material_04_01", 99}}, false, false},
    };
    for (const auto& [worn, held, first, any] : cases) {
        SCOPED_TRACE(text(worn, " with ", testing::PrintToString(held)));
        EXPECT_EQ(canCombine(equip(worn), bag(held)), first);
        EXPECT_EQ(needShowCombineEffect(equip(worn), bag(held)), any);
    }
}

TEST(EquipTables, SomeStrikeWithBothHandsFromTheSecondBuildLevelOn) {
    std::vector<int> twice;
    for (const int type : heroTypes()) {
        EXPECT_FALSE(equip(equipID(type, 2, 1, 1)).doubleAttack(1));
        if (equip(equipID(type, 2, 1, 1)).doubleAttack(2)) twice.push_back(type);
    }
    EXPECT_THAT(twice, ElementsAre(3, 4, 8));
}
