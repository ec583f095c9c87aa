#include "src/screens/WorldMap.h"

#include "src/account/HeadData.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/GameScene.h"
#include "src/common/BackKey.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Effects.h"
#include "src/common/GameEvents.h"
#include "src/common/Global.h"
#include "src/common/LoadingScene.h"
#include "src/common/MessageBox.h"
#include "src/common/ResourceManager.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "src/screens/EnergyPack.h"
#include "src/screens/EquipCombineUI.h"
#include "src/screens/LevelStartUI.h"
#include "src/screens/MainUI.h"
#include "src/screens/Purchase.h"
#include "tables/Messages.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"

namespace {
/// Where the pictures of the ground begin, two of each world. The first one reaches lower still, for when the
/// map is pulled beyond its end.
constexpr std::array<float, 12> GROUNDS{0, 855, 1710, 2565, 3420, 4275, 5130, 5985, 6840, 7695, 8555, 9405};
constexpr float BELOW = 570;
/// Above the topmost world, so that its last level can be pulled out from under the flags of the modes.
constexpr float HEADROOM = 190;
constexpr float AHEAD = 600; ///< how far from the view they are read

/// Worlds up to the first one that is not on the device, or not yet part of the game.
int countWorlds() {
    int count = 1;
    while (count * LEVELS_OF_A_WORLD < config().UnlockTollgate
           && ResourceManager::checkWorldResExist(count + 1))
        ++count;
    return count;
}

/// The tower that a level gives away as a whole; empty for most levels.
std::string rewardedTower(const TollgateRow& level) {
    for (const std::string& drop : level.NormalDrop)
        if (!drop.empty() && tables().TollgateDrop.at(drop).IsPieces == DropKind::Tower) return drop;
    return "";
}

Ref<Armature> makeCloud(int type) {
    const auto cloud = loadArmature("Wujian/Ui_M_Yun/Ui_M_Yun_Act.ExportJson");
    cloud->play(text("Yun_", type, "_Standby"));
    return cloud;
}

/// Lies over a picture and darkens it, in the hard mode.
Ref<ColorLayer> makeTint(Color color, Size size) {
    const auto tint = make<ColorLayer>(color, size);
    tint->setBlend(Blend::Multiply);
    tint->setVisible(account().tollgate.isHardMode());
    return tint;
}

struct Header : PlayerHeader {
    Node& StarEffect = member("StarEffect");
    Label& StarCollectNumber = member("StarCollectNumber");
};
}

void WorldMap::show(int levelId) {
    if (levelId) account().tollgate.setTollgate(levelId); // the map shows its mode and place
    const Ref<WorldMap> map = new WorldMap();
    LoadingScene::start(map, [map = map.get(), levelId] {
        map->build();
        map->arrive(levelId);
    });
}

WorldMap::WorldMap() {
    setSize(engine().window());
    onKey(goBackByKey);
}

void WorldMap::build() {
    TollgateData& levels = account().tollgate;
    levels.resetSimpleTollgate();
    const int worlds = countWorlds();
    mCount = worlds * LEVELS_OF_A_WORLD;
    mLayerWay = load(CCBResource::UI::LEVELMAP_BUTTON,
                     {{"onClickTelevision1", pressed([] { GameScene::showComic(1); })},
                      {"onClickTelevision2", pressed([] { GameScene::showComic(2); })},
                      {"onClickTelevision3", pressed([] { GameScene::showComic(3); })}});
    mLayerWay->setPosition(size().width / 2, 0);
    for (int index = 1; index <= mCount; ++index)
        if (const int id = levels.getSimpleTid(index); levels.isToUnlock(id))
            (levels.isUnlock(id) ? mWaiting : mClosed) = id;
    for (int world = 2; world <= worlds; ++world) addClouds(world);
    auto& top = mLayerWay->get<Node>(text("Cloudccb", worlds));
    addTopClouds(top);

    mMap->setContentSize({size().width, top.position().y + HEADROOM});
    mMap->content().add(mLayerWay, 10);
    mMap->onScroll([this] { loadGrounds(); });
    add(mMap);
    mTints.push_back(makeTint({153, 169, 197}, size()));
    add(mTints.back());
    addHeader();
    addModes();
    refresh();
    offerEnergyPack(*this);
    playMusic("music/Main_BGM.mp3");
}

void WorldMap::addHeader() {
    const auto star = loadArmature("Eff/UI/eff_ui_beating/eff_ui_beating.ExportJson");
    star->play(1);
    star->onMovement([](Armature& armature, Movement movement, const std::string&) {
        if (movement == Movement::Complete) armature.play(1);
    });
    const auto goBack = [] {
        engine().audio.playEffect("music/Common_S_Exit.mp3");
        const Json forge = std::exchange(engine().own<LeftForge>().argument, nullptr);
        forge.is_null() ? MainUI::show() : MainUI::show("CharacterMainUI", forge);
    };
    const auto buy = [] {
        engine().audio.playEffect("music/Common_S_Exit.mp3");
        showAddDynamicConfirm();
    };
    const auto pokeStars = [star](Layout& header) {
        showToast(header.get<Node>("starbutton"), getMessage(text("Hintstar0", engine().looks.range(1, 3))));
        star->play(0);
    };
    const auto header =
        load<Header>(CCBResource::UI::LEVELMAP,
                     {{"onSkipClicked", goBack},
                      {"onClickChoose8", tellingStamina("LifeBarNode")},
                      {"onClickStar", pokeStars},
                      {"onClickAddDynamicButton", buy},
                      {"onClickAddGoldButton", pressed([] { openScreen("ShopUI", ShopTab::Gold); })},
                      {"onClickAddDiamondButton", pressed([] { openScreen("ShopUI", ShopTab::Diamonds); })}});
    showPlayer(*header, HeadStyle::WorldMap);
    header->StarEffect.add(star);
    header->StarCollectNumber.setText(text(account().tollgate.getTotalStar()));
    header->keep();
    add(header, 10);
}

void WorldMap::addModes() {
    mModes = ModeSelector::create([this](bool hard) {
        if (mSwitching || hard == account().tollgate.isHardMode()) return;
        if (hard && account().tollgate.getLastUnlock() < OPENS_HARD_MODE)
            return showMessageConfirm(fillText(getMessage("HintLocked"), OPENS_HARD_MODE - 1));
        mModes->showMode(hard);
        switchMode(true);
    });
    mModes->setPosition(mModes->NormalButton.size().width / 2, size().height - 240);
    add(mModes, 9);
    // A level may be chosen from above, as the place where something is found.
    mModes->listen(MSG_TOLLGATE, [this] {
        mModes->showMode(account().tollgate.isHardMode());
        switchMode(false);
    });
}

void WorldMap::openLevel(int id) {
    LevelStartUI::show(id);
    placeAvatar();
}

void WorldMap::refresh() {
    const TollgateData& levels = account().tollgate;
    for (int index = 1; index <= mCount; ++index) {
        const int id = levels.getSimpleTid(index);
        if (!mLevels.contains(id)) addLevel(index, id);
        mLevels.at(id)->showProgress(id);
    }
    for (const auto& [id, level] : mLevels) {
        level->setVisible(levels.isVisible(id));
        if (Node* cage = mLayerWay->find(text("CageNode", id))) cage->setVisible(level->visible());
    }
    for (const auto& tint : mTints) tint->setVisible(levels.isHardMode());
    placeAvatar();
    lookAt(mStand, false);
}

void WorldMap::lookAt(int id, bool glides) {
    mMap->setOffset({0, size().height / 2 - mLevels.at(id)->parent()->position().y}, glides);
}

void WorldMap::Level::showProgress(int id) {
    const TollgateData& levels = account().tollgate;
    const int stars = levels.getStar(id);
    const bool open = stars > 0 || (levels.isUnlock(id) && !levels.isToUnlock(id));
    const bool bonus = levels.isBonusComplete(id);
    for (int i = 1; i <= 3; ++i) {
        get<Node>(text("Star", i)).setVisible(i <= stars);
        get<Node>(text("GrayStar", i)).setVisible(i > stars);
    }
    for (Label* number : {&NumberRed, &NumberGray}) {
        number->setText(text(getTollgateIndex(id)));
        number->setVisible((number == &NumberRed) == open);
    }
    if (!bonus) StarNode.setPosition(0, -4);
    ButtonAble.setVisible(open && !bonus);
    ButtonAblesx.setVisible(open && bonus);
}

void WorldMap::Level::setHalo(bool shines) {
    ButtonCircleEffect.removeChildren();
    ButtonCircle.setVisible(!shines);
    if (!shines) return;
    playLoop(ButtonCircleEffect, "eff_ui_aperture");
}

void WorldMap::addLevel(int index, int id) {
    const auto enter = pressed([this, id] { openLevel(id); });
    const TollgateRow& row = tables().TollgateScv.at(id);
    const auto level = load<Level>(CCBResource::UI::LEVELMAP_BUTTON_TAB(row.TollgateTap),
                                   {{"onClickLevel", enter}, {"onClickLevelsx", enter}});
    mLayerWay->get<Node>(text("Level", index)).add(level);
    mLevels.emplace(id, level);
    if (mLayerWay->find(text("CageNode", id))) fillCage(row);
}

void WorldMap::fillCage(const TollgateRow& level) {
    const std::string tower = rewardedTower(level);
    const TollgateData& levels = account().tollgate;
    const bool opens = levels.isToUnlock(level.ID + 1), locked = opens || !levels.getStar(level.ID);
    for (const auto part : {"CageBG", "CageFG"})
        mLayerWay->get<Node>(text(part, level.ID)).setVisible(locked && !tower.empty());
    if (tower.empty()) return; // the level frees nobody
    if (opens) mCaged = level.ID;
    const auto figure = createArmature(TowerRecord(tower));
    figure->setScale(0.9f);
    figure->play("Idle");
    mLayerWay->get<Node>(text("Tower", level.ID)).add(figure);
    const auto button = make<Button>("", figure->size() * 0.5f);
    button->setPosition(0, 30);
    button->onClick([tower] { openScreen("ItemView", {{"id", tower}, {"source", false}}); });
    mLayerWay->get<Node>(text("CageNode", level.ID)).add(button);
}

void WorldMap::switchMode(bool toggle) {
    mSwitching = true;
    const auto curtain = loadArmature("Wujian/Ui_M_Yun2/Ui_M_Yun2_Act.ExportJson");
    curtain->setPosition(Global::centerPoint());
    const auto ground = make<MaskLayer>(Color{0, 0, 0, 0}); // no touch goes through the clouds
    ground->add(curtain);
    add(ground, 2100);
    curtain->onMovement([this, toggle](Armature& clouds, Movement movement, const std::string& animation) {
        if (movement != Movement::Complete) return;
        if (animation == "open") {
            mSwitching = false;
            return clouds.parent()->remove();
        }
        if (toggle) account().tollgate.switchMode();
        refresh();
        clouds.play("open");
    });
    curtain->play("close");
}

void WorldMap::addClouds(int world) {
    const TollgateData& levels = account().tollgate;
    const int first = (world - 1) * LEVELS_OF_A_WORLD + 1;
    const bool disperse = levels.isToUnlock(first);
    if (!config().mShowCloud || (levels.isUnlock(first) && !disperse)) return;
    for (int k = first; k <= first + LEVELS_OF_A_WORLD; ++k)
        for (const int type : {1, 2})
            if (Node* place = mLayerWay->find(text('C', k, 'T', type))) {
                const auto cloud = makeCloud(type);
                place->add(cloud);
                if (disperse) mDispersing.emplace_back(type, cloud);
            }
}

void WorldMap::addTopClouds(Node& top) {
    const auto clouds = load(CCBResource::UI::LEVELCLOUD);
    clouds->setAnchor({0, 0.1f});
    top.add(clouds);
    for (int k = 1, found = 1; found; ++k) {
        found = 0;
        for (const int type : {1, 2})
            if (Node* place = clouds->find(text("W3C", k, 'T', type))) {
                place->add(makeCloud(type));
                ++found;
            }
    }
}

void WorldMap::placeAvatar() {
    const int current = account().tollgate.getCurrentID();
    const int id = mLevels.contains(current) ? current : account().tollgate.getSimpleTid(mCount);
    if (id == mStand) return;
    if (mStand) {
        mLevels.at(mStand)->setHalo(false);
        mAvatar->remove();
    }
    mStand = id;
    mLevels.at(id)->setHalo(true);
    mAvatar = load(CCBResource::UI::LEVELMAP_AVATAR);
    mAvatar->get<Node>("PlayerAvatar").add(HeadData::showIcon());
    mAvatar->setPosition(placeOnLevel(id));
    mLayerWay->add(mAvatar, 10);
}

Point WorldMap::placeOnLevel(int id) const {
    const TollgateRow& row = tables().TollgateScv.at(id);
    return mLayerWay->fromWindow(mLevels.at(id)->AvatarNode.windowPosition())
           + Point{float(row.ShiftX), float(row.ShiftY)};
}

void WorldMap::loadGrounds() {
    const float bottom = -mMap->offset().y, top = bottom + size().height;
    const size_t count = size_t(mCount) / LEVELS_OF_A_WORLD * 2;
    for (size_t i = 0; i < count; ++i) {
        const float from = i ? GROUNDS[i] : -BELOW, to = i + 1 < GROUNDS.size() ? GROUNDS[i + 1] : top + 1;
        const int tag = int(i) + 1;
        if (from > top + AHEAD || to < bottom - AHEAD || mMap->content().child(tag)) continue;
        const bool seen = from <= top && to >= bottom;
        if (!seen && std::exchange(mRead[i], true)) continue;
        const std::string picture = text("level", i / 2 + 1, "/bg/LevelSelect_Level", i / 2 + 1, "_Basemap",
                                         padded(i % 2 + 1, 2), ".png");
        if (!seen) {
            if (engine().frames.readAhead) engine().frames.find(picture); // is read while nobody waits for it
            continue;
        }
        const auto ground = make<Sprite>(picture);
        ground->setAnchor({0.5f, 0});
        ground->setPosition(size().width / 2, from);
        const auto tint = makeTint({131, 153, 191}, ground->size());
        ground->add(tint);
        mTints.push_back(tint);
        mMap->content().add(ground, 9, tag);
    }
}
