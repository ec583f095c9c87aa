#include "tools/random-player/RandomPlayer.h"

#include "base/Require.h"
#include "base/Text.h"
#include "engine/Button.h"
#include "engine/Window.h"
#include "src/account/Account.h"
#include "src/battle/GameScene.h"
#include "tools/defender/Defender.h"

#include <fstream>

namespace {
constexpr size_t REMEMBERED = 30; ///< deeds
constexpr double START = 1'750'000'000;

/// The buttons that the player can see.
void findButtons(Node& below, std::vector<Button*>& found) {
    if (!below.visible()) return;
    if (auto* button = dynamic_cast<Button*>(&below)) found.push_back(button);
    for (const Ref<Node>& child : below.children()) findButtons(*child, found);
}

const Battle* runningBattle() {
    const auto* scene = dynamic_cast<GameScene*>(&engine().director.scene());
    const Battle* const battle = scene ? scene->battle() : nullptr;
    return battle && battle->isPlaying() ? battle : nullptr;
}

/// The next thing to touch on the way to the newest level, if it is on the screen.
std::optional<Point> wayToBattle() {
    for (const std::string& name : {std::string("Battle"), text("Level", account().tollgate.getLastUnlock())})
        if (const Node* const node = findShown(name))
            return node->toWindow({node->size().width / 2, node->size().height / 2});
    const Size window = engine().window();
    if (findShown("MainTab")) return Point{window.width / 2, window.height / 2 - 280};
    return {};
}

template <class T> const T& oneOf(Random& random, const std::vector<T>& all) {
    return all[size_t(random.range(0, int64_t(all.size()) - 1))];
}
}

RandomPlayer::RandomPlayer(const std::filesystem::path& folder, uint64_t seed)
    : mRandom(seed), mRun(folder / "state", {640, 960}, START + double(mRandom.range(0, 14 * 86400))),
      mNetwork(folder / "servers", mRun.clock, mRandom) {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    redirectLog([log = std::make_shared<std::ofstream>(folder / "log.txt")](std::string_view line) {
        *log << line << std::endl;
    });
    restart();
}

RandomPlayer::~RandomPlayer() { redirectLog({}); }

template <class... Parts> void RandomPlayer::note(const Parts&... parts) {
    mStory.push_back(text(seconds(), " s: ", parts...));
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
    if (mSteps % 10 == 0) { // to draw is a part of the game, too
        mBare.begin(engine().window(), 640, 960);
        engine().draw(mBare);
        mBare.end();
    }
}

void RandomPlayer::restart() {
    mRun.window = oneOf<Size>(mRandom, {{640, 960}, {640, 1136}, {720, 960}});
    note("start in ", mRun.window.width, " x ", mRun.window.height);
    mFingers.clear();
    mNetwork.forget();
    mRun.start([this](const std::string& address, const std::string& body, auto done) {
        mNetwork.post(address, body, std::move(done));
    });
    // Some players try every corner of the console, too, and some do not pay.
    engine().device.settings.RunningMode = int(mRandom.range(0, 4) == 0);
    engine().device.settings.StoreAnswer = int(-mRandom.range(0, 2));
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
    if (dice < 50) return interrupt();
    if (dice < 100) return wait();
    if (dice < 7000 && engine().textInput()) return type();
    if (dice < 9800)
        if (const Battle* const battle = runningBattle()) return defend(*battle);
    touch();
}

/// The middle of a button, or somewhere in it or beside it, or anywhere. Buttons that were touched less go
/// first, and the way to the next battle is not left to chance alone.
Point RandomPlayer::place() {
    if (mRandom.range(0, 19) == 0)
        if (const auto way = wayToBattle()) return *way;
    std::vector<Button*> buttons;
    findButtons(engine().director.scene(), buttons);
    const Size window = engine().window();
    if (buttons.empty() || mRandom.range(0, 3) == 0)
        return {float(mRandom.real()) * window.width, float(mRandom.real()) * window.height};
    int* least = nullptr;
    const Button* chosen = nullptr;
    for (int64_t i = mRandom.range(1, 4); i > 0; --i) {
        const Button* const button = oneOf(mRandom, buttons);
        const Point at = button->windowPosition();
        int& times = mTouched[{buttons.size(), int(at.x) / 20, int(at.y) / 20}];
        if (!least || times < *least) least = &times, chosen = button;
    }
    ++*least;
    const Button& button = *chosen;
    const float reach = mRandom.range(0, 3) == 0 ? 1.3f : 0;
    const auto share = [&] { return 0.5f + (float(mRandom.real()) - 0.5f) * reach; };
    return button.toWindow({button.size().width * share(), button.size().height * share()});
}

/// A finger comes, moves or goes. Most of them only tap.
void RandomPlayer::touch() {
    Touches& touches = engine().touches;
    const int finger = mRandom.range(0, 9) == 0 ? int(mRandom.range(1, 2)) : 0;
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

/// Who only tries things never wins: battles are fought with sense.
void RandomPlayer::defend(const Battle& battle) {
    const auto gesture = nextGesture(battle);
    if (!gesture) return;
    note("move from ", gesture->from.x, ' ', gesture->from.y, " to ", gesture->to.x, ' ', gesture->to.y);
    constexpr int HAND = 3;
    engine().guard([&] { engine().touches.began(HAND, gesture->from); });
    for (int i = 0; i < 6; ++i) step();
    engine().guard([&] { engine().touches.moved(HAND, gesture->to); });
    engine().guard([&] { engine().touches.ended(HAND, gesture->to); });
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
    case 5: note("key"); return engine().guard([] { engine().keyReleased(96); });
    case 6:
        mNetwork.faults = mRandom.range(0, 1) ? 0.3 : 0;
        return note("of all requests ", mNetwork.faults, " go wrong");
    default: note("hours pass"); mRun.clock.time += double(mRandom.range(1, 30)) * 3600;
    }
}

void RandomPlayer::wait() {
    const int64_t length = mRandom.range(1, 20);
    note("waits ", length, " s");
    for (int64_t i = 0; i < length * 60; ++i) step();
}

void RandomPlayer::rest() {
    note("rests");
    engine().guard([] { engine().touches.cancelAll(); });
    mFingers.clear();
    mNetwork.faults = 0;
    for (int i = 0; i < 60 * 60; ++i) step();
    require(!server().isConnecting(), "the game waits for a reply that never comes");
    restart();
}
