#include "art/Atlas.h"
#include "art/Baker.h"
#include "art/Figures.h"
#include "art/Font.h"
#include "art/Gear.h"
#include "art/Sounds.h"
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

void bakeAtlases(Baker& baker, const fs::path& root, const fs::path& data, const char* folder,
                 const std::map<std::string, std::vector<Drawing>>& atlases) {
    for (const auto& [atlas, drawings] : atlases) {
        std::string content = drawingCode(root);
        for (const Drawing& drawing : drawings) content += drawing.frame + drawing.content();
        for (const Density density : DENSITIES) {
            const fs::path out = data / text(folder, density.ending) / atlas;
            baker.add(out.string() + ".plist", content,
                      [out, drawings, pixels = density.pixels] { writeAtlas(out, drawings, pixels); });
        }
    }
}

void bakeFigures(Baker& baker, const fs::path& root, const fs::path& data) {
    const Figures figures = readFigures(root);
    for (const Density density : DENSITIES)
        for (const auto& [file, json] : figures.files) {
            const fs::path out = data / text("armature", density.ending) / (file + ".ExportJson");
            baker.add(out, json, [out, json] { writeFile(out, json); });
        }
    bakeAtlases(baker, root, data, "armature", figures.atlases);
}

/// An SVG file becomes an atlas of the pictures in it that have an id, or else one picture file, in the
/// folder where it lies.
void bakePictures(Baker& baker, const fs::path& root, const fs::path& data) {
    for (const auto& entry : fs::recursive_directory_iterator(root / "art")) {
        const fs::path file = entry.path(), name = fs::relative(file, root / "art").replace_extension();
        if (file.extension() != ".svg" || *name.begin() == "figures") continue;
        const std::string content = drawingCode(root) + readFile(file).value_or("");
        for (const Density density : DENSITIES) {
            const fs::path out = data / text("plist", density.ending) / name;
            const float pixels = density.pixels;
            const bool atlas = content.find("<svg id=") != std::string::npos;
            baker.add(out.string() + (atlas ? ".plist" : ".png"), content, [=] {
                const std::vector<Drawing> drawings = readDrawings(file);
                if (!atlas) return writeFile(out.string() + ".png", encodePng(draw(drawings[0], pixels)));
                writeAtlas(out, drawings, pixels);
            });
        }
    }
}

void bakeSounds(Baker& baker, const fs::path& root, const fs::path& data) {
    const std::string code = readFile(root / "art/Sounds.cpp").value_or("");
    for (const Sound& sound : readSounds(root / "art/sounds")) {
        const fs::path out = data / (sound.file + ".mp3");
        baker.add(out, code + sound.content(), [=] { sound.write(out); });
    }
}

/// The font of the game is a free one under the name that layouts use, with the shapes that Chinese readers
/// know.
void bakeFont(Baker& baker, const fs::path& data) {
    const fs::path fonts = "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc";
    const fs::path licence = "/usr/share/doc/fonts-noto-cjk/copyright";
    const fs::path out = data / "font/JYT.TTF";
    const char* family = "Noto Sans CJK SC";
    baker.add(out, text(fonts.string(), fs::file_size(fonts), family), [=] {
        writeFile(out, fontFrom(readFile(fonts).value_or(""), family));
        fs::copy_file(licence, data / "font/JYT-licence.txt", fs::copy_options::overwrite_existing);
    });
}
}

/// bake ROOT DATA: makes all art in the folder DATA.
int main(int count, char** words) {
    try {
        if (count != 3) throw std::runtime_error("bake ROOT DATA");
        const fs::path root = words[1], data = words[2];
        Baker baker(data / "baked.json");
        bakeFigures(baker, root, data);
        bakePictures(baker, root, data);
        bakeAtlases(baker, root, data, "plist", readGear(root));
        bakeSounds(baker, root, data);
        bakeFont(baker, data);
        baker.run();
        baker.removeOthers();
    } catch (const std::exception& problem) {
        std::cerr << "bake: " << problem.what() << '\n';
        return 1;
    }
}
