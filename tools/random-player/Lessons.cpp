#include "src/battle/lessons/Lessons.h"
#include "base/Require.h"
#include "base/Text.h"
#include "engine/Button.h"
#include "server/Items.h"
#include "server/Realm.h"
#include "src/account/GuildHelper.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BattleFlow.h"
#include "src/battle/GameScene.h"
#include "src/battle/pvp/PVPScene.h"
#include "src/screens/MainUI.h"
#include "src/screens/WorldMap.h"
#include "tables/Prizes.h"
#include "tables/Tables.h"
#include "tools/defender/Defender.h"
#include "tools/defender/Pupil.h"
#include "tools/random-player/RandomPlayer.h"

/// How the random player meets lessons: with clumsy fingers, and then as somebody who does what he is shown.

namespace {
constexpr int PATIENCE = 40;  ///< touches without effect until he gives up
constexpr int FINGERTIP = 10; ///< points

/// Makes the newest account one of somebody who has won so many levels and lacks some lessons of the menus.
void makeBeginner(const std::filesystem::path& servers, int levels, Random& random) {
    RealmFile file(servers);
    Accounts accounts(file, 0);
    const Account* const newest = accounts.find(accounts.newUin() - 1);
    require(newest, "nobody has logged in");
    Account player;
    player.uin = newest->uin, player.uname = newest->uname, player.name = newest->name, player.named = true;
    const std::array heroes{"T0101", "T0201", "T0301", "T0401"};
    for (int i = 0; i < std::min(levels + 2, 4); ++i) grant(player, {heroes[size_t(i)], 1});
    for (int level = 1; level <= levels; ++level) {
        player.levels[level].stars = 0b111;
        player.steps[Lessons::keyOf(level)] = 1;
        player.exp += tables().TollgateScv.at(level).RoleExp;
        player.gold += tables().TollgateScv.at(level).Money;
    }
    // Who has had the lesson of the treasure hunt has drawn the fifth hero there.
    player.draws = levels > 3 || (levels == 3 && random.range(0, 1));
    if (player.draws) grant(player, {"T0501", 1});
    for (int lesson = Lessons::LevelUp; lesson <= Lessons::PvpBattle; ++lesson)
        if (lesson == Lessons::Treasure ? player.draws > 0 : random.range(0, 1) > 0)
            player.steps[Lessons::keyOf(lesson)] = 1;
    // What the lessons of oils and of the forge need.
    player.items[SMALL_OIL] = 5;
    for (const EquipInput& input : player.towers[0].equipment[0].row().targets().at(0)->inputs)
        if (input.count) grant(player, {input.id, input.count});
    accounts.save(player);
}

const Battle* battle() {
    const auto* const scene = dynamic_cast<const GameScene*>(&engine().director.scene());
    return scene ? scene->battle() : nullptr;
}

/// What the player sees, as far as touches change it: the layouts, and where a lesson points.
struct View {
    std::vector<const Node*> layouts;
    std::optional<Point> asked;
    bool operator==(const View&) const = default;

    void add(const Node& node) {
        if (!node.visible()) return;
        if (dynamic_cast<const Layout*>(&node)) layouts.push_back(&node);
        for (const Ref<Node>& child : node.children()) add(*child);
    }
};

View view() {
    View seen;
    seen.add(engine().director.scene());
    if (const auto asked = nextAnswer(engine().director.scene())) seen.asked = asked->from;
    return seen;
}
}

bool isPlaying() {
    const Node& scene = engine().director.scene();
    return battle() || dynamic_cast<const MainUI*>(&scene) || dynamic_cast<const WorldMap*>(&scene)
           || dynamic_cast<const PVPScene*>(&scene);
}

Gesture tap(const Node& node) {
    const Point middle = node.toWindow({node.size().width / 2, node.size().height / 2});
    return {middle, middle};
}

void RandomPlayer::logIn() {
    for (int tries = 0; tries < 200; ++tries) {
        if (isPlaying()) return;
        const char* const start = mRandom.range(0, 4) ? "StartButton" : "Random"; // when his name is refused
        for (const char* button : {"MessageYes", start, "ConfirmButton", "Start", "Agree"})
            if (const Node* const shown = findShown(engine().director.scene(), button)) {
                move(tap(*shown));
                break;
            }
        for (int i = 0; i < 20; ++i) step();
    }
    throw std::runtime_error("nobody can log in");
}

void RandomPlayer::learn() {
    std::vector<int> steps{1, 3, 4, 5, 15, 20}; // after these levels the menus have something to teach
    for (const auto& [level, teach] : LESSONS) steps.push_back(level - 1);
    const int levels = oneOf(mRandom, steps);
    mNetwork.faults = 0;
    restart();
    logIn();
    mNetwork.stop();
    makeBeginner(mServers, levels, mRandom);
    note("learns after ", levels, " levels");
    const auto fightNext = [=] {
        account().tollgate.setTollgate(levels + 1);
        BattleFlow::normalStart();
    };
    for (const std::function<void()>& way : std::initializer_list<std::function<void()>>{
             [] { MainUI::show(); }, [=] { WorldMap::show(levels + 1); }, fightNext}) {
        restart();
        logIn();
        if (!battle()) engine().guard(way); // the first one begins by itself
        for (int64_t i = mRandom.range(0, 40); i > 0; --i) blunder();
        obey();
    }
}

/// Fingers never come down in the same point twice.
Point RandomPlayer::beside(Point place, int most) {
    return place + Point{float(mRandom.range(-most, most)), float(mRandom.range(-most, most))};
}

/// Does what a lesson asks for, more or less.
void RandomPlayer::blunder() {
    for (int64_t i = mRandom.range(0, 40); i > 0; --i) step();
    const auto asked = nextAnswer(engine().director.scene());
    if (!asked) return act();
    const auto near = [this](Point place) { return beside(place, 60); };
    switch (mRandom.range(0, 11)) {
    case 0:
    case 1: return move({near(asked->from), near(asked->to)});
    case 2: return move({asked->from, place()});
    case 3: move(*asked); return move(*asked);
    case 4: touch(); return move(*asked);
    case 5: return goBack();
    case 6: mNetwork.faults = mNetwork.faults > 0 ? 0 : 0.5; return;
    case 7: return act();
    default: return move(*asked);
    }
}

void RandomPlayer::calmDown() {
    engine().guard([] { engine().touches.cancelAll(); });
    engine().device.raise(AppEvent::Foreground);
    mFingers.clear();
    mNetwork.faults = 0;
}

/// Presses something that can be reached, or goes back.
void RandomPlayer::lookAround() {
    std::vector<Gesture> taps;
    const auto [width, height] = engine().window();
    for (const Button* const button : visibleButtons())
        if (const Gesture press = tap(*button);
            button->reachable() && Rect{0, 0, width, height}.contains(press.from))
            taps.push_back(press);
    taps.empty() || mRandom.range(0, 2) == 0 ? goBack() : move(oneOf(mRandom, taps));
}

void RandomPlayer::findLevel() {
    note("comes to his senses");
    calmDown();
    for (int tries = 0, knocks = 0; !findShown(engine().director.scene(), "SuggestPower"); ++tries) {
        require(tries < 400, "no way leads to a level");
        for (int i = 0; i < 30; ++i) step();
        if (server().isConnecting() || engine().director.fading()) continue;
        if (!isPlaying()) logIn();
        const Node* island = findShown(engine().director.scene(), "Mode1");
        if (!island) island = findShown(engine().director.scene(), "Mode2");          // one step nearer to it
        const Node* const level = findShown(engine().director.scene(), "ButtonAble"); // the last open one
        if (const auto asked = nextAnswer(engine().director.scene())) {
            move(*asked);
        } else if (island && island->reachable()) {
            require(++knocks < 10, "the way to the levels is closed");
            const Point middle = tap(*island).from + Point{0, 45}; // its name stands below
            move({middle, middle});
        } else {
            knocks = 0;
            level && level->reachable() && tries % 2 ? move(tap(*level)) : lookAround();
        }
    }
}

/// Does what lessons ask for until they are silent, and then looks around. Throws when nothing that can be
/// touched leads on.
void RandomPlayer::obey() {
    calmDown();
    if (!isPlaying()) restart(), logIn();
    View seen;
    for (int vain = 0, calm = 0; calm < 3; ++vain) {
        for (int i = 0; i < 30; ++i) step();
        if (server().isConnecting() || engine().director.fading()) continue;
        if (const View now = view(); now != seen) seen = now, vain = 0, ++calm;
        require(vain < PATIENCE, "nothing leads on");
        if (battle() && battle()->isPlaying()) {
            vain = 0;
            if (const int level = battle()->level.ID; !LESSONS.contains(level) || GuildHelper::isDone(level))
                ++calm;
        }
        if (const auto asked = nextAnswer(engine().director.scene())) {
            calm = 0;
            const Point slip = beside({}, FINGERTIP);
            move({asked->from + slip, asked->to + slip});
            continue;
        }
        if (fight()) continue;
        lookAround();
    }
}
