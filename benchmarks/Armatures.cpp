#include "base/Digest.h"
#include "base/Json.h"
#include "engine/Engine.h"

#include <benchmark/benchmark.h>

namespace {
/// A file with eight moving parts, five keys each.
std::string figureFile() {
    Json bones = Json::array(), keys = Json::array();
    for (int bone = 0; bone < 8; ++bone) {
        bones.push_back({{"name", text("bone", bone)}, {"picture", "part.png"}, {"box", {-8, -8, 16, 16}}});
        Json own = Json::array();
        for (const int frame : {0, 15, 30, 45, 60})
            for (const double number :
                 {double(frame), 1.0, 0.1, -0.1, 1.0, double(bone * 5), frame / 6.0, 1.0})
                own.push_back(number);
        keys.push_back(own);
    }
    return Json{{"box", {-20, 0, 40, 50}},
                {"bones", bones},
                {"names", {"walk"}},
                {"animations", {{{"length", 60}, {"loops", true}, {"keys", keys}}}}}
        .dump();
}

/// Figures all over a screen, each in its own moment, stepped and drawn without a graphics card.
void armatures(benchmark::State& state) {
    const auto folder = std::filesystem::temp_directory_path() / ("krovant-" + randomToken());
    {
        Engine program{{folder}};
        Renderer renderer(true);
        writeFile(folder / "figure.ExportJson", figureFile());
        program.files.addSearchPath(folder);
        program.armatures.load("figure.ExportJson");
        auto frame = make<Frame>();
        frame->texture = make<Texture>(Picture{16, 16, std::vector<uint8_t>(16 * 16 * 4, 200)});
        frame->size = {16, 16};
        frame->trimmed = {0, 0, 16, 16};
        frame->part = {0, 0, 1, 1};
        program.frames.add("part.png", frame);

        for (int i = 0; i < state.range(0); ++i) {
            auto figure = make<Armature>("figure");
            figure->setPosition(float(i * 37 % 640), float(i * 91 % 960));
            figure->setSpeed(0.9f + 0.2f * float(i % 7) / 7);
            figure->play(0);
            program.director.scene().add(figure);
        }
        for (auto _ : state) {
            program.tick();
            renderer.begin(program.window(), 640, 960);
            program.draw(renderer);
            renderer.end();
        }
    }
    std::filesystem::remove_all(folder);
}
}

BENCHMARK(armatures)->Name("Armatures/bare")->Arg(330)->Unit(benchmark::kMillisecond);
