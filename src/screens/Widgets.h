#pragma once
#include "engine/Late.h"
#include "engine/Layout.h"
#include "engine/ListView.h"
#include "src/account/TowerRecord.h"

/// What many screens are made of.

/// Puts something in a place, instead of what that held; null leaves it empty.
void put(Node& place, const Ref<Node>& content);

/// Lets an effect play in a place of its own for as long as it is wanted.
void glow(Node& place, bool wanted, const char* effect);

/// Hours, minutes and seconds: "05:04:03".
std::string clockText(int seconds);

/// Writes words that come from outside into a label with a box. What has no room there is left out.
void writeInside(Label& label, std::string words);

/// Shows which tab of a screen is open, the first being 1. Layouts name the parts of a tab after its marker:
/// "T01" and "T01_T" show while it is closed, "T01_HL", "T01_HL_T" and "T01Node" while it is open. Any of
/// them may be missing.
void showTab(const Layout& screen, const std::string& marker, int open);

/// Shows the battle team in the five places of a screen: "TowerNode1" in the frame "T01Size" with the mark
/// "UpgradeT01" of who can be raised, under "T01Button", or else "T01Disable".
void showTeam(const Layout& screen);

/// A hero's figure in the window that portraits have, with its middle as origin.
Ref<Node> showPortrait(const TowerRecord& hero);

/// Whether the player can raise a hero, promote him, or give him something better to wear.
bool canGrow(const TowerRecord& hero);

/// The three stats that a piece of equipment raises, by their names for the player.
std::array<std::pair<std::string, Growth>, 3> equipStats(const EquipRow& row);

/// What happens when the player presses one of the team, the first being 1; a locked place tells what opens
/// it. The buttons are the same wherever the team shows.
void onTeam(Callbacks& callbacks, const std::function<void(int slot)>& choose);

/// Cuts entries into pages.
class Pager {
public:
    /// Begins on the page of this entry, counted from 0 on.
    Pager(int entries, int perPage, int entry = 0)
        : mEntries(entries), mPerPage(perPage), mPage(entry / perPage + 1) {}
    int page() const { return mPage; } ///< from 1 on; there is always one
    int pages() const { return std::max(1, (mEntries + mPerPage - 1) / mPerPage); }
    /// The entries of the page, from 0 on; the last is not part of it.
    int first() const { return (mPage - 1) * mPerPage; }
    int last() const { return std::min(mEntries, mPage * mPerPage); }
    /// Goes on, or back by -1, with the sound of a button; false at the end.
    bool turn(int way);
    /// Fills the parts "number", "LeftSprite" and "RightSprite" of a screen.
    void show(const Layout& screen) const;

private:
    int mEntries, mPerPage, mPage;
};

/// The pages of a screen whose cells stand in two rows of this height, and in more if there are so many
/// entries and a long phone has room for them. The place of the cells, "Ground" and "Pages" follow.
Pager pagesOfRows(const Layout& screen, Node& cells, float height, int columns, int entries, int entry = 0);

/// A screen with cells, which show entries by pages. Both count from 0 on.
class PagedScreen : public Layout {
protected:
    virtual Node& cell(int i) const = 0;
    virtual void fill(Node& cell, int entry) = 0;
    virtual void choose(Node& cell, int entry) = 0; ///< a finger has tapped it

    /// What its arrows do, and fingers on the area of the cells.
    Callbacks turning(Node& area);
    /// Begins to show these pages.
    void show(const Pager& pager);
    /// Fills the cells anew.
    void refresh();
    /// Null while the entry is on another page.
    Node* cellOf(int entry) const;

private:
    void turn(int way);
    void tap(Point at);

    Pager mPager{0, 1};
    int mFilled = 0; ///< cells
};

/// Shows something in a place as soon as the armature file that it needs has been read, unless the place is
/// gone or emptied by then. `make` hears whether there is such a file.
void showLater(Node& place, const std::string& file, std::function<Ref<Node>(bool loaded)> make);

/// What happens when the player presses a tab, the first being 1: "onClickT01Button" for the marker "T0".
void onTabs(Callbacks& callbacks, const std::string& marker, int tabs,
            const std::function<void(int)>& choose);

/// Lets a finger turn the pages that a place shows: `turn` hears 1 for the next one, -1 for the one before. A
/// touch that stays where it began is told by its point in the window.
void onSwipe(Node& place, std::function<void(int way)> turn, std::function<void(Point)> tapped = {});

/// Does something when the button is pressed, and again and again while it is held: until it answers false or
/// the finger leaves. Then it calls `done`.
void repeatWhileHeld(Button& button, double seconds, std::function<bool()> step,
                     std::function<void()> done = {});

/// Settles the levels that gold has bought, as the player turns away from whom they belong to, and goes on.
/// The player hears of a refusal.
void settleLevels(Late<> goOn = {});

/// A row of a list. Its cell is made when it comes into view.
struct ListEntry {
    float height;
    std::function<Ref<Node>()> make;
    std::function<void()> touched = {};
};
/// A vertical list of these, with its scrollbar, as large as the place that it fills.
Ref<ListView> fillList(Node& place, std::vector<ListEntry> entries);

/// Scrolls a list as far from its top as the one whose place it has taken.
void scrollLike(const ListView& before, ListView& list);

/// Lets a screen end where its content does, which hangs in a place and may leave some of it free: its
/// "Panel", which hangs from its top, gets lower, and "Foot", with all that stands under the place, rises.
void fitPanel(const Layout& screen, const Node& place, float content);
/// Fills the list of a screen and fits its panel, which keeps room for what an empty one says.
Ref<ListView> fillPanel(const Layout& screen, Node& place, std::vector<ListEntry> entries, float note = 0);
