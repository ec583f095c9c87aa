/*
 * Measures many animated figures at once. The figure is written as a file into a temporary folder
 * and loaded from there, its one picture is added from memory, and copies of it are put into the
 * scene. Each round is one tick and one drawing with the bare renderer.
 */
#include "base/Json.h"
#include "base/TemporaryFolder.h"
#include "benchmarks/PlainFrame.h"
#include "engine/Engine.h"

#include <benchmark/benchmark.h>

namespace {
/// A figure of eight parts that all move all the time.
std::string figure() {
    Json bones = Json::array(), tracks = Json::array();
    for (int i = 0; i < 8; ++i) {
        const std::string name = text("part", i);
        // The first part has no parent and the other seven hang on it, so its movement carries
        // them along.
        bones.push_back({{"name", name}, {"parent", i ? "part0" : ""}, {"picture", "part.png"}});
        tracks.push_back({{"bone", name}, {"channel", "y"}, {"keys", {0, 0, 0, 0.5, 10, 1, 1, 0, 1}}});
        tracks.push_back({{"bone", name}, {"channel", "turn"}, {"keys", {0, 0, 0, 1, 360, 0}}});
    }
    return Json{{"box", {0, 0, 80, 80}},
                {"bones", bones},
                {"animations", {{{"name", "Idle"}, {"seconds", 1}, {"loop", true}, {"tracks", tracks}}}}}
        .dump();
}

/// So many of them on the screen: a step and a picture, without the work of the graphics card.
void armatures(benchmark::State& state, int count) {
    const TemporaryFolder folder;
    Engine program({folder});
    writeFile(folder / "figure.ExportJson", figure());
    program.files.addSearchPath(folder);
    program.armatures.load("figure.ExportJson");
    program.frames.add("part.png", makePlainFrame());

    for (int i = 0; i < count; ++i) {
        auto armature = make<Armature>("figure");
        // The remainders scatter the figures over the screen, but equally in each run: number 20
        // stands at 100, 860.
        armature->setPosition(float(i * 37 % 640), float(i * 91 % 960));
        // Speeds of 0.9, 1.0 and 1.1 in turn let the figures drift out of step.
        armature->setSpeed(0.9f + float(i % 3) * 0.1f);
        armature->play(0);
        program.director.scene().add(armature);
    }
    Renderer bare(true);
    for (auto _ : state) {
        program.tick();
        bare.begin(program.window(), 640, 960);
        program.draw(bare);
        bare.end();
    }
}
}

BENCHMARK_CAPTURE(armatures, , 330)->Name("Armatures/330/bare")->Unit(benchmark::kMicrosecond);
