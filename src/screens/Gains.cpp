#include "src/screens/Gains.h"

#include "engine/Engine.h"
#include "src/frame/Effects.h"
#include "src/frame/Global.h"
#include "src/frame/ItemIcon.h"
#include "src/frame/MessageBox.h"
#include "src/frame/TipsLayer.h"
#include "src/screens/Screens.h"
#include "src/tables/Tables.h"

namespace {
constexpr int TAG = 777;
constexpr float LINE = 56; ///< height of a thing that rises

std::string soundOf(PrizeKind kind) {
    switch (kind) {
    case PrizeKind::Gold: return tables().AudioCsv.at("Gold").Path;
    case PrizeKind::Diamonds: return "sound/effectsound/sound_achievement_Gem.mp3";
    case PrizeKind::Stamina: return "sound/effectsound/sound_dynamic.mp3";
    default: return "sound/effectsound/soundGame_Chest_Tap.mp3";
    }
}

/// What comes twice, as with a gift on top, is added up.
Prizes addUp(const Prizes& prizes) {
    Prizes sums;
    for (const Prize& prize : prizes) {
        const auto same = std::ranges::find(sums, prize.id, &Prize::id);
        same == sums.end() ? sums.push_back(prize) : void(same->count += prize.count);
    }
    return sums;
}
}

void showGain(const Prizes& prizes, Point from) {
    Node& scene = engine().director.scene();
    const auto ground = make<Node>();
    ground->setPosition(scene.fromWindow(from));
    for (const auto& [id, count] : addUp(prizes)) {
        const auto gain = loadEffect("ccbUI/RewardDailytast_Tower");
        fillItemIcon(gain->get<Node>("TowerNode"), id);
        gain->get<Label>("MoneyTTF").setText(text("+", count));
        gain->setPosition(0, -LINE * float(ground->children().size()));
        ground->add(gain);
    }
    if (prizes.empty()) return;
    engine().audio.playEffect(soundOf(kindOf(prizes[0].id)));
    // One that began here a moment ago makes room.
    const auto children = scene.children();
    for (const Ref<Node>& other : children)
        if (other->tag() == TAG && distance(other->position(), ground->position()) < LINE) other->remove();
    ground->run(sequence(delay(2), removeNode()));
    scene.add(ground, 10'000, TAG);
}

void showGain(const Prizes& prizes, const Node& from) {
    if (from.onStage()) showGain(prizes, from.toWindow({from.size().width / 2, from.size().height / 2}));
}

void showPurchase(const Prizes& prizes, Point from) {
    Prizes rising;
    for (const Prize& prize : prizes) switch (kindOf(prize.id)) {
        case PrizeKind::TowerPieces: showBuyTowerPrice(prize.id, prize.count); break;
        case PrizeKind::Equipment:
        case PrizeKind::Material: showMessageConfirmWithID("HintPurchaseSuccess"); break;
        default: rising.push_back(prize);
        }
    showGain(rising, from);
}

void showBuyTowerPrice(const std::string& pieces, int64_t count, const std::string& message) {
    const auto box = load("ccbUI/Buy_item_message", {{"onClickYes", closing()}});
    box->get<Label>("MessageText").setText(getMessage(message));
    box->get<Label>("Label").setText(text("*", count));
    const auto icon = showTowerPieceIcon(pieces);
    icon->setPosition(250, 216);
    box->add(icon);
    box->setPosition(Global::centerPoint());
    box->setScale(0.1f);
    box->run(sequence(scaleTo(0.3, 1.05f), scaleTo(0.1, 1)));
    TipsLayer::create(box);
}
