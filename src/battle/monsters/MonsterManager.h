#pragma once
#include "src/battle/monsters/Monster.h"

/// The monsters of a battle, and their clock: every step of it drives the waves and each monster, and asks
/// whether the battle is decided.
class MonsterManager {
public:
    explicit MonsterManager(Battle& battle);

    /// Begins with the first wave. Until then nothing moves.
    void start();
    void pause();
    void resume();
    bool isPaused() const { return mPaused; }

    /// All monsters in the order in which they came, dying ones too: for (Monster& monster : monsters). Any
    /// may go meanwhile; those that come are left out.
    class Walk {
    public:
        Walk(const std::vector<Ref<Monster>>& list, size_t at) : mList(list), mAt(at), mEnd(list.size()) {
            skip();
        }
        Monster& operator*() const { return *mList[mAt]; }
        Walk& operator++() {
            ++mAt;
            skip();
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return mAt == mEnd; }

    private:
        void skip() {
            while (mAt < mEnd && !mList[mAt]) ++mAt;
        }
        const std::vector<Ref<Monster>>& mList;
        size_t mAt, mEnd;
    };
    Walk begin() const { return {mAllMonsters, 0}; }
    std::default_sentinel_t end() const { return {}; }

    /// Sends a monster from a point of a path, with a flash if wanted.
    Monster& spawnMonster(const std::string& id, int path, int point, const Vigour& vigour, bool withFlash);
    /// Puts a monster anywhere on the map, on its way to a point of a path.
    Monster& spawnMonsterWithPosition(const std::string& id, Direction direction, int path, int point,
                                      MapPoint position, const Vigour& vigour);

    /// Called by the monster itself, once it is gone.
    void removeMonster(Monster& monster, bool killed);

    bool hasNoMonsters() const { return mBossNumber + mNormalNumber == 0; }
    /// Whether none is there and none will come.
    bool allDead() const;

    /// After a long kill streak the thief of this battle may come.
    void spawnRandBoss(int streak);

    /// What a tool slows all monsters with, while it runs: newcomers get it too, and the clock of monsters
    /// and waves goes slower by as much.
    std::optional<Status> mSlowTool;

    const MonsterLayers layers;
    /// Effects and treasures among the monsters, in map points.
    const Ref<Node> mLayer = make<Node>();
    int mBossNumber = 0, mNormalNumber = 0; ///< on the field, dying ones too
    int mSpawnNumber = 0;                   ///< announced, but not hatched yet
    MapPoint mLastPlace;                    ///< where a monster left or a castle fell last

private:
    void update(double seconds);
    Monster& add(const std::string& id, int path, int point, const Vigour& vigour);
    void begin(Monster& monster, bool withFlash);
    void watchThief();
    void openPortal(const Monster& thief);
    void closePortal();

    Battle& mBattle;
    std::vector<Ref<Monster>> mAllMonsters; ///< null where one has left since the last update
    bool mPaused = false;

    std::string mRandomBoss;  ///< the thief that may still come
    Vigour mLastVigour{1, 1}; ///< of the monster that was sent last
    Weak<Monster> mThief;
    Ref<Armature> mPortal;
};
