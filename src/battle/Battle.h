#pragma once
#include "src/battle/Focus.h"
#include "tables/LevelTables.h"

class BackgroundLayer;
class BlockMng;
class BulletLayer;
class Condition;
class Control;
class DieCountDown;
class Fever;
class GameBattleMain;
class GameMap;
class GameScene;
class KillBonusItemFactor;
class Kills;
class Mission;
class MonsterManager;
class NormalDrop;
class SerialKill;
class SerialKillBonus;
class SkillControl;
class TerminalMng;
class ToolManager;
class TouchLayer;
class TowerMng;
class TowerSelect;
class TowerSell;
class WaveDelegate;

/// All that a battle is built from. For the same account, in a fresh run, the same entry and the
/// same touches give the same battle.
struct BattleEntry {
    int level = 1;
    int64_t germ = 0;      ///< seed of the drops, and of the battle's own random numbers
    int cnt = 0;           ///< boxes that fall at the win; endless: most boxes of the run
    std::string bt = {};   ///< monster that comes as a bonus, or none
    double hurtFactor = 1; ///< on the damage of teams that are too weak
    uint64_t rand_val = 0; ///< endless: where the sequence of drops begins
    double hpLevel = 0;    ///< endless: level of the obstacles
};

enum class BattleStatus { Prepare = 1, Start, Pause, Over };

/// One battle: it owns all its parts, which reach each other through it. A restart builds another one from a
/// new entry, so nothing is ever set back by hand.
///
/// Parts are made in a fixed order and may use those made before them; a preview of the map lacks all that
/// only a fight needs. What lives shorter than the battle (monsters, towers, obstacles, effects) is known by
/// Weak.
class Battle : public Object {
public:
    /// A preview is the map of the level as it stands before the fight.
    explicit Battle(const BattleEntry& entry, bool preview = false);

    const BattleEntry entry;
    const TollgateRow& level;
    const bool preview;
    Random random; ///< for all rules; what is only seen draws from engine().looks

    // --- Kind of the level -----------------------------------------------------------------------------

    bool isHard() const { return isHardLevel(level.ID); }
    bool isInfinite() const { return isEndlessLevel(level.ID); }
    bool isSpecial() const { return isEventLevel(level.ID); }
    /// Normal and hard levels are played for stars.
    bool hasStars() const { return !isInfinite() && !isSpecial(); }
    bool isCastle() const { return level.Classification == TollgateType::Castle && !isInfinite(); }
    /// The goal walks along path 1.
    bool isOnionGirl() const { return level.Classification == TollgateType::CastleAndOniongrid; }
    /// Where the paths begin.
    bool hasFortresses() const { return isCastle() || isOnionGirl() || isInfinite(); }
    bool isRunLoop() const { return level.Classification == TollgateType::Time; }
    /// Whether a clock runs down.
    bool isDieCountDown() const { return isRunLoop() || isCastle(); }

    // --- Status ----------------------------------------------------------------------------------------

    BattleStatus status() const { return mStatus; }
    bool isPlaying() const { return mStatus == BattleStatus::Start; }
    bool isPause() const { return mStatus == BattleStatus::Pause; }
    bool isOver() const { return mStatus == BattleStatus::Over; }
    /// The only way to another status. Refused, it changes nothing, and neither may the caller.
    bool changeStatus(BattleStatus status);

    /// Counts down on the screen, then starts.
    void countDown();
    void startGame();

    /// Stops and continues the fight; false when there was nothing to stop or to continue.
    bool gamePause();
    bool gameResume();
    /// The same for a lesson: the heads-up display goes on, and the field takes touches.
    bool guildPause();
    bool guildResume();
    /// False while a lesson holds the monsters back.
    bool isShowMonster = true;
    /// Whether the player can use traps and levers: while it runs, or for a lesson.
    bool takesOrders() const { return isPlaying() || !isShowMonster; }

    /// Ends the battle; only the first call counts. Boxes fall where the last monster was.
    void gameOver(bool win, std::optional<MapPoint> place = {});

    // --- Time ------------------------------------------------------------------------------------------

    /// Calls back every so many seconds until the battle ends, whatever its status: ask isPlaying() where it
    /// matters. Only the pause menu stops it.
    Interval every(double seconds, std::function<void(double seconds)> callback) {
        return root->every(seconds, std::move(callback));
    }

    // --- Layers ----------------------------------------------------------------------------------------

    /// All that is seen of the battle.
    const Ref<Node> root = make<Node>();
    /// The field, in map points. Each part hangs its own layer here, at its place (Global::UNDER_ZORDER_...).
    const Ref<Node> under = make<Node>();
    /// Above the field, in window points: the heads-up display at 3, falling gifts at 10, `ui` at 100.
    const Ref<Node> top = makeLayer();
    /// Menus, panels and markers, in window points. It keeps touches from all below while the battle counts
    /// down or stands still, unless a lesson waits for one; boxes can be collected after the end.
    const Ref<Node> ui = makeLayer();

    /// The scene around it; null where there is only the field.
    GameScene* scene = nullptr;

    // --- What the parts share --------------------------------------------------------------------------

    int gold = 0;  ///< the heads-up display shows it
    int score = 0; ///< shown there, too

    // --- Parts, in the order in which they are made ----------------------------------------------------

    std::unique_ptr<BulletLayer> bullets;
    std::unique_ptr<BlockMng> blocks;
    std::unique_ptr<GameMap> map;
    std::unique_ptr<BackgroundLayer> background;
    std::unique_ptr<TerminalMng> terminal;
    std::unique_ptr<MonsterManager> monsters;
    std::unique_ptr<NormalDrop> drops;
    std::unique_ptr<GameBattleMain> hud;
    std::unique_ptr<Kills> kills; ///< told of every one
    std::unique_ptr<Fever> fever;
    std::unique_ptr<SerialKill> streak;
    std::unique_ptr<SerialKillBonus> awards;
    std::unique_ptr<ToolManager> tools;
    std::unique_ptr<KillBonusItemFactor> gifts;
    std::unique_ptr<Focus> focus; ///< whom all towers strike first
    std::unique_ptr<TowerMng> towers;
    std::unique_ptr<Mission> mission;
    std::unique_ptr<DieCountDown> clock;
    std::unique_ptr<Condition> condition; ///< shows the mission
    std::unique_ptr<WaveDelegate> waves;
    std::unique_ptr<SkillControl> skills;
    std::unique_ptr<TouchLayer> touch;
    std::unique_ptr<TowerSell> towerSell;
    std::unique_ptr<TowerSelect> towerSelect;
    std::unique_ptr<Control> control;

private:
    ~Battle() override;
    void tint();
    bool stopField();
    bool moveField();

    BattleStatus mStatus = BattleStatus::Over;
};
