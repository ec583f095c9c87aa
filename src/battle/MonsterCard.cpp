#include "src/battle/MonsterCard.h"

#include "src/battle/monsters/MonsterDisplay.h"
#include "src/common/CCBResource.h"
#include "src/common/Global.h"
#include "src/common/Sounds.h"
#include "tables/Messages.h"
#include "tables/MonsterTables.h"

namespace {
constexpr float PICTURE_HEIGHT = 150;
constexpr int FELT = 10; ///< percent of defence from which on a player notices it

/// A fifth for each limit that the value is above, and one more.
float inFifths(int value, std::initializer_list<int> limits) {
    return 20 * float(1 + std::ranges::count_if(limits, [=](int limit) { return value > limit; }));
}
}

MonsterCard::MonsterCard(Battle& battle)
    : mBattle(battle),
      mCard(load<Card>(CCBResource::UI::HANDBOOK_DETAIL, {{"onClickGreenButton",
                                                           [this] {
                                                               playButtonSound();
                                                               showNext();
                                                           }},
                                                          {"onClickRedButton", [this] { close(); }},
                                                          {"onClickCancel", [this] { close(); }}})) {
    mCard->setPosition(Global::centerPoint());
    mCard->setVisible(false);
    battle.ui->add(mCard, 1000);
}

void MonsterCard::show(const std::vector<const MonsterRow*>& monsters) {
    if (monsters.empty()) return;
    mHasPaused = mBattle.gamePause();
    mMonsters = monsters;
    mNext = 0;
    mCard->setVisible(true);
    showNext();
}

void MonsterCard::close() {
    playButtonSound();
    mCard->setVisible(false);
    mCard->PictureNode.removeChildren();
    if (mHasPaused) mBattle.gameResume();
}

void MonsterCard::showNext() {
    const MonsterRow& monster = *mMonsters.at(mNext++);
    mCard->GreenButton.setVisible(mNext < mMonsters.size());

    const std::string key = "MonsterName_" + monster.ID, name = getMessage(key);
    mCard->Name.setText(name);
    mCard->Name.setVisible(name != key);

    const bool boss = monster.Type == MonsterType::Boss;
    mCard->Paw2.setVisible(boss || monster.Type == MonsterType::Elite);
    mCard->Paw3.setVisible(boss);
    mCard->TypeBoss.setVisible(boss);
    const FlightType flight = monster.IsFlight;
    mCard->TypeFly.setVisible(flight == FlightType::Flying);
    mCard->TypeUnseen.setVisible(flight == FlightType::Stealth);
    mCard->TypeLand.setVisible(flight != FlightType::Flying && flight != FlightType::Stealth);
    // Advice only where it helps.
    const int physical = monster.PDefLevel, magic = monster.MDefLevel;
    mCard->ResistP.setVisible(monster.ArmorType == Armor::Physical && physical > magic);
    mCard->ResistM.setVisible(monster.ArmorType == Armor::Magic && magic > physical);
    mCard->ResistBoth.setVisible(monster.ArmorType == Armor::Both && std::min(physical, magic) >= FELT);
    mCard->Bar1.setPercentage(inFifths(monster.HP, {199, 300, 600, 1500}));
    mCard->Bar2.setPercentage(inFifths(monster.MoveSpeedLevel, {3, 5, 7, 9}));

    // It walks on the spot.
    mCard->PictureNode.removeChildren();
    if (!engine().armatures.exists(monster.ModelID)) engine().armatures.load(monster.ModelFile);
    const auto figure = make<Armature>(monster.ModelID);
    const float height = std::max(heightOf(*figure), 1.f);
    figure->setScale(std::min(PICTURE_HEIGHT / height, 1.5f));
    figure->play("Move" + monster.left.suffix);
    mCard->PictureNode.add(figure);
}
