#pragma once
#include "src/battle/monsters/PathWalk.h"
#include "src/battle/monsters/SkillTargets.h"
#include "tables/MonsterTables.h"

class Battle;
class Block;
class Monster;
class Tower;

/// Something that a monster can do, and the seconds until it may do it again.
struct SkillSlot {
    const MonsterSkillRow* mSkillCsv;
    double mCoolDown;
};

/// Sets a skill in motion; false when it cannot be used now. done() is called when it is over, complete or
/// not.
bool useMonsterSkill(Monster& monster, const MonsterSkillRow& row, const std::function<void()>& done = {});

/// A skill in use: a wind-up, then a cast, in which a frame of the caster's body or of an effect on it gives
/// it to the targets. The caster holds it until the cast is over, and all that is still on its way to a
/// target does, too; a tower that it has chosen is no target for others as long as it lives.
class MonsterSkill : public Object {
public:
    MonsterSkill(Monster& caster, const MonsterSkillRow& row, Targets targets, std::function<void()> done);

    void begin();
    /// Every step until the cast is over.
    void update(double seconds);
    /// Nothing of it follows but what has left the caster already.
    void breakOff();
    /// Whether the body must not be given another animation now.
    bool isCasting() const { return mStage == Stage::Cast && mRow.CasterType != SkillCaster::OneCaster; }

private:
    enum class Stage { WindUp, Cast, Over };
    Direction facing() const;
    void cast();
    void castAt(size_t target);
    void playCast(std::function<void()> strike, std::function<void()> end);
    void letGo();
    void finish();
    void showStatus();

    void strikeAll();
    void strike(const Targets& targets);
    void deliver(const Targets& targets);
    void reach(Target& target);
    void give(Tower& tower);
    void takeAway(Tower& tower);
    void eat(Tower& tower);
    void eat(Block& block);
    void swallow(Node& body, std::function<void()> done);

    struct Placement {
        MapPoint place;
        int point;
        Direction direction;
    };
    std::vector<Placement> placements() const;
    void summon(const Placement& at);
    void split();

    Battle& mBattle;
    const Weak<Monster> mCaster;
    const int mGiver; ///< UUID of the caster
    const MonsterSkillRow& mRow;
    const MapPoint mPlace;      ///< where it began, and what distances are measured from
    const Direction mDirection; ///< the way that the caster walked
    Targets mTargets;
    const std::function<void()> mDone;
    Stage mStage = Stage::WindUp;
    double mLeft;         ///< seconds of the wind-up
    bool mStands = false; ///< the caster stands still for it
    int mAnimation = 0;   ///< of the cast
};
