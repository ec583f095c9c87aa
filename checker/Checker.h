#pragma once
#include "engine/Armature.h"

#include <set>

struct EquipRow;
struct TowerSkillRow;

/// Holds tables, art and maps against each other: whatever names something else must find it. It works on a
/// running engine with the game's data, and plays every animation that it asks for.
class Checker {
public:
    /// The printer gets every line of the report.
    explicit Checker(std::function<void(const std::string&)> print);

    /// Walks through everything. The first broken rule of the tables ends the walk.
    void run();
    /// Whether animations still play, whose events are reported at their end.
    bool isPlaying() const { return mPlaying > 0; }
    /// What the report complains about.
    const std::vector<std::string>& complaints() const { return mComplaints; }

    void checkInteractions();
    void checkMonsters();
    void checkEffects();
    void checkZones();
    void checkObstacles();
    void checkTools();
    void checkBonds();
    void checkTowers();
    void checkEquipment();
    void checkLevels();
    /// The roads of a map and what stands beside them.
    void checkMap(int level);
    /// What nothing of the above asks for, but battles need.
    void checkBattles();
    void checkNames();
    /// The font has all that tables say, and all that names of players may be made of.
    void checkSigns();

private:
    /// What a piece of equipment shows and lets its hero do.
    void checkWeapon(const EquipRow& piece);
    void checkBullet(const EquipRow& piece);
    void checkSkill(const TowerSkillRow& skill, int type);

    void log(const std::string& line);
    void complain(const std::string& line);
    /// Ends the walk with the message unless the rule holds.
    void must(bool holds, const std::string& message) const;
    void mustBeEffect(const std::string& id, const std::string& message) const;

    Ref<Armature> build(const std::string& file, const std::string& name);
    void play(Armature& armature, const std::string& animation);
    void showFrame(const std::string& name);
    /// Plays an animation, or the first one, on the scene and complains at its end if an event is missing. A
    /// strict check also names events too many.
    void checkEvents(const Ref<Armature>& armature, const std::string& animation,
                     std::vector<std::string> expected, const std::string& head);

    std::function<void(const std::string&)> mPrint;
    std::vector<std::string> mComplaints;
    std::set<std::string> mHits, mSpawns; ///< effects that must tell when they hit, or when something comes
    std::string mFigure;                  ///< the one that was built last
    std::map<int, Ref<Armature>> mTowers; ///< by type
    int mPlaying = 0;                     ///< checks of events that still go on
};
