#include "src/battle/extras/ToolManager.h"

#include "src/account/PlayerAccount.h"
#include "src/battle/GameBattleMain.h"
#include "src/battle/GameScene.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/MessageBox.h"
#include "src/net/Endpoints.h"
#include "src/net/Reply.h"
#include "tables/Prizes.h"
#include "tables/Tables.h"

namespace {
constexpr int MOST_SHOWN = 99;
constexpr float HEIGHT = 64; ///< of the picture on a button
constexpr int FAINT = 60;    ///< opacity of what lies over the field for long
constexpr StatusKind SLOWED = StatusKind::SlowByPercentNoColor;
}

ToolManager::ToolManager(Battle& battle)
    : mBattle(battle), mTools{makeTool(SLOW_TOOL, "Time_1", "BuyItemShortCut", 1),
                              makeTool(ICE_TOOL, "Freeze_1", "BuyItemShortCut_2", 2)} {
    battle.hud->display->onUpdate([this](double) { update(); });
    battle.every(0.1, [this](double seconds) { coolDown(seconds); });
    update();
}

ToolManager::BattleTool ToolManager::makeTool(const char* id, const char* goods, const char* offer,
                                              int slot) {
    const GameBattleMain::Display& display = *mBattle.hud->display;
    const ToolRow& row = tables().ToolCsv.at(id);
    const auto overlay = make<Node>();
    const auto picture = make<ProgressTimer>(row.photo, ProgressTimer::Kind::FromTop);
    const auto line = make<Sprite>("gamePropsMask_1.png");
    picture->setAnchor({0.5f, 0.5f});
    overlay->add(make<Sprite>("gamePropsMask_2.png"));
    overlay->add(picture);
    overlay->add(line);
    overlay->setVisible(false);
    display.get<Node>(text("Skill", slot, "CD")).add(overlay);
    return {row,
            goods,
            offer,
            display.get<Button>(text("Skill_", slot)),
            display.get<Label>(text("SkillQuantity", slot)),
            overlay,
            picture,
            line};
}

int ToolManager::number(Slot slot) const {
    // Until the report, the bag still holds what this battle has used.
    const std::string& id = mTools[slot].csv.toolID;
    const auto& used = account().game.use_props;
    const auto found = std::ranges::find(used, id, &IdCount::id);
    return account().player.getToolNumber(id) - (found == used.end() ? 0 : found->num);
}

void ToolManager::update() {
    for (const Slot slot : {Slow, Freeze}) {
        BattleTool& tool = mTools[slot];
        const bool ready = mBattle.isPlaying() && tool.count <= 0;
        if (tool.button.enabled() != ready) tool.button.setEnabled(ready);
        const int now = std::min(number(slot), MOST_SHOWN);
        if (std::exchange(tool.shown, now) != now) tool.quantity.setText(text(now));
    }
}

void ToolManager::coolDown(double seconds) {
    if (!mBattle.isPlaying()) return;
    for (BattleTool& tool : mTools) {
        if (tool.count <= 0) continue;
        tool.count -= toUnits(seconds);
        const float passed = 1 - float(tool.count) / float(toUnits(tool.csv.cd));
        tool.picture->setPercentage(100 * passed);
        tool.line->setPosition(0, HEIGHT * (0.5f - passed));
        tool.overlay->setVisible(tool.count > 0);
    }
}

// --- Use ---

void ToolManager::useTool(Slot slot) {
    BattleTool& tool = mTools[slot];
    if (!mBattle.isPlaying() || tool.count > 0) return;
    if (number(slot) <= 0) return offer(slot);
    useToolFree(slot);
    tool.count = toUnits(tool.csv.cd);
    coolDown(0);
    account().game.addUseProp(tool.csv.toolID);
    engine().device.analysisUse(tool.csv.toolID, 1);
}

void ToolManager::useToolFree(Slot slot) {
    if (!mBattle.isPlaying()) return;
    BattleTool& tool = mTools[slot];
    endEffect(tool);
    const Status status{.kind = slot == Slow ? SLOWED : StatusKind::Freeze,
                        .value = slot == Slow ? tool.csv.toolEff1 : -1,
                        .duration = tool.csv.toolEff2,
                        .tag = "Tool" + tool.csv.toolID,
                        .effect = tool.csv.debuffEff};
    if (slot == Slow) mBattle.monsters->mSlowTool = status;
    for (Monster& monster : *mBattle.monsters) monster.propertyChange(status, AttackKind::Active);
    showEffect(slot);
}

void ToolManager::showEffect(Slot slot) {
    BattleTool& tool = mTools[slot];
    const auto effect = loadArmature(tool.csv.path + tool.csv.winEff + ".ExportJson");
    const Size window = engine().window();
    effect->setPosition(Global::centerPoint());
    effect->setScale(2 * window.width / Global::winSize.width, 2 * window.height / Global::winSize.height);
    effect->onFrame([](Bone&, const std::string& event, int, int) {
        if (event == "onSoundCB") engine().audio.playEffect("music/T_Timeslow.mp3");
    });
    effect->onMovement([this, slot](Armature& played, Movement movement, const std::string&) {
        if (movement != Movement::Complete) return;
        if (slot == Freeze) return endEffect(mTools[slot]);
        played.play("sustain");
        played.run(fadeTo(0.3, FAINT));
    });
    if (slot == Slow)
        effect->run(sequence(delay(tool.csv.toolEff2), call([this] { endEffect(mTools[Slow]); })));
    tool.allWinEff = effect;
    mBattle.hud->display->add(effect, -2);
    effect->play(0);
}

void ToolManager::endEffect(BattleTool& tool) {
    const auto effect = std::exchange(tool.allWinEff, nullptr);
    if (!effect) return;
    effect->remove();
    if (&tool != &mTools[Slow]) return;
    mBattle.monsters->mSlowTool = {};
    for (Monster& monster : *mBattle.monsters) monster.clearBuff(SLOWED);
}

void ToolManager::end() {
    for (BattleTool& tool : mTools) endEffect(tool);
}

// --- Purchase ---

void ToolManager::offer(Slot slot) {
    mBattle.gamePause();
    const int price = tables().NormalShop.at(mTools[slot].goods).UseNumber;
    showMessageConfirmCancel(fillText(getMessage(mTools[slot].offer), price),
                             {*mBattle.root, [this, slot] { buy(slot); }},
                             {*mBattle.root, [this] { mBattle.gameResume(); }});
}

void ToolManager::buy(Slot slot) {
    const auto hear = [this, slot](const Reply& reply) {
        const Late<> resume{*mBattle.root, [this] { mBattle.gameResume(); }};
        if (reply) {
            resume();
            return useTool(slot);
        }
        const auto shop = [resume] { GameScene::screens.open("ShopUI", {})->onExit(resume); };
        showMessageConfirmCancel(reply.error, {*mBattle.root, shop}, resume);
    };
    server().buyGoods(mTools[slot].goods, applied({*mBattle.root, hear}));
}
