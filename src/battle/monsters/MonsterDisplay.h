#pragma once
#include "src/battle/BodyMotions.h"
#include "src/battle/HpBar.h"
#include "src/battle/monsters/PathWalk.h"
#include "src/common/Effects.h"

class Monster;

/// The layers that all monsters of a battle share: every shadow lies under every body, and every life bar
/// over every effect.
struct MonsterLayers {
    explicit MonsterLayers(Node& under);
    Ref<Node> shadows, backEffects, bodies, frontEffects, bars;
};

/// From the feet of a monster's figure to the top of its head. The box of a large one, whose middle is what
/// towers must reach, ends lower.
float heightOf(Armature& figure);

enum class OverheadMark { None, Slowed, Bleeding };

/// What is seen of a monster: its shadow, body and life bar, and the effects on it. It only shows what the
/// monster decides, but the frames of its body's animations decide when things happen. Once the monster has
/// left the field, nothing is shown any more, whoever asks for it.
class MonsterDisplay : public Object {
public:
    MonsterDisplay(Monster& monster, const MonsterLayers& layers);

    /// Takes it off the map; who is killed bursts. Hits and the like still play to their end.
    void detach(bool killed);
    /// The sound of its death, and a cloud where it stood.
    void showDeath(MapPoint place, bool cloud) const;

    Armature& getArmature() const { return *mBody; }
    HpBar& getHpBar() const { return *mBar; }
    /// The middle of its body.
    MapPoint getPosition() const;
    /// Its picture, in the window.
    Rect getRect() const;
    Point getBonePosition(const std::string& bone) const { return mBody->bone(bone).windowPosition(); }

    void setPosition(MapPoint place);
    void setHp(double fraction) { mBar->setHp(float(fraction)); }
    void hide();
    void changeColor(Color color) { tint(Shade::Overlay, color); }
    void resetColor() { tint(Shade::Normal, WHITE); }
    /// Bluish, with ice at its feet.
    void chill(bool on);

    // --- Body ------------------------------------------------------------------------------------------

    /// Plays an animation of the body towards a direction, or without one. No name means the walk, which goes
    /// on if it plays already. It calls back at the end, and at the end of each pass of a looping one, and
    /// once at its "onEffect" frame, unless another animation takes its place before. One that the art lacks
    /// is over in the next step.
    void playAnimation(const std::string& name, Direction direction, std::function<void()> onEnd = {},
                       std::function<void()> onEffect = {});
    /// The same for one during which the monster stands.
    void playStanding(const std::string& name, std::function<void()> onEnd);
    /// Whether it stands for its animation: from an "onStopBegin" frame to "onStopEnd", or all the time.
    bool stands() const { return mStands; }
    /// The number of the animation that plays or played last; each gets a new one.
    int animation() const { return mAnimation; }
    void pauseAnimation() { mBody->pauseAnimation(); }
    /// Goes on, unless a status holds the monster.
    void resumeAnimation();
    /// The next walk begins anew.
    void stopAnimation() { mFinished = true; }
    /// Upkeep of every step. The walk plays as fast as the monster goes.
    void updateAnimationSpeedScale(double seconds, double speed);

    /// Another figure, or a small animal, takes the place of the body.
    void setMorph(bool on, const std::string& effect = "");
    /// Above its head there is one mark at a time.
    void showMark(OverheadMark mark);

    // --- Motions ---------------------------------------------------------------------------------------

    /// Up and down again, with all that is on it.
    void toss(float height, double hold, bool flip, std::function<void()> onEnd);
    /// Shakes until the answer is called.
    std::function<void()> shake() { return shakeBody(*mBody); }
    void moveBy(Point way);
    void squash(bool on);
    /// Red for a moment.
    void blush();
    /// It crouches, and straightens with this opacity.
    void fade(int opacity);
    /// Who hides the face of a hero lets him shine through.
    void seeThrough();
    /// It has been hit: it starts and pales for a moment.
    void flinch();
    /// Off to the left (-1) or right (1).
    void killFly(int direction, std::function<void()> onEnd);
    /// High up and to the right, far off the map.
    void throwOff(std::function<void()> onEnd);
    /// Up, and down into a hole at this place.
    void sink(MapPoint hole, std::function<void()> onEnd);

    // --- Effects ---------------------------------------------------------------------------------------

    /// An effect of the effect table; it takes the place of the same one. It calls back at its "onEffect"
    /// frame.
    void attachCCSEffect(const std::string& effect, std::function<void()> onEffect = {});
    void detachCCSEffect(const std::string& effect);
    /// An armature of a file, once at a time; it goes at the end of its first pass.
    void attachCCSEffectEx(const std::string& file, float scale);
    void pauseEffectAnimation();
    void resumeEffectAnimation();

    /// A small layout over the middle of the body, one for each key; it may show a number.
    void attachCCBEffect(const std::string& layout, const std::string& key,
                         std::optional<double> number = {});
    void detachCCBEffect(const std::string& key);

private:
    struct Effect {
        const EffectRow* row;
        Weak<EffectArmature> node; ///< the layer holds it, and it may outlive the rest
        double left;               ///< seconds, of a lasting one
    };
    Node& shape() const { return mMorph ? *mMorph : *mBody; }
    const MonsterFacing& facing(Direction direction) const;
    bool turn(Direction direction);
    void face(float x, float y);
    void face(const EffectRow& row, EffectArmature& effect) const;
    void placeEffects();
    Point attachPoint(const EffectRow& row) const;
    void removeEffect(const EffectRow& row);
    void sweep();
    void tint(Shade shade, Color color);
    void burst();
    /// Only its body flies; nothing of it stays on the road.
    void flyOff(Point over, Point to, std::function<void()> onEnd);
    void onFrame(const std::string& event);
    void playSound() const;

    Monster* mMonster; ///< null once detached
    const MonsterRow& mRow;
    const MonsterLayers& mLayers;
    const float mScale;
    float mHeight = mScale; ///< scale of the body; half as much while it is squashed
    const double mGait;     ///< nobody marches in step
    Ref<Layout> mShadow;
    Ref<Armature> mBody;
    float mTop = 0; ///< of its head, above its feet
    Ref<HpBar> mBar;
    Ref<Node> mMorph;
    Ref<Armature> mMark;
    Direction mDirection = Direction::None;
    int mAnimation = 0;
    bool mFinished = true;           ///< the last animation of the body is over
    std::function<void()> mOnEffect; ///< of the animation that plays
    bool mStands = false;
    bool mTinted = false; ///< by a status or an aim
    double mFlinch = 0;   ///< seconds left
    double mCrouch = 0;   ///< seconds left
    int mOpacity = 255;   ///< where it hides nobody
    bool mHidesHero = false;
    std::vector<Effect> mEffects;
    std::map<std::string, Weak<Armature>> mExtras; ///< by file
    std::map<std::string, Weak<Layout>> mOverlays; ///< by key
};
