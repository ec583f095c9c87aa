#include "tools/random-player/RandomPlayer.h"

#include "base/Require.h"
#include "base/Text.h"
#include "engine/Button.h"
#include "engine/Window.h"
#include "server/BattleLimits.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/BattleFlow.h"
#include "src/battle/GameScene.h"
#include "src/common/BackKey.h"
#include "src/common/MessageBox.h"
#include "src/screens/MainUI.h"
#include "tables/Tables.h"
#include "tables/Unlocks.h"
#include "tools/defender/Defender.h"
#include "tools/defender/Pupil.h"
#include "tools/run/Veteran.h"

#include <fstream>

namespace {
constexpr size_t REMEMBERED = 30; ///< deeds
constexpr double START = 1'750'000'000;

void findButtons(Node& below, std::vector<Button*>& found) {
    if (!below.visible()) return;
    if (auto* button = dynamic_cast<Button*>(&below)) found.push_back(button);
    for (const Ref<Node>& child : below.children()) findButtons(*child, found);
}

/// What a lesson asks for, or a good move in the battle.
std::optional<Gesture> sensibleMove() {
    const Node& shown = engine().director.scene();
    if (const auto answer = nextAnswer(shown)) return answer;
    const auto* scene = dynamic_cast<const GameScene*>(&shown);
    return scene && scene->battle() && scene->battle()->isPlaying() ? nextGesture(*scene->battle())
                                                                    : std::nullopt;
}

/// Whether a lesson holds the battle back. The console can set a hero to work that the lesson needs.
bool isTaught() {
    const auto* scene = dynamic_cast<const GameScene*>(&engine().director.scene());
    return scene && scene->battle() && !scene->battle()->isShowMonster;
}
}

std::vector<Button*> visibleButtons() {
    std::vector<Button*> found;
    findButtons(engine().director.scene(), found);
    return found;
}

RandomPlayer::RandomPlayer(const std::filesystem::path& folder, uint64_t seed)
    : mServers(folder / "servers"), mRandom(seed),
      mRun(folder / "state", {640, 960}, START + double(mRandom.range(0, 14 * 86400))),
      mNetwork(mServers, mRun.clock, mRandom) {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    redirectLog([this, log = std::make_shared<std::ofstream>(folder / "log.txt")](std::string_view line) {
        *log << line << std::endl;
        mRefused += line.find(TOO_MUCH) != line.npos;
    });
    restart();
}

RandomPlayer::~RandomPlayer() { redirectLog({}); }

void RandomPlayer::remember(std::string deed) {
    mStory.push_back(std::move(deed));
    if (mStory.size() > REMEMBERED) mStory.pop_front();
    logLine(mStory.back());
}

std::string RandomPlayer::story() const {
    std::string all;
    for (const std::string& deed : mStory) all += deed + '\n';
    return all;
}

void RandomPlayer::step() {
    ++mSteps;
    mNetwork.step();
    engine().settle();
    mRun.step();
    require(mRefused == 0 || mHasConsole, "the server takes an honest player for a cheat");
    if (mSteps % 10 == 0) { // to draw is a part of the game, too
        mBare.begin(engine().window(), 640, 960);
        engine().draw(mBare);
        mBare.end();
    }
}

void RandomPlayer::restart() {
    mRun.window = oneOf<Size>(mRandom, {{640, 960}, {640, 1422}, {720, 960}});
    const char* const language = mRandom.range(0, 1) ? "zh" : "en";
    setenv("LC_ALL", language, 1);
    note("start in ", mRun.window.width, " x ", mRun.window.height, ' ', language);
    mFingers.clear();
    mNetwork.forget();
    mRun.start([this](const std::string& address, const std::string& body, auto done) {
        mNetwork.post(address, body, std::move(done));
    });
    // Some players try every corner of the console, too, and some do not pay.
    mHasConsole = mRandom.range(0, 4) == 0;
    mRefused = 0;
    engine().device.settings.RunningMode = int(mHasConsole);
    engine().device.settings.StoreAnswer = int(-mRandom.range(0, 2));
}

void RandomPlayer::returnLater() {
    const int levels = int(mRandom.range(1, lastNormalLevel()));
    note("has won ", levels, " levels");
    mNetwork.stop();
    makeVeteran(mServers, levels, int(mRandom.range(0, 1000)));
    restart();
}

void RandomPlayer::play(double length) {
    for (const double end = seconds() + length; seconds() < end;) {
        act();
        for (int64_t i = mRandom.range(0, 12); i > 0; --i) step();
    }
}

void RandomPlayer::act() {
    const int64_t dice = mRandom.range(0, 9999);
    if (dice < 3) return restart();
    if (dice < 13) return findLevel();
    if (dice < 20) return compare();
    if (dice < 50) return interrupt();
    if (dice < 100) return wait();
    if (dice < 7000 && engine().textInput()) return type();
    if (dice < 200 && enterLevel()) return;
    if (dice < 400) return goBack();
    if (dice < 1500) return hurry();
    if (dice < 8000 && fight()) return;
    touch();
}

/// The middle of something, or somewhere in it or beside it, or anywhere.
Point RandomPlayer::place() {
    const std::vector<Button*> buttons = visibleButtons();
    const Size window = engine().window();
    if (buttons.empty() || mRandom.range(0, 3) == 0)
        return {float(mRandom.real()) * window.width, float(mRandom.real()) * window.height};
    const size_t count = buttons.size(), top = std::min<size_t>(count, 6); // mostly of what lies on top
    const Button& button =
        *buttons[count - 1 - size_t(mRandom.range(0, int64_t(mRandom.range(0, 2) ? top : count) - 1))];
    const float reach = mRandom.range(0, 3) == 0 ? 1.3f : 0;
    const auto share = [&] { return 0.5f + (float(mRandom.real()) - 0.5f) * reach; };
    return button.toWindow({button.size().width * share(), button.size().height * share()});
}

/// A finger comes, moves or goes. Most of them only tap.
void RandomPlayer::touch() {
    Touches& touches = engine().touches;
    const int finger = mRandom.range(0, 9) == 0 ? int(mRandom.range(1, 4)) : 0;
    const auto down = mFingers.find(finger);
    engine().guard([&] {
        if (down == mFingers.end()) {
            const Point at = mFingers[finger] = place();
            note("finger ", finger, " at ", at.x, ' ', at.y);
            touches.began(finger, at);
            if (mRandom.range(0, 2) == 0) return;
            touches.ended(finger, at);
            mFingers.erase(finger);
        } else if (mRandom.range(0, 1) == 0) {
            const Point at = down->second = place();
            note("finger ", finger, " to ", at.x, ' ', at.y);
            touches.moved(finger, at);
        } else {
            note("finger ", finger, " goes");
            mRandom.range(0, 9) ? touches.ended(finger, down->second) : touches.cancelled(finger);
            mFingers.erase(down);
        }
    });
}

/// Two thumbs press two buttons in one moment, or one presses the same twice, before the game could answer.
void RandomPlayer::hurry() {
    const Point first = place(), second = mRandom.range(0, 2) ? place() : first;
    note("in haste at ", first.x, ' ', first.y, " and ", second.x, ' ', second.y);
    mFingers.clear();
    Touches& touches = engine().touches;
    const auto call = [&](void (Touches::*what)(int, Point), int finger, Point at) {
        engine().guard([&] { (touches.*what)(finger, at); });
    };
    engine().guard([&] { touches.cancelAll(); });
    const bool together = mRandom.range(0, 1);
    call(&Touches::began, 0, first);
    if (together) call(&Touches::began, 1, second);
    if (mRandom.range(0, 1)) step();
    call(&Touches::ended, 0, first);
    if (!together) {
        for (int64_t i = mRandom.range(0, 12); i > 0; --i) step();
        call(&Touches::began, 1, second);
    }
    call(&Touches::ended, 1, second);
}

/// Who only tries things never sees the later levels: lessons and battles get sensible moves, too. False when
/// there is none to make.
bool RandomPlayer::fight() {
    const auto gesture = sensibleMove();
    if (!gesture) return false;
    move(*gesture);
    return true;
}

void RandomPlayer::move(const Gesture& gesture) {
    note("move from ", gesture.from.x, ' ', gesture.from.y, " to ", gesture.to.x, ' ', gesture.to.y);
    constexpr int HAND = 3;
    engine().guard([&] { engine().touches.began(HAND, gesture.from); });
    for (int i = 0; i < 6; ++i) step();
    engine().guard([&] { engine().touches.moved(HAND, gesture.to); });
    engine().guard([&] { engine().touches.ended(HAND, gesture.to); });
}

/// Nor does he find his way there from the menu. False in other places.
bool RandomPlayer::enterLevel() {
    const bool inMenu = dynamic_cast<const MainUI*>(&engine().director.scene());
    if (!inMenu || server().isConnecting() || isMessageShown()) return false;
    std::vector<int> levels;
    for (const TollgateRow& level : tables().TollgateScv)
        if (account().tollgate.find(level.ID)) levels.push_back(level.ID);
    const int level = levels.empty() || mRandom.range(0, 9) == 0 ? 0 : oneOf(mRandom, levels);
    const bool toLegion = account().tollgate.getLastUnlock() >= OPENS_LEGION && mRandom.range(0, 4) == 0;
    note("enters ", toLegion ? "the legion" : text("level ", level));
    engine().guard([=] {
        if (toLegion) return MainUI::showUI("PvpMainUI");
        if (!level) return BattleFlow::startInfinity();
        account().tollgate.setTollgate(level);
        BattleFlow::normalStart();
    });
    return true;
}

void RandomPlayer::goBack() {
    note("goes back");
    engine().guard([] { engine().keyReleased(BACK_KEY); });
}

void RandomPlayer::type() {
    const TextInput& input = *engine().textInput();
    const std::string words =
        oneOf<std::string>(mRandom, {"a", "洋葱", " ", "100", "&=%", "🧅", "-1", "'\"\\"});
    note("types ", words);
    engine().guard([&] {
        switch (mRandom.range(0, 5)) {
        case 0: input.erased(); break;
        case 1: input.composed(words); break;
        case 2: input.done(); break;
        default: input.typed(words); break;
        }
    });
}

/// What comes from outside the game.
void RandomPlayer::interrupt() {
    switch (const int64_t what = mRandom.range(0, 7)) {
    case 0:
    case 1:
    case 2:
    case 3: note("event ", what); return engine().device.raise(AppEvent(what));
    case 4:
        note("the window loses the focus");
        mFingers.clear();
        return engine().guard([] { engine().touches.cancelAll(); });
    case 5:
        if (isTaught()) return;
        note("opens the console");
        mHasConsole = true;
        return engine().guard([] { engine().keyReleased('`'); });
    case 6:
        mNetwork.faults = mRandom.range(0, 1) ? 0.3 : 0;
        return note("of all requests ", mNetwork.faults, " go wrong");
    default: {
        const int64_t hours = mRandom.range(-10, 30); // some set their clock back
        note(hours, " hours pass");
        mRun.clock.time += double(hours) * 3600;
    }
    }
}

void RandomPlayer::wait() {
    const int64_t length = mRandom.range(1, 20);
    note("waits ", length, " s");
    for (int64_t i = 0; i < length * 60; ++i) step();
}

/// Sends again what got lost until nothing is on its way.
void RandomPlayer::settle() {
    calmDown();
    for (int tries = 0; tries < 120; ++tries) {
        for (int i = 0; i < 30; ++i) step();
        if (const Node* const retry = findShown(engine().director.scene(), "MessageRetry")) {
            move(tap(*retry));
        } else if (!server().isConnecting()) {
            return;
        }
    }
    throw std::runtime_error("the game waits for a reply that never comes");
}

void RandomPlayer::rest() {
    compare();
    restart();
}
