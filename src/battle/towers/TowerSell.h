#pragma once
#include "engine/Layout.h"
#include "src/battle/Battle.h"

class Tower;

/// The menu around a tower: raise it, sell it, and see how far it reaches and how much power it has.
class TowerSell {
public:
    explicit TowerSell(Battle& battle);

    /// Opens it around a tower, or moves it there; open there already, it closes.
    void showTowerSell(Tower& tower);
    void hideTowerSell() { mMenu->setVisible(false); }
    bool isOpened() const { return mMenu->visible(); }
    /// The tower whose menu is open, or null.
    Tower* tower() const;

    struct UpgradeButton : Layout {
        Button& TowerUpgradeButton = member("TowerUpgradeButton");
        Node &TowerUpgradeNode = member("TowerUpgradeNode"), &Topgrade = member("Topgrade");
        Label& TowerUpgradePrice = member("TowerUpgradePrice");
    };
    const Ref<UpgradeButton> upBtn; ///< lessons point at it

private:
    struct SellButton : Layout {
        Button& TowerSell = member("TowerSell");       ///< asks
        Button& TowerSellYes = member("TowerSellYes"); ///< sells
        Label& TowerSellPrice = member("TowerSellPrice");
    };
    void askToSell(bool ask);
    /// Closes the menu and lets its tower do something.
    void use(const std::function<void(Tower&)>& action);
    void showDrag(float inwards);
    void placeButtons(int column, int row);
    void refresh();

    Battle& mBattle;
    const Ref<Node> mMenu = make<Node>();
    const Ref<SellButton> mSellButton;
    const Ref<Layout> mRings, mBar;
    Ref<Node> mDrag; ///< shows how a hero of full power casts his skill
    Weak<Tower> mTower;
};
