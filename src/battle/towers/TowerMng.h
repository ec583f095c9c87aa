#pragma once
#include "src/battle/Grid.h"
#include "src/battle/towers/Tower.h"

class Monster;

/// The towers of a battle.
class TowerMng {
public:
    explicit TowerMng(Battle& battle);

    /// Names all armature files and atlases that the towers of the team may need in a battle.
    static void load(const TowerHost::Load& armature, const TowerHost::Load& atlas);

    /// In the order in which they were built. They may come and go while they are walked: copy the list.
    std::vector<Ref<Tower>> towers;
    const Ref<Node> layer = make<Node>(); ///< in map points

    /// What a price comes to on a cell, rounded up.
    static int priceOn(const Grid& grid, int price) { return (price * grid.pricePercent + 99) / 100; }
    /// Puts a tower on a free cell; whoever does so has paid for it.
    Tower& createTower(const TowerRecord& record, Grid& grid, int level = 1);
    /// The one that stands nearest to a place, or null.
    Tower* nearest(MapPoint place) const;
    /// Called by the tower itself, once it is gone.
    void removeTower(Tower& tower);

    /// Where power comes from that towers are given, and what is seen of it.
    struct Beam {
        std::string effect;
        Point from; ///< in the window
        double seconds = 0.2;
    };
    /// Gives all towers of the last build level, or those of an attack type, so many percent of full power.
    void addPowerToTowers(double percent, std::optional<AttackType> type = {},
                          const std::string& hitEffect = "", const std::optional<Beam>& beam = {});

    void pause();
    void resume();
    void gameOverClear(bool won);
    /// Shows on each tower whether it could be raised for the gold in hand.
    void judgeCanUpgrade();
    /// The player holds a gift that raises any of them.
    void showFreeUpgrades(bool free);
    /// Lets a tower say something, unless one has spoken a moment ago.
    void speak(const std::string& sound);

    /// Whether a type of tower can strike a monster now, wherever it is; 0 stands for no tower.
    static bool judgeMonsterCanAttack(const Monster& monster, bool flying, int towerType = 0);
    /// Someone within a cell of a point in the window, or null.
    Monster* findAnotherMonsterToAttack(Point place, bool flying) const;
    /// A monster uses a skill: some towers answer that.
    void judgeWhetherSilent(Monster& monster);

private:
    Battle& mBattle;
    int mGold; ///< for which the marks were shown last
    bool mFreeUpgrades = false;
};
