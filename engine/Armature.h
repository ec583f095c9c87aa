#pragma once
#include "engine/ArmatureData.h"
#include "engine/Node.h"
#include "engine/Renderer.h"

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
    Bone(Armature& armature, int index) : mArmature(armature), mIndex(index) {}
    const std::string& name() const;
    /// Now, in the armature's space and in the window.
    Point position() const;
    Point windowPosition() const;
    Point scale() const;
    void setVisible(bool visible) { mVisible = visible; }

    /// Puts a live node (sprite, label, armature ...) in this place of the list, and shows it if `choose`.
    void setDisplay(int index, const Ref<Node>& display, bool choose = true);
    /// The same with a picture; an empty name shows nothing.
    void setSkin(int index, const std::string& frame, bool choose = true);
    void removeDisplay(int index);
    void choose(int index);
    /// The live node in this place, or null.
    Node* display(int index) const;

private:
    friend class Armature;
    /// Carries a live node along with a bone. The armature draws it, between the other bones.
    class Holder : public Node {
    public:
        void visit(Renderer&, const Transform&, float) override {}
        void show(Renderer& renderer, const Transform& armature, float opacity) {
            Node::visit(renderer, armature, opacity);
        }
        void follow(const Transform& bone) { setTransform(bone); }
    };
    struct Display {
        bool authored = false;
        Ref<Frame> skin = nullptr;
        Ref<Holder> holder = nullptr; ///< of a live node
    };
    Transform place() const;
    const Display* shown() const;
    void put(int index, const Display& display);
    void follow();

    Armature& mArmature;
    int mIndex; ///< -1 for one that does not exist
    int mChosen = 0;
    bool mVisible = true;
    std::vector<Display> mDisplays{{.authored = true}};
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

    const std::vector<std::string>& animations() const { return mData->animationNames; }
    bool hasAnimation(const std::string& animation) const { return mData->findAnimation(animation) >= 0; }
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
    void setShade(Shade shade) { mShade = shade; }

    void animate() override;

protected:
    void draw(Renderer& renderer, const Transform& world, Color color) override;

private:
    friend class Bone;
    Bone& boneAt(int index);
    /// The poses of all bones now: a share of the way from one step of the animation to the next.
    struct Moment {
        const Pose *from, *to;
        float share;
        Pose operator[](size_t bone) const;
    };
    Moment now() const;
    /// Whether the animation that played when `run` was told still goes on.
    bool goesOn(uint32_t run) const { return mRun == run && !mStill && onStage() && !paused(); }
    void report(Movement movement);
    void followBones();
    ArmatureData::Animation& animation() const { return mData->animations[mAnimation]; }

    std::string mName;
    std::shared_ptr<ArmatureData> mData;
    size_t mAnimation = 0;
    Units mTime = 0;
    size_t mNextEvent = 0;
    float mSpeed = 1;
    bool mPlayed = false, mPlaying = false, mLoops = false;
    bool mStill = false;   ///< the animation is paused
    bool mCarries = false; ///< live nodes hang on bones
    Shade mShade = Shade::Normal;
    uint32_t mRun = 0; ///< grows with each play and stop
    uint64_t mBorn = 0;
    std::vector<Bone> mBones; ///< made when the first is asked for, the unknown one last
    std::shared_ptr<std::function<void(Armature&, Movement, const std::string&)>> mOnMovement;
    std::shared_ptr<std::function<void(Bone&, const std::string&, int, int)>> mOnFrame;
};

/// The armature files of the program.
class Armatures {
public:
    /// Loads a file ("Eff/UI/eff_ui_touch/eff_ui_touch.ExportJson") if it is not loaded yet. False, and a log
    /// line, when it is missing; a broken one throws and is named.
    bool load(const std::string& file);
    /// Loads in the background and calls back once, in a later step, on failure too. With a window, the
    /// pictures come along.
    void loadLater(const std::string& file, std::function<void(bool loaded)> done);
    /// Whether an armature of this name is loaded.
    bool exists(const std::string& name) const { return mLoaded.contains(name); }
    /// Forgets those that no armature uses, and reads anew those whose files have changed: armatures made
    /// from now on look so. A file that is broken or gone changes nothing.
    void purge();

private:
    friend class Armature;
    void loadPictures(const std::string& file);
    void answer(const std::string& file, bool loaded);
    void keep(const std::string& file, std::shared_ptr<ArmatureData> data);

    struct Loaded {
        std::shared_ptr<ArmatureData> data;
        std::string file, version;
    };
    std::unordered_map<std::string, Loaded> mLoaded;                        ///< by armature name
    std::map<std::string, std::vector<std::function<void(bool)>>> mWaiting; ///< by file
};
