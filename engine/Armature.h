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
    /// The same with a picture, its centre on the bone; an empty name shows nothing.
    void setSkin(int index, const std::string& frame, bool choose = true);
    void removeDisplay(int index);
    void choose(int index);
    /// The live node in this place, or null.
    Node* display(int index) const;

private:
    friend class Armature;
    struct Display {
        int index;
        Ref<Frame> skin;
        Ref<Node> holder; ///< of a live node; follows the bone
    };
    Bone(Armature& armature, int number) : mArmature(&armature), mNumber(number) {}
    const Display* find(int index) const;
    void put(Display display, bool choose);
    void showChosen();

    Armature* mArmature;
    int mNumber; ///< among the bones of the data; -1 for the one that stands in for unknown ones
    int mChosen = 0;
    bool mVisible = true;
    std::vector<Display> mDisplays; ///< without number 0 as long as it is the authored picture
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
    void pauseAnimation() { mHeld = true; }
    void resumeAnimation() { mHeld = false; }

    const std::vector<std::string>& animations() const;
    bool hasAnimation(const std::string& animation) const;
    /// The one that plays or played last; "" before the first.
    const std::string& current() const;
    bool playing() const { return mPlaying; }
    /// Seconds of one pass at speed 1.
    double duration(const std::string& animation) const;
    /// Kept through play() and stop() until it is set again.
    void setSpeed(float speed) { mSpeed = std::max(speed, 0.f); }
    float speed() const { return mSpeed; }

    /// One handler each; a new one, or none, takes the old one's place, also inside a call. Install it before
    /// play() to hear of the start.
    void onMovement(std::function<void(Armature&, Movement, const std::string& animation)> handler);
    void onFrame(std::function<void(Bone&, const std::string& event, int authoredFrame, int frame)> handler);

    /// An unknown bone is logged and stands at the origin.
    Bone& bone(const std::string& name);
    bool hasBone(const std::string& name) const;
    void setShade(Shade shade) { mShade = shade; }

    void animate() override;

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    friend class Bone;
    int indexOf(const std::string& animation) const;
    Transform placeOf(const Bone& bone) const;
    void report(Movement movement);
    void placeDisplays();

    std::shared_ptr<const ArmatureData> mData;
    std::vector<Bone> mBones;
    std::unique_ptr<Bone> mUnknownBone;
    std::function<void(Armature&, Movement, const std::string&)> mOnMovement;
    std::function<void(Bone&, const std::string&, int, int)> mOnFrame;
    size_t mAnimation = 0;
    double mFrame = 0;
    size_t mNextEvent = 0; ///< of this pass
    float mSpeed = 1;
    bool mStarted = false, mPlaying = false, mLoops = false, mHeld = false, mHasDisplays = false;
    Shade mShade = Shade::Normal;
    uint32_t mRun = 0;  ///< grows with every play() and stop()
    uint64_t mStep = 0; ///< of the last play()
};

/// The armature files of the program. Each is read once and shared by all armatures of its name, which is the
/// file's name.
class Armatures {
public:
    /// Loads a file ("Eff/UI/eff_ui_touch/eff_ui_touch.ExportJson") if it is not loaded yet, and the atlases
    /// that it names.
    bool load(const std::string& file);
    /// Loads in the background and calls back once, in a later step, on failure too.
    void loadLater(const std::string& file, std::function<void(bool loaded)> done);
    /// Whether an armature of this name is loaded.
    bool exists(const std::string& name) const;
    /// Forgets what no armature uses. One that is asked for again is loaded again.
    void purge();

    /// What the file of this name holds, for checks; null when it has never been loaded.
    std::shared_ptr<const ArmatureData> find(const std::string& name);

private:
    struct File {
        std::string path; ///< as it was asked for
        std::shared_ptr<const ArmatureData> data;
    };
    std::unordered_map<std::string, File> mFiles;
    std::map<std::string, std::vector<std::function<void(bool)>>> mWaiting;
};
