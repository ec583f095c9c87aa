#include "src/battle/monsters/TerminalMng.h"

#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/Shapes.h"
#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Mission.h"
#include "src/battle/extras/SerialKill.h"
#include "src/battle/extras/SerialKillBonus.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"

TerminalMng::TerminalMng(Battle& battle) : HP(battle.level.runOut), mBattle(battle) {
    for (int path = 1; path <= battle.map->getPathCount(); ++path) {
        if (battle.map->isPathLoop(path)) {
            const auto flash = EscortWalk::spawnFlash(battle.map->getPathGrid(path, 1)->getPosition());
            battle.under->add(flash, Global::UNDER_ZORDER_TOWER);
            continue;
        }
        const int end = battle.map->getEndGrid(path).getID();
        if (std::ranges::find(mGoals, end, &Goal::cell) == mGoals.end()) addGoal(path);
    }
    showLife();
    if (battle.isOnionGirl()) escort = std::make_unique<EscortWalk>(battle, *this);
}

void TerminalMng::addGoal(int path) {
    const Grid& end = mBattle.map->getEndGrid(path);
    const Goal goal{end.getID(), loadArmature("Wujian/Finish_OnionGirl/Finish_OnionGirl_Act.ExportJson"),
                    load(CCBResource::Effect::HEATH)};
    goal.figure->play("Idle_1");
    goal.figure->setPosition(end.getPosition().inMapLayer());
    const float lift = end.gridY == 2 ? 26 : 0; // above "Next wave", which reaches into the lowest row
    goal.life->setPosition(end.getPosition().inMapLayer() + Point{0, lift});
    mBattle.under->add(goal.figure, Global::UNDER_ZORDER_TERMINAL);
    mBattle.under->add(goal.life, Global::UNDER_ZORDER_TERMINAL + 1);
    mGoals.push_back(goal);
}

void TerminalMng::onHurt(int cost) {
    if (HP <= 0) return;
    if (cost <= 0) throw std::logic_error("no hurt on player");
    setHp(HP - cost);
    for (const Goal& goal : mGoals) startle(goal, cost);
    const auto flash = make<ColorLayer>(Color{255, 40, 20, 90}, engine().window());
    flash->run(sequence(fadeOut(0.35), removeNode()));
    mBattle.top->add(flash, -2);
    mBattle.mission->judgeTerminalHpHurt();
    mBattle.streak->reset();
    mBattle.awards->reset();
}

void TerminalMng::startle(const Goal& goal, int cost) {
    Armature& figure = *goal.figure;
    figure.setShade(Shade::Overlay);
    figure.setColor({255, 50, 30});
    figure.run(sequence(moveBy(0.07, {0, 16}), moveBy(0.09, {0, -16}), call([&figure] {
                            figure.setShade(Shade::Normal);
                            figure.setColor(WHITE);
                        })));
    goal.life->run(sequence(scaleTo(0.08, 1.5f), easeBackOut(scaleTo(0.25, 1))));
    const auto loss = make<Label>(text("-", cost), 34);
    loss->setColor({255, 90, 80});
    loss->setOutline({74, 16, 12}, 3);
    loss->setPosition(goal.figure->position() + Point{0, 80});
    loss->run(sequence(moveBy(0.35, {0, 22}), delay(0.2), together(moveBy(0.3, {0, 14}), fadeOut(0.3)),
                       removeNode()));
    mBattle.under->add(loss, Global::UNDER_ZORDER_MONSTER_MONEY);
}

void TerminalMng::setHp(int hp) {
    HP = hp;
    const int before = mStage;
    showLife();
    if (mStage == before) return;
    play(HP > 0 ? mAnimation : "Idle_");
    engine().audio.playEffect(text("music/Princess_M_Voice0", engine().looks.range(1, 6), ".mp3"));
}

void TerminalMng::showLife() {
    for (const Goal& goal : mGoals) goal.life->get<Label>("Life").setText(text(std::max(HP, 0)));
    mStage = std::clamp(int(std::floor(7 - 6.0 * HP / mBattle.level.runOut)), 1, 7);
}

void TerminalMng::play(const std::string& animation) {
    mAnimation = animation;
    for (const Goal& goal : mGoals) goal.figure->play(text(animation, mStage));
}
