#pragma once
#include "engine/Layout.h"

/// What a battle puts over its map and its bars for a moment.

/// Gold that has been earned rises from a place in a layer, or beside the button that has earned it.
void showMoney(Node& layer, Point place, int amount);
void showMoney(Node& button, int amount);

/// Marks the cells where towers can be built; the places are those in the parent. Each mark goes by itself,
/// if it is not hidden before. Showing them again begins anew.
void showCanSelectGrid(Node& parent, const std::map<int, Point>& cells);
void hideCanSelectGrid(Node& parent, int cell);

/// Counts down to the start in the middle of the window, and calls back at the end.
void showCountdown(Node& layer, std::function<void()> start);

/// Shows for a moment how far somebody reaches.
void flashReach(Node& layer, Point place, double range);

/// The mark on the obstacle that the player has picked, and, while battles are debugged, the life of the
/// picked monster.
class TargetMark {
public:
    /// It lies in the layer of the battle's menus.
    explicit TargetMark(Node& layer);
    /// What its end pays stands below; an aim that nobody reaches is pale.
    void show(Point place, int coins, bool reached);
    void showLife(double hp, double most, int level);
    void hide();

private:
    Ref<Layout> mTarget;
    Ref<Label> mCoins, mHpLabel, mLevelLabel;
};
