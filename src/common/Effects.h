#pragma once
#include "engine/Armature.h"
#include "engine/Late.h"
#include "engine/Layout.h"
#include "tables/MonsterTables.h"

/// Short animations for hits, bullets, marks, deaths and the like. Whoever gets one adds it where it belongs.

using MovementCallback =
    std::function<void(Armature& effect, Movement movement, const std::string& animation)>;
/// What to do at frame events, by their names.
using FrameHandlers = std::vector<std::pair<std::string, std::function<void()>>>;

/// An effect of the effect table. It sounds by itself.
class EffectArmature : public Armature {
public:
    EffectArmature(const EffectRow& row, FrameHandlers frameHandlers, bool playSound);
    /// Stops the sound that it has started last.
    void stopEffectMusic();

private:
    void handle(const std::string& event);

    const EffectRow& mRow;
    const FrameHandlers mFrameHandlers;
    bool mSilent; ///< by wish, or because it has sounded once
    int mSound = 0;
};

/// Takes the effect away at the end of its first pass.
void removeAtEnd(Armature& effect, Movement movement, const std::string& animation);

/// An effect that already plays: the first that its callback hears of is the end of a pass. Ids of less than
/// two characters stand for no effect. One that sounds in every pass does so without `playSound`, too.
Ref<EffectArmature> createCCSEffect(std::string_view effectId, FrameHandlers frameHandlers = {},
                                    MovementCallback movementCallback = {}, bool playSound = true);
Ref<EffectArmature> createCCSEffectWithPoint(Node& parent, Point position, std::string_view effectId,
                                             FrameHandlers frameHandlers = {},
                                             MovementCallback movementCallback = {}, bool playSound = true);

/// Has the file of an effect loaded before it is needed: now, or by the given function, which may do it
/// later.
void loadingCCSByEffectID(std::string_view effectId,
                          const std::function<void(const std::string& file)>& load = {});

/// The armature of a file, which has the same name.
Ref<Armature> loadArmature(const std::string& file);

/// Plays the first animation of an interface effect in the parent; it goes at the end and tells so.
Ref<Armature> playOnce(Node& parent, const std::string& name, Late<> done = {});

/// Plays an interface effect in the parent, for as long as it lies there.
Ref<Armature> playLoop(Node& parent, const std::string& name, int animation = 0);

/// The death of a unit; it goes by itself.
Ref<Armature> createDieEff(Point position = {}, float scale = 1);

/// The glow of the best items.
Ref<Armature> playEquipEffect();

/// A lock over the parent. When it opens, it tells so and goes.
Ref<Armature> createLockArmature(Node& parent, bool opens, Late<> opened = {});

/// A layout that goes when its timeline calls "onComplete".
Ref<Layout> loadEffect(const std::string& file);
