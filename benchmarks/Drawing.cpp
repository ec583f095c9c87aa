#include "base/TemporaryFolder.h"
#include "base/Text.h"
#include "benchmarks/PlainFrame.h"
#include "engine/Engine.h"
#include "engine/Label.h"
#include "engine/Sprite.h"
#include "engine/Window.h"

#include <benchmark/benchmark.h>

namespace {
/// A program with a picture in memory for a screen.
struct Program {
    explicit Program(bool isBare) : renderer(isBare ? bare : window.renderer()) {}

    TemporaryFolder folder;
    Window window{{.offscreen = true}};
    Renderer bare{true};
    Renderer& renderer;
    Engine program{{folder, window.points()}};

    /// One frame: a step of the program, and its picture.
    void frame() {
        program.tick();
        renderer.begin(window.points(), 640, 960);
        program.draw(renderer);
        renderer.end();
    }
};

Point placeOf(int i, int step) { return {float((i * 37 + step) % 640), float((i * 91 + step) % 960)}; }

/// Nodes of the scene, each moved and turned every step.
void sprites(benchmark::State& state, int count, bool bare) {
    Program program(bare);
    const Ref<Frame> shown = makePlainFrame();
    std::vector<Ref<Sprite>> all;
    for (int i = 0; i < count; ++i) {
        all.push_back(make<Sprite>(shown));
        engine().director.scene().add(all.back());
    }
    int step = 0;
    const auto frame = [&] {
        ++step;
        for (int i = 0; i < count; ++i) {
            all[size_t(i)]->setPosition(placeOf(i, step));
            all[size_t(i)]->setRotation(float(i + step));
        }
        program.frame();
    };
    frame(); // the first one also prepares OpenGL
    for (auto _ : state) frame();
    state.counters["draws"] = program.renderer.draws();
}

/// The same quads pushed straight into the batcher.
void quads(benchmark::State& state, int count, bool bare) {
    Program program(bare);
    const Ref<Frame> shown = makePlainFrame();
    Renderer& renderer = program.renderer;
    int step = 0;
    const auto frame = [&] {
        ++step;
        renderer.begin(program.window.points(), 640, 960);
        for (int i = 0; i < count; ++i) {
            const float angle = float(i + step) * float(M_PI / 180);
            const float sine = std::sin(angle), cosine = std::cos(angle);
            const Point place = placeOf(i, step);
            renderer.frame(*shown, {cosine, sine, -sine, cosine, place.x, place.y}, WHITE);
        }
        renderer.end();
    };
    frame();
    for (auto _ : state) frame();
    state.counters["draws"] = renderer.draws();
}

/// Pictures that fill the screen several times over, from so many textures; the time of all threads. Without
/// a graphics card most of it goes into reading pixels, which shall not grow with the textures.
void textures(benchmark::State& state, int count) {
    Program program(false);
    std::vector<Ref<Frame>> frames;
    for (int i = 0; i < count; ++i) frames.push_back(makePlainFrame());
    for (int i = 0; i < 16; ++i) {
        auto sprite = make<Sprite>(frames[size_t(i % count)]);
        sprite->setScale(25);
        sprite->setPosition(float(200 + i % 2 * 240), float(200 + i % 3 * 280));
        engine().director.scene().add(sprite);
    }
    program.frame();
    for (auto _ : state) {
        program.frame();
        program.renderer.read();
    }
    state.counters["draws"] = program.renderer.draws();
}

/// Labels whose text changes every frame. After a second nothing new is brought to the graphics card.
void texts(benchmark::State& state, int count) {
    Program program(false);
    std::vector<Ref<Label>> labels;
    for (int i = 0; i < count; ++i) {
        labels.push_back(make<Label>("", 20.f));
        labels.back()->setOutline(BLACK, 2);
        labels.back()->setPosition(placeOf(i, 0));
        engine().director.scene().add(labels.back());
    }
    int step = 0;
    const auto frame = [&] {
        ++step;
        for (size_t i = 0; i < labels.size(); ++i)
            labels[i]->setText(text("金币 ", (step * 7919 + int(i) * 31) % 100000, " / Gold"));
        program.frame();
    };
    for (int i = 0; i < 60; ++i) frame();
    const int before = program.renderer.uploads();
    for (auto _ : state) frame();
    state.counters["uploads"] = program.renderer.uploads() - before;
}
}

BENCHMARK_CAPTURE(sprites, , 10000, false)->Name("Sprites/10000")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(quads, , 10000, false)->Name("Quads/10000")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(sprites, , 10000, true)->Name("Sprites/10000/bare")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(quads, , 10000, true)->Name("Quads/10000/bare")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(quads, , 2640, true)->Name("Quads/2640/bare")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(textures, , 1)->Name("Textures/1")->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(textures, , 16)
    ->Name("Textures/16")
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(texts, , 200)->Name("Text/200")->Unit(benchmark::kMillisecond);
