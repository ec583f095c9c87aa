#include "art/Atlas.h"
#include "art/Baker.h"
#include "art/Figures.h"
#include "base/Files.h"
#include "base/Text.h"

#include <iostream>

namespace {
namespace fs = std::filesystem;

/// The two sets of art: pixels for a point, and the ending of the folders.
struct Density {
    float pixels;
    const char* ending;
};
constexpr Density DENSITIES[] = {{2, ""}, {1, "-sd"}};

/// The programs that draw are a part of what every picture depends on.
std::string drawingCode(const fs::path& root) {
    return readFile(root / "art/Pictures.cpp").value_or("") + readFile(root / "art/Atlas.cpp").value_or("");
}

void bakeFigures(Baker& baker, const fs::path& root, const fs::path& data, bool pictures) {
    const Figures figures(root);
    for (const Density density : DENSITIES)
        for (const auto& [file, json] : figures.files()) {
            const fs::path out = data / text("armature", density.ending) / (file + ".ExportJson");
            baker.add(out, json, [out, &json = json] { writeFile(out, json); });
        }
    if (!pictures) return baker.run();

    const auto drawings = figures.drawings();
    const std::vector<Spot> spots = arrange(drawings);
    const int pages = 1 + std::max_element(spots.begin(), spots.end(), [](Spot a, Spot b) {
                              return a.page < b.page;
                          })->page;
    for (const Density density : DENSITIES)
        for (int page = 0; page < pages; ++page) {
            std::string content = drawingCode(root);
            for (size_t i = 0; i < drawings.size(); ++i)
                if (spots[i].page == page) content += drawings[i].content();
            const fs::path name = data / text("armature", density.ending) / Figures::pageName(page);
            baker.add(name.string() + ".plist", content,
                      [=, &drawings, &spots] { writePage(name, drawings, spots, page, density.pixels); });
        }
    baker.run();
}
}

/// bake ROOT DATA [data]: makes all art in the folder DATA; with "data" only what no picture is needed for.
int main(int count, char** words) {
    try {
        if (count < 3) throw std::runtime_error("bake ROOT DATA [data]");
        const fs::path root = words[1], data = words[2];
        Baker baker(data / "baked.json");
        bakeFigures(baker, root, data, count < 4);
    } catch (const std::exception& problem) {
        std::cerr << "bake: " << problem.what() << '\n';
        return 1;
    }
}
