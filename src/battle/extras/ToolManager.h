#pragma once
#include "engine/Layout.h"
#include "src/battle/Battle.h"

/// The tools of a battle: one slows all monsters and their waves for a while, the other freezes them. They
/// come from the player's bag, and who has none left can buy one on the spot.
class ToolManager {
public:
    explicit ToolManager(Battle& battle);

    enum Slot { Slow, Freeze };
    /// The player presses the button of a tool.
    void useTool(Slot slot);
    /// What it does, without cost and cooldown.
    void useToolFree(Slot slot);

    /// How many the player has left.
    int number(Slot slot) const;
    /// The battle is over.
    void end();

private:
    struct BattleTool {
        const ToolRow& csv;
        const char *goods, *offer; ///< what the shop calls it, and the question whether to buy one
        Button& button;
        Label& quantity;
        const Ref<Node> overlay; ///< on the button while it cools down
        const Ref<ProgressTimer> picture;
        const Ref<Sprite> line;
        Units count = 0;                   ///< left of the cooldown
        int shown = -1;                    ///< the number on the button
        Ref<Armature> allWinEff = nullptr; ///< over the whole window, while it shows
    };
    BattleTool makeTool(const char* tool, const char* goods, const char* offer, int slot);
    void update();
    void coolDown(double seconds);
    void offer(Slot slot);
    void buy(Slot slot);
    void showEffect(Slot slot);
    void endEffect(BattleTool& tool);

    Battle& mBattle;
    std::array<BattleTool, 2> mTools;
};
