#include "src/battle/monsters/Monster.h"
#include "src/battle/monsters/ObstacleRun.h"

namespace {
/// Eats beehives, and heals with every bite.
class Bear : public ObstacleRun {
public:
    explicit Bear(Monster& boss)
        : ObstacleRun(boss, {.spot = "faxian", .run = "Run", .back = "", .stand = -10, .rest = 3}) {}
    std::string dieAnimation() const override { return "Death"; }

private:
    void eat() override {
        play("Cast3", facing(), [this] {
            const InteractionBlock::Bite bite = obstacle().interactionAttack();
            if (bite.hpReply > 0) mBoss.heal(bite.hpReply, "Cure_Hit");
            bite.eaten ? runBack() : eat();
        });
    }
};
}

Ref<BossBehaviour> createBear(Monster& boss) { return make<Bear>(boss); }
