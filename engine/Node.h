#pragma once
#include "engine/Actions.h"
#include "engine/Geometry.h"
#include "engine/Scheduler.h"
#include "engine/Touch.h"

class Renderer;

/// A thing in the scene graph, and a container for others. The base of sprites, labels, armatures, buttons
/// ...
///
/// Drawn as a tree: a node turns, scales and moves with its parent; children of negative z lie behind their
/// parent's own picture. A node is "on stage" while it hangs in the running scene; elsewhere nothing of it
/// advances. Whoever needs a node beyond its parent's life holds it by a Ref.
class Node : public Object {
public:
    Node() = default;

    // --- Place and shape -------------------------------------------------------------------------------

    /// Where the anchor lies, from the lower left corner of the parent's content box (in an armature: from
    /// its drawn origin).
    Point position() const { return mPosition; }
    void setPosition(Point position);
    void setPosition(float x, float y) { setPosition({x, y}); }

    /// A negative scale mirrors the node with its children.
    float scaleX() const { return mScaleX; }
    float scaleY() const { return mScaleY; }
    void setScale(float scale) { setScale(scale, scale); }
    void setScale(float x, float y);

    /// In degrees, clockwise; 0 is up.
    float rotation() const { return mRotation; }
    void setRotation(float degrees);

    /// The point of the content box that position, scale and rotation take hold of; (0.5, 0.5) is its centre.
    Point anchor() const { return mAnchor; }
    void setAnchor(Point anchor);

    /// The content box, without scale.
    Size size() const { return mSize; }
    virtual void setSize(Size size);

    /// The content box in the parent's space, with scale and rotation.
    Rect bounds() const;

    // --- Look ------------------------------------------------------------------------------------------

    bool visible() const { return mVisible; }
    void setVisible(bool visible) { mVisible = visible; }

    /// 0 to 255. A node that draws nothing itself hands it to all below; one that draws keeps it for itself.
    int opacity() const { return mColor.a; }
    void setOpacity(int opacity) { mColor.a = uint8_t(std::clamp(opacity, 0, 255)); }

    /// Multiplied into the node's own picture; its alpha is the opacity.
    Color color() const { return mColor; }
    void setColor(Color color) { mColor = {color.r, color.g, color.b, mColor.a}; }

    // --- Tree ------------------------------------------------------------------------------------------

    /// Higher z is drawn later. Equals are drawn in order of adding; a changed z goes last among its equals.
    double z() const { return mZ; }
    void setZ(double z);
    int tag() const { return mTag; }
    void setTag(int tag) { mTag = tag; }

    Node* parent() const { return mParent; }
    /// The scene that it belongs to, or the topmost node above it.
    const Node& root() const { return mParent ? mParent->root() : *this; }
    /// In drawing order.
    const std::vector<Ref<Node>>& children() const;
    /// The first child with this tag, or null.
    Node* child(int tag) const;

    /// Puts the child under this node; it is first taken away from where it was.
    void add(const Ref<Node>& child, double z = 0, int tag = 0);
    /// Takes the node from its parent and ends its actions and timers and those of all below. Handlers stay.
    void remove();
    void removeChild(int tag);
    void removeChildren();
    /// Hangs the node under another parent, ending nothing. It can keep its place on the screen.
    void moveTo(Node& parent, bool keepPlace = false);

    /// In the running scene, visible or not.
    bool onStage() const { return mOnStage; }
    /// On stage, and neither hidden nor under something hidden.
    bool shown() const;
    /// Shown, and not under the ground of a dialog or the like: a finger could touch it.
    bool reachable() const;

    /// Called whenever the node joins or leaves the running scene, in order of registration.
    void onEnter(std::function<void()> handler);
    void onExit(std::function<void()> handler);

    // --- Time ------------------------------------------------------------------------------------------

    /// Starts an action; it first advances in the next step that the node is on stage.
    void run(const Ref<Action>& action, int tag = 0);
    void stopAction(int tag);
    void stopAction(const Action* action);
    void stopActions();
    bool isRunning(int tag) const;

    /// Calls back at every step, lower priorities first. Stands still while the node is paused or off stage.
    Interval onUpdate(std::function<void(double seconds)> callback, int priority = 1);
    /// Calls back every so many seconds, first after one whole interval. Bound to the node like onUpdate.
    Interval every(double seconds, std::function<void(double seconds)> callback);

    /// Stops the node's actions, bound timers and own animation; not its children, touches or free timers.
    /// Pausing is a switch, not a count.
    void pause() { mPaused = true; }
    void resume() { mPaused = false; }
    bool paused() const { return mPaused; }
    /// The same for the node and all that is below it now.
    void pauseTree();
    void resumeTree();

    // --- Input and events ------------------------------------------------------------------------------

    /// What the node does with touches, in place of what it did before. It is asked for every touch in the
    /// window and tests the point itself.
    void setTouch(TouchHandler handler);
    /// Switched off, the handler gets no new touches; those it has taken go on. Children are not concerned.
    void setTouchEnabled(bool enabled);
    bool touchEnabled() const { return mTouchEnabled; }
    /// Whether fingers reach the node and all below it. A screen that closes lets go of them at once.
    void setTouchable(bool touchable);
    bool touchable() const { return mTouchable; }

    /// Called when a key is let go while the node is on stage.
    void onKey(std::function<void(int code)> handler);

    /// Hears a custom event until the node next leaves the stage.
    void listen(const std::string& event, std::function<void()> handler, int priority = 1);

    // --- Places on the screen --------------------------------------------------------------------------

    Point toWindow(Point own) const { return windowTransform()(own); }
    Point fromWindow(Point window) const { return windowTransform().inverse()(window); }
    /// The anchor in window coordinates.
    Point windowPosition() const { return toWindow(anchorPoint()); }
    /// From the node's own space to its parent's.
    const Transform& transform() const;
    Transform windowTransform() const;
    /// Whether a window point lies in the content box, edges included.
    bool containsWindow(Point window) const;

    // --- For the engine and new kinds of nodes ---------------------------------------------------------

    /// Draws the node and all below it.
    virtual void visit(Renderer& renderer, const Transform& parent, float opacity);
    /// Asks whether touches at this window point reach the node and its children.
    virtual bool letsTouchThrough(Point) const { return true; }
    /// Advances the node's own animation by one step; called while it is on stage and not paused, after
    /// setAnimated().
    virtual void animate() {}

protected:
    ~Node() override;

    /// Draws the node's own picture. `world` leads from the node's space to the window.
    virtual void draw(Renderer&, const Transform& /*world*/, Color /*color*/) {}
    /// Set by kinds that draw themselves: their opacity then concerns them alone.
    void setDrawing(bool drawing) { mDrawing = drawing; }
    /// Set by kinds that have an animation of their own.
    void setAnimated();

    /// Where the content box lies in the node's own space; armatures keep (0, 0) as their drawn origin.
    Rect contentBox() const { return {mOrigin.x, mOrigin.y, mSize.width, mSize.height}; }
    void setContentBox(const Rect& box);
    /// Leads to the parent's space, whatever place, scale and rotation say, until one of them is set.
    void setTransform(const Transform& transform) {
        mTransform = transform;
        mMoved = false;
    }
    Point anchorPoint() const {
        return {mOrigin.x + mAnchor.x * mSize.width, mOrigin.y + mAnchor.y * mSize.height};
    }
    /// Draws the children from `from` on whose z is below `to`; answers the first one left.
    size_t visitChildren(Renderer& renderer, const Transform& world, float opacity, size_t from, double to);

private:
    friend class Director;
    friend class Engine;
    friend class Scheduler;
    friend class Interval;
    friend class Touches;
    friend class Events;
    struct Running {
        Ref<Action> action;
        int tag;
        uint64_t born;
    };
    /// What few nodes have.
    struct Extras {
        std::vector<Running> actions;
        std::array<std::vector<std::function<void()>>, 2> handlers; ///< for its exit and its entrance
        TouchHandler touch;
        std::function<void(int)> key;
        bool listening = false;
    };

    Extras& extras();
    void enter();
    void exit();
    void callHandlers(bool enter);
    void attach(const Ref<Node>& child);
    void detach();
    void keyReleased(int code);
    void endTime();
    void setFrozen(bool frozen);
    bool coversOthers() const;
    bool advances() const { return mOnStage && !mPaused && !mFrozen; }
    void advanceActions(uint64_t step);

    Point mPosition;
    float mScaleX = 1, mScaleY = 1, mRotation = 0;
    Point mAnchor;
    Point mOrigin;
    Size mSize;
    mutable Transform mTransform;
    mutable bool mMoved = false;
    mutable bool mUnsorted = false;
    bool mVisible = true, mOnStage = false, mPaused = false, mDrawing = false, mTouchEnabled = true,
         mTouchable = true;
    bool mFrozen = false;                     ///< in a scene that fades out: drawn, but without time
    bool mAnimated = false;                   ///< has an animation of its own
    bool mAnimating = false, mActing = false; ///< the scheduler knows
    Color mColor;
    int mTag = 0;
    uint32_t mOrder = 0; ///< among children of equal z
    uint32_t mNextOrder = 0;
    uint32_t mLife = 0; ///< grows when the node is removed: timers of an earlier life are over
    double mZ = 0;
    Node* mParent = nullptr;
    mutable std::vector<Ref<Node>> mChildren;
    std::unique_ptr<Extras> mExtras;
};
