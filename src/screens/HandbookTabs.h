#pragma once
#include "src/account/TowerRecord.h"
#include "src/screens/Screens.h"

/// One of the places in the grid of the handbook. It is made anew for each entry, and stays hidden until
/// the picture of that has come.
struct HandbookCell : Layout {
    Node& NodePos = member("NodePos");
    bool isLocked = false; ///< cannot be chosen

    void popIn();
};

/// A tab of the handbook: what it lists, and the pane that tells of one entry. Entries count from 0 on.
struct HandbookTab : Layout {
    virtual int count() const = 0;
    virtual void fill(HandbookCell& cell, int entry) = 0;
    virtual void show(int entry) = 0;
};

Ref<HandbookTab> makeHeroesTab();
Ref<HandbookTab> makeMonstersTab();
Ref<HandbookTab> makeSetsTab();
Ref<HandbookTab> makePropsTab();

/// The first step of every hero, in the order of the handbook.
std::vector<const TowerRow*> heroKinds();

/// Shows a hero when his art has come: in a cell, or larger and breathing in a pane.
void showInCell(HandbookCell& cell, const TowerRecord& hero);
void showInPane(Node& place, const TowerRecord& hero);

/// A thing with its name, one of a few that stand side by side: "Label1" with "TTFLabel1" and "BGLabel1".
void showPlate(const Layout& pane, int i, const std::string& name);
/// Where so many of them stand, as parts of the width.
std::vector<float> placesFor(size_t count);
