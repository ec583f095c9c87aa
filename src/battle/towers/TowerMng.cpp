#include "src/battle/towers/TowerMng.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/Battle.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/common/Global.h"
#include "tables/LevelMap.h"

void TowerMng::load(const TowerHost::Load& armature, const TowerHost::Load& atlas) {
    for (const char* effect : {"eff_Pattem", "eff_Tower_Upgrade"}) loadingCCSByEffectID(effect, armature);
    for (const TowerRecord* tower : account().player.getMainTowerTeam())
        TowerHost::loadArt(*tower, armature, atlas);
}

TowerMng::TowerMng(Battle& battle) : mBattle(battle), mGold(battle.gold) {
    // Whatever the way into the battle has not loaded yet.
    load([](const std::string& file) { engine().armatures.load(file); },
         [](const std::string& file) { engine().frames.load(file); });
    battle.under->add(layer, Global::UNDER_ZORDER_TOWER);
    layer->onUpdate([this](double) {
        if (std::exchange(mGold, mBattle.gold) != mBattle.gold) judgeCanUpgrade();
    });
}

Tower& TowerMng::createTower(const TowerRecord& record, Grid& grid, int level) {
    const auto tower = make<Tower>(mBattle, record, grid, level);
    layer->add(tower->node, MAP_ROWS - grid.gridY); // lower ones in front
    towers.push_back(tower);
    grid.setTower(tower.get());
    engine().audio.playEffect("music/Tower_S_Land.mp3");
    if (mBattle.fever->isRunning()) mBattle.fever->show(*tower);
    ++account().game.tower(record.csv->ID).build_count;
    judgeCanUpgrade();
    return *tower;
}

Tower* TowerMng::nearest(MapPoint place) const {
    const auto way = [=](const Ref<Tower>& tower) { return distance(tower->getPosition(), place); };
    const auto found = std::ranges::min_element(towers, {}, way);
    return found == towers.end() ? nullptr : found->get();
}

void TowerMng::removeTower(Tower& tower) { std::erase(towers, Ref(&tower)); }

void TowerMng::addPowerToTowers(double percent, std::optional<AttackType> type, const std::string& hitEffect,
                                const std::optional<Beam>& beam) {
    for (const auto& tower : towers) {
        if (!tower->isFullyRaised() || (type && tower->csv().AtkType != *type)) continue;
        const auto give = [=] {
            if (!tower->alive()) return;
            tower->increasePowerWithBar(percent / 100 * Tower::MAX_POWER);
            tower->display.playEffect(hitEffect);
        };
        if (!beam) {
            give();
            continue;
        }
        mBattle.bullets->drawLine(beam->effect, beam->from, tower->getArmaturePosition(), beam->seconds,
                                  give);
    }
}

void TowerMng::pause() {
    for (const auto& tower : towers) tower->display.armature().pauseAnimation();
}

void TowerMng::resume() {
    for (const auto& tower : towers) tower->display.armature().resumeAnimation();
}

void TowerMng::gameOverClear(bool won) {
    for (const auto& tower : towers) tower->gameOverClear(won);
}

void TowerMng::judgeCanUpgrade() {
    for (const auto& tower : towers)
        tower->showCanUpgrade(!tower->isFullyRaised()
                              && (mFreeUpgrades || mBattle.gold >= tower->getUpgradePrice()));
}

void TowerMng::showFreeUpgrades(bool free) {
    mFreeUpgrades = free;
    judgeCanUpgrade();
}

void TowerMng::speak(const std::string& sound) {
    constexpr int SILENCE = 1;
    constexpr double SILENCE_SECONDS = 2;
    if (layer->isRunning(SILENCE)) return;
    layer->run(delay(SILENCE_SECONDS), SILENCE);
    engine().audio.playEffect(sound);
}

bool TowerMng::judgeMonsterCanAttack(const Monster& monster, bool flying, int towerType) {
    const MonsterStats& stats = monster.stats();
    if ((stats.mIsBurrowed || stats.mIsHidden) && !tables().Restrain.find({monster.csv.FanYin, towerType}))
        return false;
    return monster.alive() && (flying || (stats.mIsFlight != FlightType::Flying && !monster.isBouncing()));
}

Monster* TowerMng::findAnotherMonsterToAttack(Point place, bool flying) const {
    for (Monster& monster : *mBattle.monsters)
        if (judgeMonsterCanAttack(monster, flying) && distance(monster.getArmaturePosition(), place) < CELL)
            return &monster;
    return nullptr;
}

void TowerMng::judgeWhetherSilent(Monster& monster) {
    for (const auto& tower : towers)
        if (tower->getLevel() >= 2 && !tower->isTaken() && !tower->getTransfiguration()
            && tower->kind->judgeTriggerSkill(monster))
            return;
}
