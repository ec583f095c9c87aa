#include "tools/gallery/Helpers.h"

#include "base/Json.h"
#include "src/battle/BattleMarks.h"
#include "src/battle/pvp/PVPResult.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/GuildClipLayer.h"
#include "src/common/ItemIcon.h"
#include "src/common/MessageBox.h"
#include "src/common/RewardBox.h"
#include "src/common/TipsLayer.h"
#include "src/common/Toast.h"
#include "src/net/ConnectingLayer.h"
#include "tools/defender/Legions.h"

namespace {
Ref<Node> addPlace(Node& scene, Point at) {
    const auto place = make<Node>();
    place->setPosition(at);
    scene.add(place);
    return place;
}

void showGift(Node&) {
    showPrizes({{"gold", 20'000},
                {"Diamonds", 300},
                {"strength", 20},
                {"DJ002"},
                {"1B1S4T1"},
                {"T0104_4"},
                {"1B1S3T1_pi"},
                {"T0101_pi", 5}});
}

void showDetails(Node&) {
    const auto icon = showItemIcon("T0104_4");
    icon->setPosition(Global::centerPoint());
    TipsLayer::create(icon);
}

void showSpotlight(Node& scene) {
    const auto light = make<GuildClipLayer>(1.f);
    light->setClipSize({160, 160});
    scene.add(light);
}

void showLegionResult(Node& scene, bool win) {
    const Json reply{{"gain_score", 30}, {"gain_money", 2000}, {"self_rank", 1201}, {"enemy_rank", 1240}};
    showPVPResult(scene, computerBattle(1240, 1201), win, reply, [] {});
}

void showEffects(Node& scene) {
    createLockArmature(*addPlace(scene, {160, 760}), false);
    createLockArmature(*addPlace(scene, {480, 760}), true, [] {});
    addPlace(scene, {160, 560})->add(playEquipEffect());
    scene.add(createDieEff({480, 560}));
    showCanSelectGrid(scene, {{11, {120, 380}}, {12, {200, 380}}});
    showMoney(scene, {480, 380}, 30);
    createCCSEffectWithPoint(scene, {160, 200}, "eff_Tower_Upgrade");
    TargetMark(scene).show({480, 200}, 150, true);
}
}

const std::vector<Helper> HELPERS{
    {"question", [](Node&) { showMessageConfirmCancel("HintInsufficientGold_2"); }},
    {"note", [](Node&) { showMessageConfirm("HintNameLen"); }},
    {"retry", [](Node&) { showMessageRetry("HintConnectionError"); }},
    {"lines",
     [](Node&) {
         showMessageWithMultiLine({"1", getMessage("HintEnough"), "3", "4"});
     }},
    {"mail", [](Node&) { showMailContent(getMessage("MailTemplate_T002")); }},
    {"gift", showGift},
    {"toast", [](Node& scene) { showToast(*addPlace(scene, Global::centerPoint()), getMessage("tips1")); }},
    {"bubble",
     [](Node& scene) {
         guildTipsInfo(*addPlace(scene, Global::centerPoint()), getMessage("HintGuildInfo30"));
     }},
    {"details", showDetails},
    {"spotlight", showSpotlight},
    {"legion won", [](Node& scene) { showLegionResult(scene, true); }, 90},
    {"legion lost", [](Node& scene) { showLegionResult(scene, false); }, 90},
    {"connecting", [](Node& scene) { scene.add(makeConnectingLayer()); }, 70},
    {"effects", showEffects},
};
