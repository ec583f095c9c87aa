#pragma once
#include "engine/Layout.h"
#include "src/battle/Battle.h"

struct MonsterRow;

/// Tells of monsters that are new to the player, one after the other. The battle waits for it.
class MonsterCard {
public:
    explicit MonsterCard(Battle& battle);

    void show(const std::vector<const MonsterRow*>& monsters);

private:
    struct Card : Layout {
        Label& Name = member("Name");
        Node& PictureNode = member("PictureNode");
        Node &Paw2 = member("Paw2"), &Paw3 = member("Paw3"); ///< the more, the stronger
        Node &TypeBoss = member("TypeBoss"), &TypeFly = member("TypeFly");
        Node &TypeUnseen = member("TypeUnseen"), &TypeLand = member("TypeLand");
        Node &ResistBoth = member("ResistBoth"), &ResistP = member("ResistP"), &ResistM = member("ResistM");
        ProgressTimer &Bar1 = member("Bar1"), &Bar2 = member("Bar2"); ///< hit points and speed
        Node& GreenButton = member("GreenButton");
    };
    void showNext();
    void close();

    Battle& mBattle;
    const Ref<Card> mCard;
    std::vector<const MonsterRow*> mMonsters;
    size_t mNext = 0;
    bool mHasPaused = false; ///< a lesson may hold the battle already
};
