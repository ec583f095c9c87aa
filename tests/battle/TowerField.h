#pragma once
#include "src/account/PlayerAccount.h"
#include "src/battle/towers/TowerMng.h"
#include "tests/battle/MonsterField.h"

/// A running battle along one road, where towers are put by hand. Figures have no pictures, only what the
/// rules know of them: their animations last 0.3 seconds and strike in the middle.
class TowerField : public MonsterField {
protected:
    void SetUp() override {
        MonsterField::SetUp();
        engine().files.addSearchPath(engine().files.createFolder("figures"));
        write(tables().TowerCsv.at("T0101").ModelFile, {{"Build", ""},
                                                        {"Idle", "", true},
                                                        {"Sell", ""},
                                                        {"FocusOn", ""},
                                                        {"BasicAttack_LT", "onAttackCB1"},
                                                        {"BasicAttack_LB", "onAttackCB1"},
                                                        {"PSmite", "onPSmiteCB"},
                                                        {"AThunderSlash", "onAThunderSlashCB"}});
        for (const char* other : {"T0201", "T0301", "T0401"})
            write(tables().TowerCsv.at(other).ModelFile,
                  {{"Build", ""}, {"Idle", "", true}, {"AIceNova", "onAIceNovaCB"}});
        for (const char* effect : {"eff_Tower_Upgrade", "eff_swordsman_ChainLightning"})
            write(tables().MonsterEffectCsv.at(effect).file(), {{"play", "onEffect"}});
        write(tables().MonsterEffectCsv.at("eff_summoner_IceWall").file(), {{"a1", ""}, {"a_4", ""}});
        lay(1, {{91, 98}}).changeStatus(BattleStatus::Start);
    }

    struct Animation {
        std::string name, event;
        bool loops = false;
    };
    void write(const std::string& file, const std::vector<Animation>& animations);

    static TowerRecord onion(int level = 1,
                             const std::array<const char*, 3>& equips = {"1B1S1T1", "1B2S1T1", "1B3S1T1"}) {
        return {"T0101", level, {Equip(equips[0]), Equip(equips[1]), Equip(equips[2])}};
    }
    /// Beside the road unless another cell is given.
    Tower& build(int level = 1, int cell = 84, const TowerRecord& record = onion()) {
        return battle->towers->createTower(record, *battle->map->getGrid(cell), level);
    }
    /// One that stands still and can take a lot.
    Monster& place(MapPoint at, const std::string& id = "M00001", double hpRate = 1000) {
        Monster& monster = send(id, hpRate);
        monster.stopMoving();
        monster.setAllPosition(at);
        return monster;
    }
    void fillPower(Tower& hero) { hero.increasePower(Tower::MAX_POWER); }
};
