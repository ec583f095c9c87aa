#pragma once
#include "src/account/PlayerAccount.h"
#include "src/battle/pvp/PVPScene.h"
#include "src/net/Endpoints.h"
#include "tests/common/Screens.h"
#include "tools/defender/Legions.h"

/// Battles of legions, with the art that times their strikes.
class LegionField : public Screens {
protected:
    std::unique_ptr<Endpoints> servers;
    Ref<PVPScene> field;

    void SetUp() override {
        Screens::SetUp();
        addArt();
        servers = std::make_unique<Endpoints>();
        newAccount();
    }
    void TearDown() override {
        engine().director.replace(makeLayer());
        steps(1);
        field = nullptr;
        servers.reset();
        Screens::TearDown();
    }

    /// Two legions face each other.
    PVPControl& build(const PVPData& data) {
        field = make<PVPScene>(data);
        for (const auto& step : field->steps()) step();
        engine().director.replace(field);
        steps(1);
        return *field->battle;
    }
    /// Five onions with so many soldiers each, against the same.
    static PVPData onions(int soldiers) {
        PVPData data = computerBattle(2500, 2500);
        for (PvpBattleSide* side : {&data.self, &data.enemy})
            for (PvpFormationEntry& army : side->formation) {
                army = side->formation[0];
                army.lord_no = "T0101";
                army.lord_equip = {{"1B1S1T1", 0}, {"1B2S1T1", 0}, {"1B3S1T1", 0}};
                army.corps_soldier_count_max = soldiers;
                army.fate.clear();
            }
        return data;
    }

    PVPPlayer& own(int army, int id = 0) { return *field->battle->player.getBody(army, id); }
    PVPPlayer& foe(int army, int id = 0) { return *field->battle->enemy.getBody(army, id); }
    static void kill(PVPPlayer& unit) { unit.beAttackByHurt(nullptr, AttackKind::Active, 1e9, ""); }
    /// Leaves only these of each side.
    void leaveOnly(const std::vector<PVPPlayer*>& units) {
        const std::vector<Ref<PVPPlayer>> kept(units.begin(), units.end());
        for (const PVPPlayerMng* side : {&field->battle->player, &field->battle->enemy})
            side->each([&](PVPPlayer& unit) {
                if (std::ranges::find(kept, Ref(&unit)) == kept.end()) kill(unit);
            });
    }
    static void give(PVPPlayer& unit, const Status& status) {
        unit.propertyChange(status, AttackKind::Active);
    }
};
