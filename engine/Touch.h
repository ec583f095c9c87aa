#pragma once
#include "engine/Geometry.h"
#include "engine/Ref.h"

class Node;

/// One finger on the screen, or the mouse with its button held. Places are window coordinates.
struct Touch {
    int finger = 0;
    Point start, previous, at;
    Point moved() const { return at - previous; }
};

/// What a node answers when a touch begins.
enum class Claim {
    Ignore, ///< the next node below is asked
    Take,   ///< moves and end come here, nobody below is asked
    Follow, ///< moves and end come here, and those below are asked as if nobody had answered
};

/// What a node does with touches. Empty functions do nothing.
struct TouchHandler {
    std::function<Claim(const Touch&)> began = {};
    std::function<void(const Touch&)> moved = {}, ended = {}, cancelled = {};
    /// Asked at every move of a touch that this node or one below it has taken, the innermost first: true
    /// takes it over, and the former taker is cancelled. So a list scrolls although the finger came down on a
    /// button, and the list around it stands still.
    std::function<bool(const Touch&)> steal = {};
    /// Takes every touch in the window, and nothing below it can be reached: the ground of a dialog.
    bool covers = false;
};

/// Hands touches to the nodes on stage: topmost first, children before their parent. A taken touch stays with
/// its taker until it ends; a taker that leaves the stage is cancelled once and hears no more. One that
/// has been hidden or covered meanwhile is cancelled when the finger lifts. So is whoever takes the second
/// half of a double tap when the first has closed something, or has brought up what still covers the stage:
/// it was meant for what lay there before.
class Touches {
public:
    void began(int finger, Point at);
    void moved(int finger, Point at);
    void ended(int finger, Point at);
    void cancelled(int finger);
    void cancelAll();
    /// Takes all touches from some of their takers, which are cancelled.
    void drop(const std::function<bool(const Node& taker)>& which);

private:
    friend class Node;
    struct Taker {
        Weak<Node> node;
        bool follows;
    };
    struct Active {
        Touch touch;
        bool repeats; ///< the second half of such a double tap
        std::vector<Taker> takers;
    };
    Active* find(int finger);
    void finish(int finger, std::function<void(const Touch&)> TouchHandler::*call);
    static void collect(Node& node, Point at, std::vector<Ref<Node>>& out);

    std::vector<Active> mActive;
    Point mTap;                      ///< the last place that a finger has left,
    uint64_t mTapped = 0;            ///< in this step,
    std::vector<Weak<Node>> mCovers; ///< what has come since that covers others,
    bool mClosed = false;            ///< and whether something has closed
};
