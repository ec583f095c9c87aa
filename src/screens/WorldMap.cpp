#include "src/screens/WorldMap.h"

#include "src/account/Account.h"
#include "src/battle/GameScene.h"
#include "src/frame/CCBResource.h"
#include "src/frame/Config.h"
#include "src/frame/Effects.h"
#include "src/frame/GameEvents.h"
#include "src/frame/Global.h"
#include "src/frame/LoadingScene.h"
#include "src/frame/ResourceManager.h"
#include "src/frame/Sounds.h"
#include "src/frame/Toast.h"
#include "src/frame/TowerFigure.h"
#include "src/frame/UIHelper.h"
#include "src/frame/UITouchLayer.h"
#include "src/screens/Arrival.h"
#include "src/tables/Messages.h"
#include "src/tables/Tables.h"

namespace {
constexpr int WORLD = 30; ///< levels of a world
/// Where the pictures of the ground begin, two of each world. The first one reaches lower still, for when the
/// map is pulled beyond its end.
constexpr std::array<float, 12> GROUNDS{0, 855, 1710, 2565, 3420, 4275, 5130, 5985, 6840, 7695, 8555, 9405};
constexpr float BELOW = 570;
constexpr float AHEAD = 600; ///< how far from the view they are read

/// Worlds up to the first one that is not on the device, or not yet part of the game.
int countWorlds() {
    int count = 1;
    while (count * WORLD < config().UnlockTollgate && ResourceManager::checkWorldResExist(count + 1)) ++count;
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

/// Tells the story of a world again, until it is touched.
void showComic(int world) {
    const auto page = make<ColorLayer>(BLACK);
    page->setTouch({.began = [](const Touch&) { return Claim::Take; },
                    .ended = [page = page.get()](const Touch&) { page->remove(); }});
    const auto comic = GameScene::loadComic(world);
    page->add(comic);
    engine().director.scene().add(page, 2000);
    comic->play(0);
}

struct Header : Layout {
    Node& StarEffect = member("StarEffect");
    ProgressTimer& LifeBar = member("LifeBar");
    Label &NumberLifeBar = member("NumberLifeBar"), &NumGold = member("NumGold"),
          &NumDynamic = member("NumDynamic"), &StarCollectNumber = member("StarCollectNumber");

    void refresh() {
        PlayerData& player = account().player;
        player.updateStrength();
        LifeBar.setPercentage(float(player.mStrength));
        NumberLifeBar.setText(text(player.mStrength, "/100"));
        NumGold.setText(text(player.mGold));
        NumDynamic.setText(text(player.mGem));
    }
};
}

struct WorldMap::Level : Layout {
    Label &NumberRed = member("NumberRed"), &NumberGray = member("NumberGray");
    Node &ButtonAble = member("ButtonAble"), &ButtonAblesx = member("ButtonAblesx");
    Node &ButtonCircle = member("ButtonCircle"), &ButtonCircleEffect = member("ButtonCircleEffect");
    Node &StarNode = member("StarNode"), &AvatarNode = member("AvatarNode");

    void showProgress(int index, int id) {
        const TollgateData& levels = account().tollgate;
        const int stars = levels.getStar(id);
        const bool open = stars > 0 || levels.isUnlock(id), bonus = levels.isBonusComplete(id);
        for (int i = 1; i <= 3; ++i) {
            get<Node>(text("Star", i)).setVisible(i <= stars);
            get<Node>(text("GrayStar", i)).setVisible(i > stars);
        }
        for (Label* number : {&NumberRed, &NumberGray}) {
            number->setText(text(index));
            number->setVisible((number == &NumberRed) == open);
        }
        if (!bonus) StarNode.setPosition(0, -4);
        ButtonAble.setVisible(open && !bonus);
        ButtonAblesx.setVisible(open && bonus);
    }
};

void WorldMap::show() {
    const Ref<WorldMap> map = new WorldMap();
    LoadingScene::start(map, [map = map.get()] { map->build(); });
}

WorldMap::WorldMap() {
    setSize(engine().window());
    add(UITouchLayer::create(), UITouchLayer::Z);
}

void WorldMap::build() {
    TollgateData& levels = account().tollgate;
    levels.resetSimpleTollgate();
    const int worlds = countWorlds(), next = levels.getCurrentID() + 1;
    if (levels.isToUnlock(next) && levels.isUnlock(next) && getTollgateIndex(next) <= worlds * WORLD)
        levels.setTollgate(next);
    levels.isJustFinishLevel(); // from now on the next one is open

    mLayerWay = load(CCBResource::UI::LEVELMAP_BUTTON, {{"onClickTelevision1", [] { showComic(1); }},
                                                        {"onClickTelevision2", [] { showComic(2); }},
                                                        {"onClickTelevision3", [] { showComic(3); }}});
    mLayerWay->setPosition(size().width / 2, 0);
    for (int index = 1; index <= worlds * WORLD; ++index) addLevel(index);
    for (int world = 2; world <= worlds; ++world) addClouds(world);
    auto& top = mLayerWay->get<Node>(text("Cloudccb", worlds));
    addTopClouds(top);

    mMap->setContentSize({size().width, top.position().y});
    mMap->content().add(mLayerWay, 10);
    mMap->onScroll([this] { loadGrounds(); });
    add(mMap);
    addHeader();
    placeAvatar();
    mMap->setOffset({0, size().height / 2 - mLevels[mStand - 1]->parent()->position().y});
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
        showArrival();
    };
    const auto tellEnergy = [](Layout& header) {
        const PlayerData& player = account().player;
        if (player.mStrength < 100) showToast(header.get<Node>("LifeBarNode"), player.mLifeCountDownStr);
    };
    const auto pokeStars = [star](Layout& header) {
        showToast(header.get<Node>("starbutton"), getMessage(text("Hintstar0", engine().looks.range(1, 3))));
        star->play(0);
    };
    const auto header =
        load<Header>(CCBResource::UI::LEVELMAP,
                     {{"onSkipClicked", goBack}, {"onClickChoose8", tellEnergy}, {"onClickStar", pokeStars}});
    createHeadInfo(*header, HeadStyle::WorldMap, account().head.showIcon(), [] {
        const PlayerData& player = account().player;
        return HeadInfo{player.mLevel, player.mExp, float(player.mExpPercent), player.playerName};
    });
    header->StarEffect.add(star);
    header->StarCollectNumber.setText(text(account().tollgate.getTotalStar()));

    const auto refresh = [header = header.get()] { header->refresh(); };
    refresh();
    header->every(1, [refresh](double) { refresh(); });
    UIRegisterListener(*header, {{MSG_PLAYER, refresh}});
    add(header, 10);
}

void WorldMap::addLevel(int index) {
    const int id = account().tollgate.getSimpleTid(index);
    const auto enter = [this, id] {
        playButtonSound();
        account().tollgate.setTollgate(id);
        placeAvatar();
        GameScene::normalStart();
    };
    const TollgateRow& row = tables().TollgateScv.at(id);
    const auto level = load<Level>(CCBResource::UI::LEVELMAP_BUTTON_TAB(row.TollgateTap),
                                   {{"onClickLevel", enter}, {"onClickLevelsx", enter}});
    level->showProgress(index, id);
    mLayerWay->get<Node>(text("Level", index)).add(level);
    mLevels.push_back(level);
    if (Node* cage = mLayerWay->find(text("CageNode", id))) addCage(*cage, row);
}

void WorldMap::addCage(Node& cage, const TollgateRow& level) {
    const std::string tower = rewardedTower(level);
    if (tower.empty()) return;
    cage.setVisible(true);
    const bool locked = account().tollgate.getStar(level.ID) == 0;
    for (const auto part : {"CageBG", "CageFG"})
        mLayerWay->get<Node>(text(part, level.ID)).setVisible(locked);
    const auto figure = showTowerIconWithoutFrame(tower, 0.9f);
    figure->play("Idle");
    mLayerWay->get<Node>(text("Tower", level.ID)).add(figure);
}

void WorldMap::addClouds(int world) {
    const int first = (world - 1) * WORLD + 1;
    if (!config().mShowCloud || account().tollgate.isUnlock(first)) return;
    for (int k = first; k <= first + WORLD; ++k)
        for (const int type : {1, 2})
            if (Node* place = mLayerWay->find(text('C', k, 'T', type))) place->add(makeCloud(type));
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
    const TollgateRow& current = account().tollgate.getCurrentCsv();
    const int index = std::min(getTollgateIndex(current.ID), int(mLevels.size()));
    if (index == mStand) return;
    if (mStand) {
        mLevels[mStand - 1]->ButtonCircleEffect.removeChildren();
        mLevels[mStand - 1]->ButtonCircle.setVisible(true);
        mAvatar->remove();
    }
    mStand = index;
    Level& level = *mLevels[index - 1];
    const auto halo = loadArmature("Eff/UI/eff_ui_aperture/eff_ui_aperture.ExportJson");
    halo->play(0);
    level.ButtonCircleEffect.add(halo);
    level.ButtonCircle.setVisible(false);

    mAvatar = load(CCBResource::UI::LEVELMAP_AVATAR);
    mAvatar->get<Node>("PlayerAvatar").add(account().head.showIcon());
    mAvatar->setPosition(mLayerWay->fromWindow(level.AvatarNode.windowPosition())
                         + Point{float(current.ShiftX), float(current.ShiftY)});
    mLayerWay->add(mAvatar, 10);
}

void WorldMap::loadGrounds() {
    const float bottom = -mMap->offset().y, top = bottom + size().height;
    const size_t count = mLevels.size() / WORLD * 2;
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
        mMap->content().add(ground, 9, tag);
    }
}
