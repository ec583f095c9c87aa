#pragma once
#include "src/monsters/Monster.h"

/// The monsters of a battle, and their clock: it drives the waves, every monster and its traps.
class MonsterManager {
public:
    explicit MonsterManager(Battle& battle);

    /// Begins the first wave. Until then nothing moves.
    void start();
    void pause();
    void resume();

    /// All monsters in the order in which they came, dying ones too: for (Monster& monster : monsters). They
    /// may come and go meanwhile; newcomers are left out.
    class Walk {
    public:
        Walk(const std::vector<Ref<Monster>>& list, size_t at, size_t end)
            : mList(&list), mAt(at), mEnd(end) {
            skip();
        }
        Monster& operator*() const { return *(*mList)[mAt]; }
        Walk& operator++() {
            ++mAt;
            skip();
            return *this;
        }
        bool operator!=(const Walk& other) const { return mAt != other.mAt; }

    private:
        void skip() {
            while (mAt < mEnd && !(*mList)[mAt]) ++mAt;
        }
        const std::vector<Ref<Monster>>* mList;
        size_t mAt, mEnd;
    };
    Walk begin() const { return {mAllMonsters, 0, mAllMonsters.size()}; }
    Walk end() const { return {mAllMonsters, mAllMonsters.size(), mAllMonsters.size()}; }

    /// Sends a monster from a point of a path.
    Monster& spawnMonster(const std::string& id, int path, int point, int hpLevel, double hpRate,
                          bool withFlash);
    /// Puts a monster anywhere on the map, on its way to a point of a path.
    Monster& spawnMonsterWithPosition(const std::string& id, Direction direction, int path, int point,
                                      MapPoint position, int hpLevel, double hpRate);

    bool hasNoMonsters() const { return mBossNumber + mNormalNumber == 0; }
    /// Whether the battle is won: no monster is there, and none will come.
    bool allDead() const;
    /// Ends the battle if it is won; the place is that of the last monster.
    void judgeWin(MapPoint place);

    /// The monster that the player has picked for all towers; the second time it is let go.
    void chooseTarget(Monster& monster);
    void removeMonsterTarget();

    /// Brings the thief of this battle after a long kill streak, by chance.
    void spawnRandBoss(int streak);

    /// Called by the monster itself, once it is gone.
    void removeMonster(Monster& monster);

    /// Effects and treasures on the field, in map points.
    const Ref<Node> mLayer = make<Node>();

    int mBossNumber = 0, mNormalNumber = 0; ///< monsters on the field, dying ones too
    int mSpawnNumber = 0;                   ///< announced, and not hatched yet

private:
    Battle& mBattle;
    std::vector<Ref<Monster>> mAllMonsters; ///< null where one has left during this step
};
