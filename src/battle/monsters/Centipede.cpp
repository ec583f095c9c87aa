#include "src/battle/monsters/Monster.h"
#include "src/battle/monsters/ObstacleRun.h"
#include "tables/Tables.h"

namespace {
/// The same skill with other animations. Skills in use know their rows, so these stay, as tables do.
const MonsterSkillRow& changed(const MonsterSkillRow& row, const char* idle, const char* cast) {
    static std::map<const MonsterSkillRow*, MonsterSkillRow> all;
    const auto [found, isNew] = all.try_emplace(&row, row);
    if (isNew) {
        found->second.IdleAnimation = idle;
        found->second.CasterAnimation = cast;
    }
    return found->second;
}

/// Plucks a bog once, and is another one from then on.
class Centipede : public ObstacleRun {
public:
    explicit Centipede(Monster& boss)
        : ObstacleRun(boss, {.spot = "Cast_1", .run = "", .back = "Move_2", .stand = 50, .watchful = true}) {}
    /// It goes on whatever happens, but others may have the bog.
    void doBreak() override {
        if (isAtIt()) obstacle().letGo();
    }
    void clear() override { hush(); }
    bool canUseSkill(const std::string& skill) const override {
        return ObstacleRun::canUseSkill(skill) && (mPowered || skill != "MS0602");
    }
    std::string dieAnimation() const override { return mPowered ? "Death_2" : "Death"; }

private:
    bool isHungry() const override { return !mPowered; }

    void eat() override {
        mSound = engine().audio.playEffect("music/WitchSkill_1.mp3");
        play("Grasp", facing(), [this] {
            hush();
            play("Pluck", facing(), [this] {
                powerUp();
                runBack();
            });
        });
        obstacle().interactionAttack();
    }
    void hush() { engine().audio.stopEffect(std::exchange(mSound, 0)); }

    void powerUp() {
        mPowered = true;
        mBoss.mMoveAnim = "Move_2";
        for (SkillSlot& slot : mBoss.mSkills) {
            if (slot.mSkillCsv->ID == "MS0601") slot.mSkillCsv = &changed(*slot.mSkillCsv, "Cast_2", "Eat_2");
            if (slot.mSkillCsv->ID == "MS0603")
                slot.mSkillCsv = &changed(*slot.mSkillCsv, "Spell_2", "Cast_2");
        }
    }

    bool mPowered = false;
    int mSound = 0;
};
}

Ref<BossBehaviour> createCentipede(Monster& boss) { return make<Centipede>(boss); }
