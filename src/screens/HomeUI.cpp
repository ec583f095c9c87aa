#include "src/screens/HomeUI.h"

#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/Effects.h"
#include "src/common/LoadingScene.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/screens/AllScreens.h"
#include "src/screens/MainUI.h"
#include "src/screens/WorldMap.h"
#include "tables/Messages.h"
#include "tables/Unlocks.h"

namespace {
enum Mode { Adventure, Endless, Events, Legion };
constexpr int COUNT = 4;
constexpr float SIDE = 0.6f; ///< scale of the islands beside the middle one
constexpr float DRAG = 30;   ///< points from which on a touch is a drag
constexpr float LOCK_SCALE = 1.4f;
constexpr Point LOCK{0, 90}; ///< on the island

struct ModeInfo {
    const char* figure;
    int level; ///< that opens it
    const char* screen;
};
constexpr std::array<ModeInfo, COUNT> MODES{{{"chuangguan", 1, ""},
                                             {"wujin", OPENS_ENDLESS, "InfinityRank"},
                                             {"huodong", OPENS_EVENTS, "ActivityStageUI"},
                                             {"geren", OPENS_LEGION, "PvpMainUI"}}};

void hang(Armature& lock) {
    lock.setScale(LOCK_SCALE);
    lock.setPosition(LOCK);
}

/// Lessons that begin on the screen of the heroes.
bool teachesHeroes() {
    return GuildHelper::needGuildChangeCharacter() || GuildHelper::needGuildEquipCompose()
           || GuildHelper::needGuildEquipAddExp();
}
bool teachesLegion() { return GuildHelper::needGuildPvpCorps() || GuildHelper::needGuildPvpBattle(); }

struct Home : Layout {
    Home();

private:
    Node &Node1 = member("Node1"), &Node2 = member("Node2"), &Node3 = member("Node3"), &Size = member("Size");
    std::array<Ref<Armature>, COUNT> mTiles;
    int mCentre = Adventure;

    enum class Drag { None, Dragging, Stepped, Refused };
    Drag mDrag = Drag::None;
    std::optional<int> mTouched; ///< the island under the finger
    bool mDragAllowed = true;    ///< not while a lesson points to an island that has just opened

    static int wrap(int mode) { return (mode + COUNT) % COUNT; }
    static bool isLocked(int mode) { return account().tollgate.getLastUnlock() < MODES[size_t(mode)].level; }
    Armature& tile(int mode) const { return *mTiles[size_t(wrap(mode))]; }

    Claim began(const Touch& touch);
    void moved(const Touch& touch);
    void ended(const Touch& touch);

    void rest(bool animated);
    /// Puts an island into the row: 0 is the middle, 1 to the right of it; from 2 on it is gone.
    void place(Armature& tile, float row);
    void follow(float way);
    /// Brings an island into the middle, if it is open.
    bool turnTo(int mode);
    void enter();

    /// Points to the way to a lesson that is due.
    void teach();
    /// Takes the lock off an island that has just opened, and points to it.
    void unlock(Mode mode, bool (*isDue)());
};

Home::Home() {
    for (size_t i = 0; i < COUNT; ++i) {
        const std::string name = text("Ui_M_", MODES[i].figure, "_01");
        mTiles[i] = loadArmature(text("Wujian/", name, '/', name, "_Act.ExportJson"));
        add(mTiles[i]);
        get<Node>(text("Mode", i + 1)).moveTo(*mTiles[i]);
        if (!isLocked(int(i))) continue;
        mTiles[i]->setShade(Shade::Grey);
        hang(*createLockArmature(*mTiles[i], false));
    }
    rest(false);
    run(call([this] {
        setTouchEnabled(true);
        teach();
    }));
    setTouch({.began = [this](const Touch& touch) { return began(touch); },
              .moved = [this](const Touch& touch) { moved(touch); },
              .ended = [this](const Touch& touch) { ended(touch); },
              .cancelled = [this](const Touch&) { rest(false); }});
    setTouchEnabled(false); // a finger would disturb an island that opens
}

void Home::rest(bool animated) {
    setTouchEnabled(true); // another finger may break off the way to a chosen island
    for (const auto& each : mTiles) {
        each->onMovement({});
        each->setVisible(false);
        each->play("daiji02");
    }
    for (const int side : {-1, 1, 0}) place(tile(mCentre + side), float(side));
    tile(mCentre).onMovement([](Armature& island, Movement movement, const std::string&) {
        if (movement == Movement::Complete) island.play("daiji");
    });
    tile(mCentre).play(animated ? "jihuo02" : "daiji");
}

void Home::place(Armature& island, float row) {
    const float distance = std::abs(row),
                scale = distance < 1 ? 1 - (1 - SIDE) * distance : SIDE * (2 - distance);
    const Point middle = Node2.position(), side = (row < 0 ? Node1 : Node3).position();
    const float rise = std::max(0.f, (scale - SIDE) / (1 - SIDE));
    island.setVisible(scale > 0);
    island.setScale(std::max(scale, 0.f));
    island.setPosition(middle.x + distance * (side.x - middle.x), side.y + rise * (middle.y - side.y));
    island.setZ(scale);
}

void Home::follow(float way) {
    const float row = way / (Node3.position().x - Node2.position().x);
    for (const int side : {-1, 0, 1, row > 0 ? -2 : 2}) place(tile(mCentre + side), float(side) + row);
}

bool Home::turnTo(int mode) {
    mode = wrap(mode);
    if (isLocked(mode)) {
        showMessageConfirm(fillText(getMessage("UnlockTollgate"), MODES[size_t(mode)].level));
        return false;
    }
    mCentre = mode;
    return true;
}

// --- Touches ---

Claim Home::began(const Touch& touch) {
    if (!shown() || !Size.containsWindow(touch.at)) return Claim::Ignore;
    mDrag = Drag::None;
    mTouched = {};
    for (const int side : {1, 0, -1})
        if (!mTouched && tile(mCentre + side).containsWindow(touch.at)) mTouched = side;
    if (mTouched == 0) tile(mCentre).play("jihuo");
    return Claim::Take;
}

void Home::moved(const Touch& touch) {
    const float way = touch.at.x - touch.start.x;
    if (mDrag == Drag::None && mDragAllowed && std::abs(way) > DRAG) {
        mDrag = isLocked(wrap(mCentre + (way > 0 ? -1 : 1))) ? Drag::Refused : Drag::Dragging;
        if (mDrag == Drag::Dragging) tile(mCentre).play("daiji02");
    }
    if (mDrag != Drag::Dragging) return;
    const float step = Node3.position().x - Node2.position().x;
    if (std::abs(way) <= step) return follow(way);
    mDrag = Drag::Stepped;
    turnTo(mCentre + (way > 0 ? -1 : 1));
    rest(true);
}

void Home::ended(const Touch& touch) {
    const float way = touch.at.x - touch.start.x;
    switch (mDrag) {
    case Drag::Refused: return rest(false);
    case Drag::Stepped: return;
    case Drag::Dragging:
        if (std::abs(way) > (Node3.position().x - Node2.position().x) / 2)
            turnTo(mCentre + (way > 0 ? -1 : 1));
        playButtonSound();
        return rest(true);
    case Drag::None: break;
    }
    if (!mTouched) return;
    if (mTouched == 0) return enter();
    playButtonSound();
    if (turnTo(mCentre + *mTouched)) rest(true);
}

void Home::enter() {
    setTouchEnabled(false);
    mDragAllowed = true;
    Armature& island = tile(mCentre);
    island.onMovement([this](Armature&, Movement movement, const std::string&) {
        if (movement != Movement::Complete) return;
        rest(false);
        if (!shown()) return; // the player has gone elsewhere meanwhile
        playButtonSound();
        if (mCentre != Adventure) return MainUI::showUI(MODES[size_t(mCentre)].screen);
        for (int world = 1; world <= account().tollgate.needDownloadNewWorld(); ++world)
            LoadingScene::downLoad(world);
        WorldMap::show();
    });
    island.play("dianji");
}

// --- Lessons ---

void Home::teach() {
    auto* const menu = dynamic_cast<MainUI*>(&engine().director.scene());
    if (!menu) return; // another scene takes its place in this very step
    if (showClipOnUI(menu->bottom().CharacterBTN, teachesHeroes)) return;
    if (GuildHelper::needGuildInfinity())
        unlock(Endless, GuildHelper::needGuildInfinity);
    else if (GuildHelper::needGuildPvpCorps())
        unlock(Legion, teachesLegion);
    else if (teachesLegion()) {
        mCentre = Legion;
        rest(true);
        showClipOnUI(tile(Legion), teachesLegion);
    } else if (GuildHelper::needGuildActivity())
        unlock(Events, GuildHelper::needGuildActivity);
    else if (GuildHelper::needGuildTreasure())
        menu->openTreasure();
}

void Home::unlock(Mode mode, bool (*isDue)()) {
    const auto mask = make<MaskLayer>(Color{0, 0, 0, 0});
    engine().director.scene().add(mask, 1000);
    mCentre = mode;
    rest(true);
    Armature& island = tile(mode);
    island.play("daiji02");
    const auto present = [=, this, &island] {
        island.onMovement([=, this](Armature& opened, Movement movement, const std::string&) {
            if (movement != Movement::Complete) return;
            mask->remove();
            mDragAllowed = false;
            opened.play("daiji");
            showClipOnUI(opened, isDue);
        });
        island.play("jihuo02");
    };
    const auto lock = createLockArmature(island, true, {*this, present});
    hang(*lock);
    lock->onFrame([](Bone&, const std::string& event, int, int) {
        if (event == "onSoundCB") engine().audio.playEffect("music/Unlocked.mp3");
    });
}
}

Screen makeHomeUI() {
    return {.show = [](const Json&) { return load<Home>(CCBResource::UI::MAIN_TAB1); }};
}

void HomeUI::leadToTeam() {
    MainUI* const menu = dynamic_cast<MainUI*>(&engine().director.scene());
    if (menu && GuildHelper::needGuildChangeCharacter())
        MainUI::showUI("HomeUI", {}, [menu] { showClipOnUI(menu->bottom().CharacterBTN, teachesHeroes); });
}

bool HomeUI::hasLesson() {
    return GuildHelper::needGuildInfinity() || GuildHelper::needGuildPvpCorps()
           || GuildHelper::needGuildActivity() || GuildHelper::needGuildTreasure()
           || GuildHelper::needGuildEquipCompose();
}
