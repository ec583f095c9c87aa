#pragma once
#include "engine/Layout.h"
#include "src/battle/Battle.h"

class Grid;
struct TowerRecord;

/// One tower of the team in the build menu.
struct TowerIcon : Layout {
    Node &Figure = member("TowerIcon"), &MageIcon = member("MageIcon"), &Disable = member("Disable");
    Node& Mask = member("Mask"); ///< it cannot be built now
    /// Carry the sign that the square on the cell suits the tower.
    Node &PhysicalType = member("PhysicalType"), &MageType = member("MageType");
    Label &Price1 = member("Price1"), &Price2 = member("Price2");
    ProgressTimer& CoolDown = member("CoolDown");
    Label& Seconds = member("Seconds"); ///< of the cooldown
    Node &TipBG = member("TipBG"), &Tipgantanhao = member("Tipgantanhao"), &Tipposui = member("Tipposui");
    Label& TipNumberZero = member("TipNumberZero");

    const TowerRecord* tower = nullptr;
    double coolDown = 0; ///< seconds until it can be built again
};

/// The build menu. It opens over a free cell and shows what each tower of the team costs there.
class TowerSelect {
public:
    explicit TowerSelect(Battle& battle);

    /// Opens it over a cell; open already, it closes.
    void showTowerSelect(Grid& grid);
    /// False when it was not open.
    bool hideTowerSelect();
    bool isOpened() const { return mGrid; }

    /// The next wave is called with so many percent of its time left: the cooldowns are shortened.
    void clickNextWave(double percent);
    /// All towers can be built again.
    void endCoolDowns();

    std::vector<Ref<TowerIcon>> towerIcon; ///< of all towers of the team that can fight
    /// On the chosen cell; lessons put it where they like.
    const Ref<Layout> chooseEff;

private:
    void addIcon(const TowerRecord& tower, Node& slot);
    int price(const TowerIcon& icon) const;
    void showSquare();
    void showPrices();
    void showLimit(TowerIcon& icon) const;
    void build(TowerIcon& icon);
    void coolDown(TowerIcon& icon, double seconds);

    Battle& mBattle;
    const Ref<Node> mMenu = make<Node>();
    Ref<Layout> mRow;
    Grid* mGrid = nullptr; ///< where a tower would be built
    int mGold = 0;         ///< for which the prices were shown
};
