#include "base/Digest.h"
#include "base/Text.h"
#include "engine/Engine.h"
#include "engine/Label.h"
#include "engine/Sprite.h"
#include "engine/Window.h"

#include <benchmark/benchmark.h>

namespace {
/// A program with a picture in memory for a screen.
struct Program {
    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("krovant-" + randomToken());
    Window window{{.offscreen = true}};
    Renderer bare{true};
    Engine program{{folder, window.points()}};
    ~Program() { std::filesystem::remove_all(folder); }

    Renderer& renderer(bool isBare) { return isBare ? bare : window.renderer(); }
    /// One frame: a step of the program, and its picture.
    void frame(bool isBare) {
        program.tick();
        renderer(isBare).begin(window.points(), 640, 960);
        program.draw(renderer(isBare));
        renderer(isBare).end();
    }
};

Ref<Frame> picture() {
    auto frame = make<Frame>();
    frame->texture = make<Texture>(Picture{32, 32, std::vector<uint8_t>(32 * 32 * 4, 200)});
    frame->size = {16, 16};
    frame->trimmed = {0, 0, 16, 16};
    frame->part = {0, 0, 1, 1};
    return frame;
}

Point placeOf(int i, int step) { return {float((i * 37 + step) % 640), float((i * 91 + step) % 960)}; }

/// Nodes of the scene, each moved and turned every step.
void sprites(benchmark::State& state, bool bare) {
    Program program;
    const Ref<Frame> frame = picture();
    std::vector<Ref<Sprite>> all;
    for (int i = 0; i < state.range(0); ++i) {
        all.push_back(make<Sprite>(frame));
        engine().director.scene().add(all.back());
    }
    int step = 0;
    for (auto _ : state) {
        ++step;
        for (int i = 0; i < int(all.size()); ++i) {
            all[size_t(i)]->setPosition(placeOf(i, step));
            all[size_t(i)]->setRotation(float(i + step));
        }
        program.frame(bare);
    }
    state.counters["draws"] = program.renderer(bare).draws();
}

/// The same quads pushed straight into the batcher.
void quads(benchmark::State& state, bool bare) {
    Program program;
    const Ref<Frame> frame = picture();
    Renderer& renderer = program.renderer(bare);
    int step = 0;
    for (auto _ : state) {
        ++step;
        renderer.begin(program.window.points(), 640, 960);
        for (int i = 0; i < state.range(0); ++i) {
            const float angle = float(i + step) * float(M_PI / 180);
            const float sine = std::sin(angle), cosine = std::cos(angle);
            const Point place = placeOf(i, step);
            renderer.frame(*frame, {cosine, sine, -sine, cosine, place.x, place.y}, WHITE);
        }
        renderer.end();
    }
    state.counters["draws"] = renderer.draws();
}

/// Labels whose text changes every frame. After a second no texture is made any more.
void texts(benchmark::State& state) {
    Program program;
    std::vector<Ref<Label>> labels;
    for (int i = 0; i < state.range(0); ++i) {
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
        program.frame(false);
    };
    for (int i = 0; i < 60; ++i) frame();
    const int before = program.window.renderer().texturesMade();
    for (auto _ : state) frame();
    state.counters["textures"] = program.window.renderer().texturesMade() - before;
}
}

BENCHMARK_CAPTURE(sprites, , false)->Name("Sprites")->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(quads, , false)->Name("Quads")->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(sprites, , true)->Name("Sprites/bare")->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(quads, , true)->Name("Quads/bare")->Arg(10000)->Arg(2640)->Unit(benchmark::kMillisecond);
BENCHMARK(texts)->Name("Text")->Arg(200)->Unit(benchmark::kMillisecond);
