#include "src/battle/Signals.h"
#include "src/battle/extras/BulletLayer.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/extras/ToolManager.h"
#include "src/battle/gifts/ItemKinds.h"
#include "src/battle/towers/TowerMng.h"
#include "src/common/Effects.h"

ClickItem::ClickItem(Battle& battle, const KillPropRow& row)
    : ItemBlock(battle, row, "Ex_LevelA_Parachute_2ob_Act") {}

bool ClickItem::began() {
    halt();
    engine().events.send(MSG_GIFT);
    use();
    const auto effect = createCCSEffect(csvData.ClickEffect, {},
                                        [this](Armature&, Movement, const std::string&) { remove(); });
    effect ? add(effect) : remove();
    return false;
}

void ClickItem::use() {
    const std::string &effect = csvData.EffectType, &whom = csvData.TargetType;
    const double data = csvData.EffectData;
    Fever& fever = *mBattle.fever;
    const Point circle = fever.main->FeverCircle.windowPosition();
    const double toFever = std::max(lineTime(0.3), 0.2); // who touches it shall see the beam arrive
    if (effect == "Power") {
        std::optional<AttackType> type;
        if (whom != "All") type = whom == "PTower" ? AttackType::Physical : AttackType::Magic;
        mBattle.towers->addPowerToTowers(data, type, csvData.UseEffect,
                                         TowerMng::Beam{csvData.LineEffect, position(), lineTime(0.2)});
    } else if (effect == "Fever") {
        sendLine(circle, toFever, [&fever, data] { fever.addFeverBonusTime(data); });
    } else if (effect == "Zoppy") {
        playOnce(*fever.main, "eff_ui_fever_botton03")->setPosition(fever.main->FeverCircle.position());
        sendLine(circle, toFever, [&fever, data] { fever.increaseByValue(data); });
    } else if (effect == "Deceleration") {
        mBattle.tools->useToolFree(ToolManager::Slow);
    } else if (effect == "Frozen") {
        mBattle.tools->useToolFree(ToolManager::Freeze);
    } else if (effect == "Protect") {
        for (const Ref<Tower>& tower : mBattle.towers->towers)
            sendLine(tower->getArmaturePosition(), lineTime(0.3),
                     [&row = csvData, tower] { protect(*tower, row); });
    }
}

double ClickItem::lineTime(double unnamed) const { return csvData.LineTime > 0 ? csvData.LineTime : unnamed; }

void ClickItem::sendLine(Point to, double seconds, std::function<void()> arrived) const {
    if (csvData.LineEffect.empty()) return arrived();
    mBattle.bullets->drawLine(csvData.LineEffect, position(), to, seconds, std::move(arrived));
}
