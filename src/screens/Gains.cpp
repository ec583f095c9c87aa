#include "src/screens/Gains.h"

#include "engine/Engine.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/ItemIcon.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/common/TipsLayer.h"
#include "src/screens/Screens.h"
#include "tables/Tables.h"

namespace {
constexpr int TAG = 777;
constexpr float LINE = 56; ///< height of a thing that rises

std::string soundOf(PrizeKind kind) {
    switch (kind) {
    case PrizeKind::Gold: return tables().AudioCsv.at("Gold").Path;
    case PrizeKind::Diamonds: return "sound/effectsound/sound_achievement_Gem.mp3";
    case PrizeKind::Stamina: return "sound/effectsound/sound_dynamic.mp3";
    case PrizeKind::Merit:
    case PrizeKind::Equipment:
    case PrizeKind::Tower:
    case PrizeKind::TowerPieces:
    case PrizeKind::Tool:
    case PrizeKind::Material:
    case PrizeKind::None: break;
    }
    return "sound/effectsound/soundGame_Chest_Tap.mp3";
}

/// Each kind of thing is heard, one after the other, and more gold pours for longer.
void playGains(Node& node, const Prizes& gains) {
    constexpr double APART = 0.2;
    double start = 0;
    std::set<std::string> heard;
    for (const auto& [id, count] : gains) {
        const std::string sound = soundOf(kindOf(id));
        if (!heard.insert(sound).second) continue;
        const int times = kindOf(id) == PrizeKind::Gold ? 1 + (count >= 1000) + (count >= 10'000) : 1;
        for (int i = 0; i < times; ++i, start += APART)
            node.run(sequence(delay(start), call([sound] { engine().audio.playEffect(sound); })));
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

Ref<Layout> makePiecesBox(const std::string& pieces, int64_t count, const std::string& message,
                          Callback yes) {
    const auto box = load(CCBResource::UI::BOX_GAIN, {{"onClickYes", std::move(yes)}});
    box->get<Label>("MessageText").setText(getMessage(message));
    box->get<Label>("Label").setText(text("x", count));
    const auto icon = showTowerPieceIcon(pieces);
    icon->setPosition(250, 216);
    box->add(icon);
    box->setPosition(Global::centerPoint());
    box->setScale(0.1f);
    box->run(sequence(scaleTo(0.3, 1.05f), scaleTo(0.1, 1)));
    return box;
}

/// Plays all that a hero can do, over and over. The second and third animation only lead to others.
void showOff(Armature& figure) {
    figure.onMovement([next = 0](Armature& hero, Movement movement, const std::string&) mutable {
        if (movement != Movement::Complete) return;
        next = std::max(next + 1, 3);
        if (next >= int(hero.animations().size())) next = 0;
        hero.play(next, false);
    });
    figure.play(0, false);
}

void celebrateNext(std::vector<std::string> heroes) {
    if (heroes.empty()) return;
    const std::string hero = heroes.back();
    heroes.pop_back();
    showGetTowerEffect(hero, {nobody, [heroes = std::move(heroes)] { celebrateNext(heroes); }});
}
}

void celebrateHeroes(const Prizes& prizes) {
    std::vector<std::string> heroes;
    for (const Prize& prize : prizes | std::views::reverse)
        if (kindOf(prize.id) == PrizeKind::Tower) heroes.insert(heroes.end(), size_t(prize.count), prize.id);
    celebrateNext(std::move(heroes));
}

void showGetTowerEffect(const std::string& tower, Late<> closed) {
    const TowerRow& row = tables().TowerCsv.at(tower);
    PlayerData& player = account().player;
    const bool second = !player.takeLastUpdatedTower(tower) && player.hasCategoryOfTower(row.Prototype);
    const auto end = [closed = std::move(closed)](Layout& box) {
        close(box);
        closed();
    };
    const auto leave = [&row, second, end](Layout& reveal) {
        if (!second) return end(reveal);
        close(reveal);
        showOnMask(makePiecesBox(row.UpgradeMaterial, row.RegetTowerPieces, "HintTowerPiece", pressed(end)));
    };
    const auto reveal = load(CCBResource::UI::BOX_BOUGHT,
                             {{"onClickShare", pressed(leave)}, {"onClickCancel", pressed(leave)}});
    Label& name = reveal->get<Label>("Label");
    name.setText(getMessage(text("TowerName_", tower)));
    name.setColor(nameColor(row));
    const auto figure = createArmature(TowerRecord(tower));
    figure->setScale(2);
    if (row.Prototype == "T0401") figure->setSpeed(0.75f);
    showOff(*figure);
    reveal->get<Node>("NodeCharactor").add(figure);
    for (const auto& [place, effect] : {std::pair{"NodeTitle", "eff_ui_NewRole"},
                                        {"NodeEffect", "eff_ui_NewRole_Light"},
                                        {"xingxing", "eff_ui_NewRole_xingxing"}})
        playLoop(reveal->get<Node>(place), effect);
    reveal->setScale(0);
    reveal->run(sequence(scaleTo(0.3, 1.05f), scaleTo(0.05, 0.98f), scaleTo(0.05, 1)));
    engine().audio.playEffect(tables().AudioCsv.at("TreasureHero").Path);
    showOnMask(reveal);
}

void showGain(const Prizes& prizes, Point from) {
    celebrateHeroes(prizes);
    Node& scene = engine().director.scene();
    const auto ground = make<Node>();
    ground->setPosition(scene.fromWindow(from));
    Prizes gains = addUp(prizes);
    std::erase_if(gains, [](const Prize& prize) { return kindOf(prize.id) == PrizeKind::Tower; });
    if (gains.empty()) return;
    for (const auto& [id, count] : gains) {
        const auto gain = loadEffect(CCBResource::Effect::GAIN);
        fillItemIcon(gain->get<Node>("TowerNode"), id);
        gain->get<Label>("MoneyTTF").setText(text("+", count));
        gain->setPosition(0, -LINE * float(ground->children().size()));
        ground->add(gain);
    }
    playGains(*ground, gains);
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
        case PrizeKind::Material: showMessageConfirm("HintPurchaseSuccess"); break;
        case PrizeKind::Tower:
        case PrizeKind::Tool:
        case PrizeKind::Gold:
        case PrizeKind::Diamonds:
        case PrizeKind::Stamina:
        case PrizeKind::Merit:
        case PrizeKind::None: rising.push_back(prize);
        }
    showGain(rising, from);
}

void showBuyTowerPrice(const std::string& pieces, int64_t count) {
    TipsLayer::create(makePiecesBox(pieces, count, "HintUiBuy_message_2", closing()));
}
