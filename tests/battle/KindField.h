#pragma once
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/obstacles/BlockMng.h"
#include "tests/battle/TowerField.h"

/// Characters of all types against real monsters and obstacles, with the art that times their strikes.
class KindField : public TowerField {
protected:
    static constexpr MapPoint ROAD{360, 680}; ///< the middle of cell 95
    static constexpr int FAR = 21;            ///< from there a tower reaches nobody on the road

    void SetUp() override {
        TowerField::SetUp();
        std::filesystem::remove_all(engine().files.createFolder("figures"));
        addArt();
    }

    /// One who wears what is given for a slot, and plain pieces for the rest.
    static TowerRecord hero(int type, std::array<std::string, 3> pieces = {}) {
        for (int slot = 1; slot <= 3; ++slot)
            if (pieces[size_t(slot) - 1].empty()) pieces[size_t(slot) - 1] = text(type, 'B', slot, "S1T1");
        return {towerID(type, 1), 1, {Equip(pieces[0]), Equip(pieces[1]), Equip(pieces[2])}};
    }
    /// One who can walk, but does so only when a test lets it.
    Monster& stand(MapPoint at, const std::string& id = "M00001", double hpRate = 1e6) {
        Monster& monster = send(id, hpRate);
        monster.moveForward(1); // it is on its way
        monster.setAllPosition(at);
        return monster;
    }
    /// The same with the middle of its body at a place.
    Monster& standBody(MapPoint at, const std::string& id = "M00001") {
        Monster& monster = stand(at, id);
        monster.setAllPosition(at + at - monster.getDisplayPosition());
        return monster;
    }
    static double lost(const Monster& monster) { return monster.mMaxHp - monster.getHp(); }
    /// What is in the air or lies on the ground.
    size_t inFlight() const {
        return battle->bullets->layer->children().size() + battle->map->layer->children().size();
    }
};
