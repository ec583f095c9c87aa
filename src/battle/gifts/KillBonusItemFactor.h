#pragma once
#include "src/battle/gifts/ItemBlock.h"

/// The gifts that fall for kill streaks, and the finger that takes them.
class KillBonusItemFactor {
public:
    explicit KillBonusItemFactor(Battle& battle);

    /// Lets one fall; null for a kind that does not exist.
    ItemBlock* createItemBlock(const KillPropRow& row);
    ItemBlock* createItemBlockById(const std::string& id);

    /// Lessons switch it off to let the player take gifts while they hold the battle.
    void setTouched(bool onlyInBattle) { mTouched = onlyInBattle; }
    /// The battle is over: all vanish.
    void clear();

    const Ref<Node> layer = makeLayer(); ///< in window points; the gifts, the newest last
    int lastType = 0;                    ///< of the tower that fell last

private:
    bool isOpen() const;
    Claim began(const Touch& touch);
    void release(Grid* cell);

    Battle& mBattle;
    std::optional<int> mFinger; ///< the finger that holds one
    Ref<ItemBlock> mTouchItem;
    bool mTouched = true;
};
