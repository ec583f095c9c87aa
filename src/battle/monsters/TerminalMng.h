#pragma once
#include "engine/Armature.h"
#include "engine/Layout.h"
#include "src/battle/monsters/EscortWalk.h"

/// The goal: a princess at the end of the paths. Monsters that get through take her life.
class TerminalMng {
public:
    explicit TerminalMng(Battle& battle);

    int HP; ///< below 0 after a blow that took more than was left

    /// Takes life. The battle is lost with the last of it.
    void onHurt(int cost);
    void setHp(int hp);

    /// One princess for each end of the paths.
    struct Goal {
        int cell;
        Ref<Armature> figure;
        Ref<Layout> life;
    };
    const std::vector<Goal>& goals() const { return mGoals; }
    /// Plays an animation ("Idle_") of how she feels now.
    void play(const std::string& animation);

    /// On escort levels she walks; null on others.
    std::unique_ptr<EscortWalk> escort;

private:
    void addGoal(int path);
    /// She has lost so much life.
    void startle(const Goal& goal, int cost);
    void showLife();

    Battle& mBattle;
    std::vector<Goal> mGoals;
    int mStage = 1; ///< of her look, from 1, well, to 7, lost
    std::string mAnimation = "Idle_";
};
