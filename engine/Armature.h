#pragma once
#include "engine/Node.h"
#include "engine/Renderer.h"

struct ArmatureData;
class Armature;

/// What an animation reports. Start comes inside play(); the others in later steps.
enum class Movement {
    Start = 0,
    Complete = 1,     ///< the end of an animation that plays once; the last pose is held
    LoopComplete = 2, ///< the end of each pass of a looping one, which never completes
};

/// A part of an armature. It shows one of its displays: number 0 is the authored picture, others are put
/// there at run time and stay chosen whatever the animation does.
class Bone {
public:
    const std::string& name() const;
    /// Now, in the armature's space and in the window.
    Point position() const;
    Point windowPosition() const;
    Point scale() const;
    void setVisible(bool visible);

    /// Puts a live node (sprite, label, armature ...) in this place of the list, and shows it if `choose`.
    void setDisplay(int index, const Ref<Node>& display, bool choose = true);
    /// The same with a picture; an empty name shows nothing.
    void setSkin(int index, const std::string& frame, bool choose = true);
    void removeDisplay(int index);
    void choose(int index);
    Node* display(int index) const;
};

/// A figure of bones with named animations. Its position is its drawn origin; size and bounds come from the
/// art on frame 0 of its first animation and never change.
class Armature : public Node {
public:
    /// By name from any loaded file; an unknown one is logged and stands as an empty figure.
    explicit Armature(const std::string& name);

    /// Starts an animation from its first frame, posed at once, and ends a pause of the animation. The caller
    /// may force it to loop or to play once. An unknown name changes nothing; an empty one is not even
    /// logged.
    void play(const std::string& animation, std::optional<bool> loop = {});
    void play(int index, std::optional<bool> loop = {});
    /// Holds the pose, without an event.
    void stop();
    /// Stands still, and goes on in the same place.
    void pauseAnimation();
    void resumeAnimation();

    const std::vector<std::string>& animations() const;
    bool hasAnimation(const std::string& animation) const;
    /// The one that plays or played last; "" before the first.
    const std::string& current() const;
    bool playing() const;
    /// Seconds of one pass at speed 1.
    double duration(const std::string& animation) const;
    /// Kept through play() and stop() until it is set again.
    void setSpeed(float speed);
    float speed() const;

    /// One handler each; a new one, or none, takes the old one's place, also inside a call. Install it before
    /// play() to hear of the start.
    void onMovement(std::function<void(Armature&, Movement, const std::string& animation)> handler);
    void onFrame(std::function<void(Bone&, const std::string& event, int authoredFrame, int frame)> handler);

    /// An unknown bone is logged and stands at the origin.
    Bone& bone(const std::string& name);
    bool hasBone(const std::string& name) const;
    void setShade(Shade shade);

    void animate() override;
};

/// The armature files of the program.
class Armatures {
public:
    /// Loads a file ("Eff/UI/eff_ui_touch/eff_ui_touch.ExportJson") if it is not loaded yet.
    bool load(const std::string& file);
    /// Loads in the background and calls back once, in a later step, on failure too.
    void loadLater(const std::string& file, std::function<void(bool loaded)> done);
    /// Whether an armature of this name is loaded.
    bool exists(const std::string& name) const;
    void purge();
};
