#include "tools/tour/Player.h"

#include "base/Require.h"
#include "src/battle/GameScene.h"
#include "src/frame/Config.h"
#include "tools/defender/Defender.h"

namespace fs = std::filesystem;

Player::Player(const fs::path& folder)
    : mFolder(folder), mRun(folder / "state", mWindow.points(), Clock().now()) {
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
    engine().device.raise(AppEvent::Background);
    mRun.step();
}

bool Player::sees(const std::string& name) const { return findShown(name); }

Node& Player::wait(const std::string& name) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (std::chrono::steady_clock::now() < end) {
        const bool busy = engine().director.fading() || server().isConnecting();
        if (Node* node = busy ? nullptr : findShown(name)) return *node;
        mRun.step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1)); // servers and loads need time of their own
    }
    see("stuck");
    throw std::runtime_error("there is no " + name);
}

void Player::tap(const std::string& name) {
    wait(name);
    for (int i = 0; i < 20; ++i) mRun.step(); // boxes grow when they come
    const Node& node = wait(name);
    tap(node.toWindow({node.size().width / 2, node.size().height / 2}));
}

void Player::swipe(Point from, Point to) {
    engine().guard([&] { engine().touches.began(0, from); });
    for (int i = 0; i < 6; ++i) mRun.step();
    engine().guard([&] { engine().touches.moved(0, to); });
    engine().guard([&] { engine().touches.ended(0, to); });
    mRun.step();
}

void Player::pass(double seconds) {
    for (int i = 0; i < int(seconds * 60); ++i) mRun.step();
}

void Player::fight(double seconds) {
    const Ref<GameScene> scene = dynamic_cast<GameScene*>(&engine().director.scene());
    for (; seconds > 0 && !scene->battle()->isOver(); seconds -= 0.5) {
        if (scene->battle()->isPlaying())
            if (const auto gesture = nextGesture(*scene->battle())) swipe(gesture->from, gesture->to);
        pass(0.5);
    }
}

void Player::see(const std::string& title, const std::string& name, double seconds) {
    if (!name.empty()) wait(name);
    pass(seconds);
    const std::string file = text(padded(++mPictures, 2), ' ', title, ".png");
    writeFile(mFolder / file, encodePng(mWindow.picture()));
}

std::string Player::read(const std::string& name) { return dynamic_cast<Label&>(wait(name)).text(); }
