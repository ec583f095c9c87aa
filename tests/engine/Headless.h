#pragma once
#include "base/Digest.h"
#include "engine/Engine.h"

#include <gmock/gmock.h>

#include <thread>

/// An engine of its own for each test: no window, no sound, no drawing, stepped by hand. Whatever a test has
/// shown, nothing of it may stay behind.
class Headless : public testing::Test {
protected:
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("krovant-" + randomToken());
    ManualClock clock;
    std::unique_ptr<Engine> running = std::make_unique<Engine>(Engine::Options{folder, {640, 960}, &clock});

    ~Headless() override {
        Object::destroyReleased();
        EXPECT_LE(Object::living(), std::max(mBefore, 1)) << "objects are left; only the account may be";
    }
    void TearDown() override {
        running.reset();
        std::filesystem::remove_all(folder);
    }

    static void steps(int count) {
        for (int i = 0; i < count; ++i) engine().tick();
    }
    /// Steps until something that another thread or process works on has come; false if it never does.
    bool wait(const std::function<bool()>& come) {
        for (int i = 0; i < 10'000 && !come(); ++i) {
            engine().tick();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return come();
    }
    static void seconds(double time) { steps(int(toUnits(time) / STEP)); }

    /// A node in the running scene.
    Ref<Node> stage(Size size = {}) {
        auto node = make<Node>();
        node->setSize(size);
        engine().director.scene().add(node);
        return node;
    }

private:
    const int mBefore = Object::living();
};
