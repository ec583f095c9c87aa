#include "src/battle/Battle.h"

#include "engine/Shapes.h"
#include "src/battle/BackgroundLayer.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/Control.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/GameMap.h"
#include "src/battle/GameScene.h"
#include "src/battle/SkillControl.h"
#include "src/battle/TouchLayer.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/extras/Condition.h"
#include "src/battle/extras/DieCountDown.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/Kills.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/extras/SerialKill.h"
#include "src/battle/extras/SerialKillBonus.h"
#include "src/battle/extras/ToolManager.h"
#include "src/battle/gifts/KillBonusItemFactor.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/NormalDrop.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/monsters/WaveDelegate.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/battle/towers/TowerSell.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "tables/Tables.h"

namespace {
/// The evening light of hard levels: a shadow that falls from the upper edge, and tints below the field,
/// below the towers and above the monsters.
struct Tint {
    Color shadow, ground, field, all;
};
const std::map<std::string, Tint> TINTS = {
    {"1", {{60, 25, 24, 140}, {198, 201, 247}, {183, 182, 219}, {179, 190, 218}}},
    {"2", {{24, 52, 60, 140}, {177, 187, 220}, {178, 177, 216}, {177, 189, 213}}},
    {"3", {{48, 24, 60, 140}, {163, 175, 211}, {199, 199, 229}, {174, 186, 211}}},
};
}

Battle::Battle(const BattleEntry& from, bool forPreview)
    : entry(from), level(tables().TollgateScv.at(from.level)), preview(forPreview),
      random(uint64_t(from.germ)) {
    under->setPosition(MapPoint::mapOrigin());
    under->setSize(engine().window());
    top->add(ui, 100);
    ui->setTouchEnabled(false);
    ui->setTouch({.began =
                      [this](const Touch& tap) {
                          if (isOver()) drops->collect(MapPoint::fromWindow(tap.at));
                          engine().audio.playEffect("music/Common_S_Clik.mp3");
                          return Claim::Take;
                      },
                  .covers = true});
    gold = level.InitGold;

    // The order matters: parts use those made before them.
    if (!preview) {
        bullets = std::make_unique<BulletLayer>();
        bullets->layer->setPosition(Point{} - MapPoint::mapOrigin());
        under->add(bullets->layer, 1000);
    }
    blocks = std::make_unique<BlockMng>(*this);
    map = std::make_unique<GameMap>(*this);
    background = std::make_unique<BackgroundLayer>(*this);
    terminal = std::make_unique<TerminalMng>(*this);
    if (!preview) {
        monsters = std::make_unique<MonsterManager>(*this);
        drops = std::make_unique<NormalDrop>(*this);
        hud = std::make_unique<GameBattleMain>(*this);
        kills = std::make_unique<Kills>(*this);
        fever = std::make_unique<Fever>(*this);
        streak = std::make_unique<SerialKill>(*this);
        awards = std::make_unique<SerialKillBonus>(*this);
        tools = std::make_unique<ToolManager>(*this);
        gifts = std::make_unique<KillBonusItemFactor>(*this);
        focus = std::make_unique<Focus>(*this);
        towers = std::make_unique<TowerMng>(*this);
        mission = std::make_unique<Mission>(*this, level);
        clock = std::make_unique<DieCountDown>(*this);
        condition = std::make_unique<Condition>(*this);
    }
    waves = WaveDelegate::create(*this);
    map->initBlock();
    if (!preview) {
        skills = std::make_unique<SkillControl>(*this);
        touch = std::make_unique<TouchLayer>(*this);
        towerSell = std::make_unique<TowerSell>(*this);
        towerSelect = std::make_unique<TowerSelect>(*this);
        control = std::make_unique<Control>(*ui, this);
    }

    root->add(background->layer, -2);
    root->add(under);
    root->add(top, 2);
    if (isHard()) tint();
    if (!preview) changeStatus(BattleStatus::Prepare);
}

Battle::~Battle() {
    root->remove();
    if (!monsters) return;
    for (Monster& monster : *monsters) monster.mSkill = nullptr; // it holds its targets, often the caster
}

void Battle::tint() {
    const auto found = TINTS.find(level.MapID);
    if (found == TINTS.end()) throw std::runtime_error(text("Color Config not Exist:", level.MapID));
    const Tint& tint = found->second;

    // As large as the picture of the ground, which is larger than some windows.
    const Size size = Global::resSize, window = engine().window();
    const Point corner{(window.width - size.width) / 2, (window.height - size.height) / 2};
    const auto shadow = make<ColorLayer>(WHITE, Size{size.width, 162.5f});
    shadow->setGradient(tint.shadow, {tint.shadow.r, tint.shadow.g, tint.shadow.b, 0});
    shadow->setPosition(corner.x, window.height - 162.5f);
    root->add(shadow, -1);

    const auto multiply = [&](Node& parent, Color color, double z, Point place) {
        const auto layer = make<ColorLayer>(color, size);
        layer->setBlend(Blend::Multiply);
        layer->setPosition(place);
        parent.add(layer, z);
    };
    multiply(*root, tint.ground, -1, corner);
    multiply(*under, tint.field, Global::UNDER_ZORDER_TOWER - 1, corner - MapPoint::mapOrigin());
    multiply(*under, tint.all, Global::UNDER_ZORDER_TERMINAL, corner - MapPoint::mapOrigin());

    const auto lights = loadArmature("Eff/All/eff_life_night/eff_life_night.ExportJson");
    lights->setPosition(Point{window.width / 2, window.height / 2} - MapPoint::mapOrigin());
    lights->play(0);
    under->add(lights, Global::UNDER_ZORDER_TERMINAL);
}

bool Battle::changeStatus(BattleStatus status) {
    switch (status) {
    case BattleStatus::Prepare: break;
    case BattleStatus::Start:
        if (mStatus != BattleStatus::Prepare && !isPause())
            throw std::logic_error("a battle that runs or is over cannot start");
        break;
    case BattleStatus::Pause:
        if (!isPlaying()) return false;
        break;
    case BattleStatus::Over:
        if (isOver()) return false;
        break;
    }
    mStatus = status;
    ui->setTouchEnabled((isPause() && isShowMonster) || isOver());
    return true;
}

void Battle::countDown() {
    std::map<int, Point> free;
    for (const Grid& grid : map->grids())
        if (grid.type == GridType::Build) free[grid.getID()] = grid.getPosition().inWindow();
    showCanSelectGrid(*top, free);
    ui->setTouchEnabled(true); // heroes are called once it runs
    showCountdown(*ui, [this] { startGame(); });
}

void Battle::startGame() {
    changeStatus(BattleStatus::Start);
    for (const Grid& grid : map->grids()) hideCanSelectGrid(*top, grid.getID());
    monsters->start();
    hud->startGame();
    if (scene && engine().device.isAway()) scene->menu()->open();
}

bool Battle::stopField() {
    if (!changeStatus(BattleStatus::Pause)) return false;
    touch->drop();
    bullets->pause();
    towers->pause();
    monsters->pause();
    return true;
}

bool Battle::moveField() {
    // The battle may have ended while a card or a lesson held it.
    if (!isPause()) return false;
    changeStatus(BattleStatus::Start);
    monsters->resume();
    bullets->resume();
    towers->resume();
    return true;
}

bool Battle::gamePause() {
    if (!stopField()) return false;
    hud->display->pauseTree();
    gifts->layer->pauseTree();
    // A lesson may have asked the player to choose from the build menu.
    if (!isShowMonster && towerSelect->isOpened()) return true;
    towerSell->hideTowerSell();
    towerSelect->hideTowerSelect();
    return true;
}

bool Battle::gameResume() {
    hud->display->resumeTree(); // also after the battle
    gifts->layer->resumeTree();
    return moveField();
}

bool Battle::guildPause() {
    if (!isPlaying()) return false;
    isShowMonster = false;
    return stopField();
}

bool Battle::guildResume() {
    isShowMonster = true;
    return moveField();
}

void Battle::gameOver(bool win, std::optional<MapPoint> place) {
    if (!changeStatus(BattleStatus::Over)) return;
    touch->drop();
    towerSell->hideTowerSell();
    towerSelect->hideTowerSelect();
    gifts->clear();
    tools->end();
    fever->end();
    streak->reset();
    awards->reset();
    towers->gameOverClear(win);
    monsters->pause();
    if (win) terminal->play("Run_");
    if (scene) scene->flow.gameOver(win, place);
}
