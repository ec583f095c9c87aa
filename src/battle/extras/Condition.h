#pragma once
#include "engine/Layout.h"
#include "src/battle/extras/Mission.h"

/// A drawer at the edge of the screen with what the level asks for: three stars and three bonuses, and how
/// far the player is.
class Condition {
public:
    explicit Condition(Battle& battle);

private:
    /// What there is for each row, from 1.
    template <class T = Node> T& part(const char* name, size_t row) const {
        return mPanel->get<T>(text(name, row));
    }
    void describe(size_t row, const Objective& objective);
    void slide(bool open);
    void update();
    void showMission(size_t i);
    void showBonus(size_t i);
    /// Tells how many obstacles are left for the bonus that wants none, and shows them in the last wave.
    void countBlocks();

    Battle& mBattle;
    Ref<Layout> mPanel;
    bool mOpen = false, mHasShownBlocks = false;
    int mBlocksLeft = -1;              ///< as the drawer tells it
    std::array<std::string, 3> mShown; ///< what the rows of the stars say
};
