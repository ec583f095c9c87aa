#include "art/Gear.h"

#include "art/Description.h"
#include "base/Text.h"

namespace {
/// "main #b4bbc4 trim #a08a68" as a style sheet. The dark side of the main colour follows from it.
std::string readColours(const Line& look) {
    std::string style;
    for (size_t i = 1; i < look.words.size(); i += 2) {
        const auto colour = toNumber("0x" + look.word(i + 1).substr(1));
        if (!colour) look.fail("no colour: " + look.word(i + 1));
        const auto paint = [&](const std::string& part, int share) {
            const auto channel = [&](int shift) { return (int(*colour) >> shift & 255) * share / 10; };
            style += text(".", part, "{fill:rgb(", channel(16), ",", channel(8), ",", channel(0), ")}");
        };
        paint(look.word(i), 10);
        if (look.word(i) == "main") paint("dark", 7);
    }
    return style;
}
}

std::map<std::string, std::vector<Drawing>> readGear(const std::filesystem::path& root) {
    std::map<std::string, std::vector<Drawing>> atlases;
    std::vector<Drawing> shapes;
    for (const Line& hero : readDescription(root / "art/gear.txt")) {
        if (shapes.empty()) shapes = readDrawings(root / "art/figures/gear.svg");
        std::vector<Drawing>& pieces = atlases[text("tower/", hero.word(1), "/equip")];
        std::vector<Drawing>& icons = atlases[text("tower/", hero.word(1), "/icon")];
        const auto add = [&](const std::string& shape, const std::string& frame) {
            const auto found = std::find_if(shapes.begin(), shapes.end(),
                                            [&](const Drawing& one) { return one.id == shape; });
            if (found == shapes.end()) hero.fail("no picture " + shape);
            pieces.push_back(*found);
            pieces.back().frame = frame + ".png";
        };
        add("nothing", "bangdingdian_" + hero.word(2)); // what a bone shows that wears nothing
        for (const Line& look : hero.below) {
            std::string svg = *shapes[0].svg;
            svg.insert(svg.rfind("</svg>"), "<style>" + readColours(look) + "</style>");
            const auto coloured = std::make_shared<const std::string>(std::move(svg));
            for (const auto& [slot, word] : {std::pair{"wpn", 3}, {"shd", 4}, {"hat", 5}}) {
                add(hero.word(size_t(word)), text(slot, "_", hero.word(0), "_", look.word(0)));
                pieces.back().svg = coloured;
                pieces.back().outline();
                icons.push_back(pieces.back());
                icons.back().frame.insert(0, "icn_");
            }
        }
    }
    return atlases;
}
