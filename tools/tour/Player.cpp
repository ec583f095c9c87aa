#include "tools/tour/Player.h"

#include "base/Require.h"
#include "engine/Shapes.h"
#include "src/battle/GameScene.h"
#include "src/common/BackKey.h"
#include "src/common/Config.h"
#include "tools/defender/Defender.h"
#include "tools/defender/Pupil.h"

namespace fs = std::filesystem;

namespace {
Point middleOf(const Node& node) { return node.toWindow({node.size().width / 2, node.size().height / 2}); }
}

Player::Player(const fs::path& folder, int width, int height)
    : mFolder(folder), mWindow({.width = width, .height = height, .offscreen = true}),
      mRun(folder / "state", mWindow.points(), fromCalendar({2026, 3, 3, 12, 0, 0, 0})) {
    fs::remove_all(folder);
    fs::create_directories(folder);
    restart();
}

void Player::restart(const std::string& serverAddress) {
    mRun.start();
    engine().frames.readAhead = true;
    config().ServerURL = serverAddress;
    mRun.step();
}

void Player::lookAway() {
    for (const AppEvent event : {AppEvent::Background, AppEvent::Foreground}) engine().device.raise(event);
    mRun.step();
}

bool Player::sees(const std::string& name) const { return findShown(engine().director.scene(), name); }

Node& Player::wait(const std::string& name) {
    Node* found = nullptr;
    const auto shows = [&] { return (found = findShown(engine().director.scene(), name)) != nullptr; };
    if (wait(shows)) return *found;
    see("stuck");
    throw std::runtime_error("there is no " + name);
}

bool Player::wait(const std::function<bool()>& moment) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (std::chrono::steady_clock::now() < end) {
        const bool busy = engine().director.fading() || server().isConnecting();
        if (!busy && moment()) return true;
        mRun.step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // servers and loads need time of their own
    }
    return false;
}

void Player::tap(const std::string& name) {
    wait(name);
    for (int i = 0; i < 20; ++i) mRun.step(); // boxes grow when they come
    tap(middleOf(wait(name)));
}

void Player::turnPage(const std::string& name) {
    const Point middle = middleOf(wait(name));
    swipe(middle + Point{100, 0}, middle - Point{100, 0});
}

void Player::goBack() {
    wait();
    pass(0.5); // boxes grow when they come
    engine().guard([] { engine().keyReleased(BACK_KEY); });
    mRun.step();
}

void Player::pass(double seconds) {
    for (int i = 0; i < int(seconds * 60); ++i) mRun.step();
}

bool Player::answer() {
    const auto asked = nextAnswer(engine().director.scene());
    if (!asked) return false;
    see("a lesson", "", 0);
    swipe(asked->from, asked->to);
    return true;
}

void Player::learn() {
    const auto isHeld = [] {
        const auto* const scene = dynamic_cast<GameScene*>(&engine().director.scene());
        return scene && scene->battle() && !scene->battle()->isShowMonster;
    };
    constexpr double PATIENCE = 2, LONGEST = 120; // screens need time to come
    double quiet = 0;
    for (double passed = 0; quiet < PATIENCE || isHeld(); passed += 0.5) {
        require(passed < LONGEST, "a lesson does not end");
        pass(0.5);
        wait();
        quiet = answer() ? 0 : quiet + 0.5;
    }
}

void Player::fight(double seconds) {
    const Ref<GameScene> scene = dynamic_cast<GameScene*>(&engine().director.scene());
    for (; seconds > 0 && !scene->battle()->isOver(); seconds -= 0.5) {
        if (!answer() && scene->battle()->isPlaying())
            if (const auto gesture = nextGesture(*scene->battle())) swipe(gesture->from, gesture->to);
        pass(0.5);
    }
}

void Player::see(const std::string& title, const std::string& name, double seconds) {
    if (!name.empty()) wait(name);
    pass(seconds);
    const std::string file = text(padded(++mPictures, 2), ' ', title, ".png");
    const Picture picture = mWindow.picture();
    writeFile(mFolder / file, encodePng(picture));

    const auto behind = make<ColorLayer>(WHITE);
    engine().director.scene().add(behind, std::numeric_limits<float>::lowest());
    // Soft edges that lie over each other may let a trace of it through.
    const bool filled = std::ranges::equal(picture.pixels, mWindow.picture().pixels,
                                           [](int before, int now) { return std::abs(now - before) <= 2; });
    behind->remove();
    require(filled, file, " does not fill the window");
}

std::string Player::read(const std::string& name) { return dynamic_cast<Label&>(wait(name)).text(); }
