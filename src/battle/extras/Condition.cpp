/*
 * Shows the objectives of the battle in a panel that slides between two places of the display. The
 * constructor fills six rows from the mission, which must exist by then, and from there on a
 * callback of the panel polls the mission and the obstacles. What was last shown is kept, so that
 * the labels of progress and of obstacles are written only when something has changed.
 */
#include "src/battle/extras/Condition.h"

#include "src/battle/GameBattleMain.h"
#include "src/battle/obstacles/BlockMng.h"
#include "src/common/CCBResource.h"
#include "src/common/Sounds.h"
#include "tables/Tables.h"

namespace {
constexpr float PRIZE = 38; ///< height of its picture
}

Condition::Condition(Battle& battle) : mBattle(battle) {
    // Without stars the mission has no items to read, so no panel is loaded and no polling begins.
    if (!battle.hasStars()) return;
    mPanel =
        load(CCBResource::UI::CONDITION, {{"onClicklStarConditionButton", [this] { slide(true); }},
                                          {"onClickStarConditionButtonRetract", [this] { slide(false); }}});
    mPanel->get<Node>("StarConditionButtonRetract").setVisible(false);
    auto& ground = mPanel->get<Node>("BG");
    // A touch on the open panel closes it and is taken; elsewhere, or while closed, it is left to
    // others.
    ground.setTouch({.began = [this, &ground](const Touch& touch) {
        if (!mOpen || !ground.containsWindow(touch.at)) return Claim::Ignore;
        slide(false);
        return Claim::Take;
    }});
    battle.ui->add(mPanel, -1);
    mPanel->setPosition(battle.ui->fromWindow(battle.hud->display->StarConditionButtonNode.windowPosition()));

    // Rows 1 to 3 are the stars and rows 4 to 6 the bonuses, while the icons and marks of the
    // bonuses count from 1 again.
    for (size_t i = 0; i < 3; ++i) {
        describe(i + 1, battle.mission->missions().at(i));
        describe(i + 4, battle.mission->bonuses().at(i));
        showBonus(i);
    }
    update();
    mPanel->onUpdate([this](double) {
        update();
        countBlocks();
    });
}

void Condition::describe(size_t row, const Objective& objective) {
    part<Label>("TTF", row).setText(objective.words);
    const auto picture = make<Sprite>(objective.picture);
    picture->setScale(0.62f);
    part("TargetNode", row).add(picture);
}

void Condition::slide(bool open) {
    playButtonSound();
    mOpen = open;
    const GameBattleMain::Display& display = *mBattle.hud->display;
    const Node& place = open ? display.StarConditionMoveNode : display.StarConditionButtonNode;
    // Ends a slide that is still under way, along with its callback, so that two moves never pull
    // at the panel together. The buttons change places only on arrival.
    mPanel->stopActions();
    mPanel->run(sequence(moveTo(0.2, mBattle.ui->fromWindow(place.windowPosition())), call([this] {
                             mPanel->get<Node>("StarConditionButtonRetract").setVisible(mOpen);
                             mPanel->get<Node>("StarConditionButton").setVisible(!mOpen);
                         })));
}

void Condition::update() {
    for (size_t i = 0; i < 3; ++i) {
        const MissionItem& item = mBattle.mission->missions()[i];
        // The flag is part of the text because it can change while the progress stays the same. As
        // the text always holds the flag's number, it differs from the empty string at the start,
        // and the first call shows each row.
        if (const std::string now = text(int(item.flag), item.getShowPercent());
            std::exchange(mShown[i], now) != now)
            showMission(i);
        part("Yes", i + 1).setVisible(mBattle.mission->bonuses()[i].flag == MissionFlag::Achieved);
    }
}

void Condition::countBlocks() {
    const auto& bonuses = mBattle.mission->bonuses();
    const auto bonus = std::ranges::find_if(
        bonuses, [](const BonusItem& item) { return item.csv.type == BonusType::ClearBlocks; });
    if (bonus == bonuses.end()) return;
    // A bonus that is decided counts as 0 left, which brings back its words without a number.
    const int left = bonus->isFinal() ? 0 : mBattle.blocks->plainLeft();
    // The kept number starts at -1, which makes the first call write the label even when nothing
    // is left. With 4 left, " (4)" follows the words.
    if (std::exchange(mBlocksLeft, left) != left)
        part<Label>("TTF", size_t(bonus - bonuses.begin()) + 4)
            .setText(left ? text(bonus->words, " (", left, ')') : bonus->words);

    const WaveState& waves = mBattle.waves->state();
    // The order matters: the exchange comes last, so the hint is marked as shown only once the
    // last wave has come and obstacles are left. It then plays a single time.
    if (!left || !waves.count || waves.current < waves.count || std::exchange(mHasShownBlocks, true)) return;
    for (const Ref<Block>& block : mBattle.blocks->blockList)
        if (block->isPlain())
            block->node->run(repeat(3, sequence(scaleTo(0.2, 1.2f), scaleTo(0.2, 1), delay(0.2))));
}

void Condition::showMission(size_t i) {
    const MissionItem& item = mBattle.mission->missions()[i];
    // A decided star hides its progress and the ground behind it, and shows the star or the
    // failure instead.
    const std::string progress = item.isFinal() ? "" : item.getShowPercent();
    part<Label>("Number", i + 1).setText(progress);
    part("BG", i + 1).setVisible(!progress.empty());
    part("Star", i + 1).setVisible(item.flag == MissionFlag::Achieved);
    part("Failure", i + 1).setVisible(item.flag == MissionFlag::Failed);
}

void Condition::showBonus(size_t i) {
    const BonusRow& bonus = mBattle.mission->bonuses()[i].csv;
    Node &gold = part("GoldIcon", i + 1), &diamond = part("DiamondIcon", i + 1);
    gold.setVisible(bonus.Bonustype == BonusReward::Gold);
    diamond.setVisible(bonus.Bonustype == BonusReward::Diamonds);
    // A single piece goes without a number.
    part<Label>("Number", i + 4).setText(bonus.Bonuscount == 1 ? "" : text(bonus.Bonuscount));
    if (bonus.Bonustype != BonusReward::Tool) return;
    const auto tool = make<Sprite>(tables().ToolCsv.at(bonus.BonusToolID).photo);
    // Brings pictures of different sizes to one height: one that is 76 high gets scale 0.5.
    tool->setScale(PRIZE / tool->size().height);
    tool->setPosition(diamond.position());
    diamond.parent()->add(tool);
    // Raises the mark that update() shows, as the picture of the tool joins the panel later than
    // the mark.
    part("Yes", i + 1).setZ(100);
}
