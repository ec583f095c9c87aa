#include "base/Files.h"
#include "base/Json.h"
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/Shapes.h"
#include "engine/Window.h"
#include "src/battle/LevelPreview.h"
#include "src/common/Global.h"
#include "src/common/ItemIcon.h"
#include "tables/LevelMap.h"
#include "tables/Tables.h"
#include "tools/gallery/Helpers.h"
#include "tools/gallery/ScreenViews.h"
#include "tools/gallery/Sheet.h"
#include "tools/gallery/Showcase.h"

#include <iostream>

namespace {
namespace fs = std::filesystem;

/// The armature as it is after so many seconds of an animation.
Ref<Armature> posed(const std::string& name, const std::string& animation, double seconds, float scale = 1) {
    auto armature = make<Armature>(name);
    engine().director.scene().add(armature);
    armature->setScale(scale);
    armature->setSpeed(float(seconds * 60));
    armature->play(animation);
    engine().tick();
    armature->stop();
    return armature;
}

/// The seconds at which an animation is worth a look: its events, or else a moment in its middle.
std::vector<double> moments(Armature& armature, const std::string& animation) {
    std::vector<double> all;
    armature.onFrame([&](Bone&, const std::string&, int frame, int) { all.push_back((frame + 1) / 60.); });
    armature.setSpeed(1e4);
    armature.play(animation, false);
    engine().tick();
    return all.empty() ? std::vector{armature.duration(animation) * 0.4} : all;
}

/// All animations of an armature from the given one on.
void addAnimations(Sheet& sheet, const std::string& name, size_t first = 0, float scale = 1) {
    auto armature = make<Armature>(name);
    armature->setVisible(false);
    const std::string shortName = name.substr(0, name.find("_Act"));
    for (size_t i = first; i < armature->animations().size(); ++i) {
        const std::string& animation = armature->animations()[i];
        engine().director.scene().add(armature);
        for (const double seconds : moments(*armature, animation))
            sheet.add(text(shortName, "\n", animation), posed(name, animation, seconds, scale));
    }
    armature->remove();
}

/// Names of all armatures below this folder.
std::vector<std::string> armaturesIn(const fs::path& data, const std::string& folder) {
    std::vector<std::string> names;
    for (const auto& entry : fs::recursive_directory_iterator(data / "armature" / folder)) {
        if (entry.path().extension() != ".ExportJson") continue;
        engine().armatures.load(fs::relative(entry.path(), data / "armature"));
        names.push_back(entry.path().stem());
    }
    std::sort(names.begin(), names.end());
    return names;
}

void drawShowcase(Window& window, const fs::path& out) {
    engine().director.replace(makeShowcase());
    for (int i = 0; i < 330; ++i) engine().tick(); // the caterpillar has come along
    writeFile(out / "showcase.png", encodePng(window.picture()));
}

/// The hero of this atlas, dressed in every look of its gear.
void showGear(Sheet& sheet, const fs::path& data, const std::string& atlas) {
    engine().frames.load(atlas);
    const Json page = Json::parse(*readFile(data / "plist" / atlas));
    std::string bare; // what a bone shows that wears nothing; it ends in the hero's name
    for (const auto& [frame, unused] : page["frames"].items()) {
        if (frame.starts_with("bangdingdian_")) bare = frame;
        if (!frame.starts_with("wpn_")) continue;
        const std::string name = fs::path(bare.substr(bare.find('_') + 1)).stem(), look = frame.substr(4);
        auto armature = posed(name, "Idle", 0);
        for (const auto& [bone, skin] : {std::pair{"Head", bare},
                                         {"MainHand", frame},
                                         {"OffHand", "shd_" + look},
                                         {"Helmet", "hat_" + look}})
            armature->bone(bone).setSkin(0, skin);
        sheet.add(fs::path(look).stem(), armature);
    }
}

void drawHeroes(Window& window, const fs::path& data, const fs::path& out) {
    const auto names = armaturesIn(data, "Tower");
    {
        Sheet sheet(window, out / "heroes", {213, 190});
        for (const std::string& name : names) sheet.add(name, posed(name, "Idle", 0.4, 1.4f));
    }
    {
        Sheet sheet(window, out / "hero-gear", {106, 137});
        for (const int type : heroTypes())
            showGear(sheet, data, text("tower/T", padded(type, 2), "01/equip.plist"));
    }
    Sheet sheet(window, out / "hero-animations", {128, 150});
    for (const std::string& name : names) addAnimations(sheet, name);
}

void drawMonsters(Window& window, const fs::path& data, const fs::path& out) {
    const auto names = armaturesIn(data, "Monster");
    {
        Sheet sheet(window, out / "monsters", {128, 150});
        for (const std::string& name : names)
            sheet.add(name.substr(0, name.find("_Act")), posed(name, "MoveL", 0.2, 0.7f));
    }
    Sheet sheet(window, out / "monster-animations", {128, 150});
    for (const std::string& name : names) addAnimations(sheet, name, 2, 0.7f);
}

/// What effects, obstacles and signs look like halfway, small enough for a cell.
void drawEffects(Window& window, const fs::path& data, const fs::path& out) {
    Sheet sheet(window, out / "effects", {106, 120});
    for (const char* folder : {"Eff", "Wujian"})
        for (const std::string& name : armaturesIn(data, folder)) {
            const auto armature = make<Armature>(name);
            const Size size = armature->size();
            const float scale = std::min(1.f, 90 / std::max(size.width, size.height));
            const float low = armature->bounds().y < -1 ? 70 : 30;
            for (const std::string& animation : armature->animations())
                sheet.add(text(name, '\n', animation),
                          posed(name, animation, armature->duration(animation) * 0.45, scale), low);
        }
}

void drawItems(Window& window, const fs::path& out) {
    Sheet sheet(window, out / "items", {80, 96});
    const auto show = [&](const std::string& caption, const Ref<Node>& icon) {
        icon->setScale(0.7f);
        sheet.add(caption, icon, 56);
    };
    const auto add = [&](const auto& table, auto id) {
        for (const auto& row : table)
            if (const auto icon = showItemIcon(row.*id, 3)) show(row.*id, icon); // some are yet to come
    };
    add(tables().ToolCsv, &ToolRow::toolID);
    add(tables().TowerPieces, &TowerPieceRow::ID);
    add(tables().TowerCsv, &TowerRow::ID);
    add(tables().EquipCsv, &EquipRow::ID);
    for (const int amount : {1'000, 20'000, 30'000, 60'000}) {
        show("gold", showGoldIcon(amount));
        show("diamonds", showDiamondIcon(amount));
    }
}

/// Every helper on a scene of its own, as it looks after a while.
void drawHelpers(Window& window, const fs::path& out) {
    std::vector<Ref<Node>> pictures;
    for (const Helper& helper : HELPERS) {
        const auto scene = makeLayer(), ground = Ref<Node>(load("ccbUI/meadow"));
        ground->setPosition(Global::centerPoint());
        scene->add(ground, -2);
        engine().director.replace(scene);
        engine().tick();
        helper.show(*scene);
        for (int i = 0; i < helper.steps; ++i) engine().tick();
        pictures.push_back(photograph(window));
    }
    Sheet sheet(window, out / "helpers", {213, 320});
    for (size_t i = 0; i < pictures.size(); ++i) {
        pictures[i]->setScale(0.3f);
        sheet.add(HELPERS[i].name, pictures[i], 165);
    }
}

/// Every layout made small, a moment after it has come.
void drawLayouts(Window& window, const fs::path& out) {
    std::vector<fs::path> files;
    for (const char* folder : {"ccbUI", "ccbEffect", "UI"})
        for (const auto& entry : fs::recursive_directory_iterator(fs::path("res") / folder))
            if (entry.is_regular_file() && entry.path().extension() != ".xml")
                files.push_back(entry.path().lexically_relative("res"));
    std::sort(files.begin(), files.end());
    Sheet sheet(window, out / "layouts", {213, 320});
    for (const fs::path& file : files) {
        const auto layout = load(file);
        layout->setScale(0.3f);
        sheet.add(file.stem(), layout, 165);
        for (int i = 0; i < 15; ++i) engine().tick();
    }
}

/// The ways through a map, in the colours of its paths.
Ref<Node> drawPaths(const LevelMap& map) {
    return make<DrawNode>([map](Renderer& renderer, const Transform& world) {
        constexpr std::array<Color, 4> COLORS{{{255, 60, 40}, {40, 110, 255}, {160, 40, 220}, {255, 150, 0}}};
        for (size_t path = 0; path < map.paths.size(); ++path) {
            const auto place = [shift = float(path) * 12 - 12](int cell) {
                return Point{float(cell % 10) * 80 - 40 + shift, float(cell / 10) * 80 - 40 + shift};
            };
            const auto& cells = map.paths[path];
            for (size_t i = 1; i < cells.size(); ++i) {
                const Point from = place(cells[i - 1]), to = place(cells[i]), way = (to - from) * 0.2f;
                const Point aside{-way.y, way.x}, tip = to, back = to - way * 1.6f;
                renderer.line(world, from, to, 6, COLORS[path % 4]);
                if (i % 2)
                    renderer.polygon(world, to - way, std::array{tip, back + aside, back - aside},
                                     COLORS[path % 4]);
            }
        }
    });
}

/// Every map before its battle.
void drawMaps(Window& page, const fs::path& out) {
    Sheet sheet(page, out / "maps", {160, 240});
    for (const TollgateRow& level : tables().TollgateScv) {
        const std::string file = engine().files.find(mapFile(level.ID));
        if (file.empty() || tables().WaveCsv.find(level.ID).empty()) continue;
        const auto map = getSceneCapture(level.ID);
        map->add(drawPaths(LevelMap(*readFile(file), file)), 1);
        map->setScale(0.225f);
        const Size size = map->size() * 0.225f;
        const auto window = make<ClipNode>(make<ColorLayer>(WHITE, size));
        window->add(map);
        window->setSize(size);
        window->setAnchor({0.5f, 0});
        sheet.add(text(level.ID), window, 22);
    }
}
}

/// gallery DIR [DATA]: draws what there is to see as contact sheets into DIR.
int main(int count, char** words) {
    if (count < 2 || *words[1] == '-') return fputs("usage: gallery DIR [DATA]\n", stderr), 2;
    try {
        const fs::path out = words[1], data = count > 2 ? words[2] : "build/data";
        fs::create_directories(out);
        Window window({.width = 1280, .height = 1920, .offscreen = true});
        drawScreens(window, out);
        Engine program({.writable = out / "settings", .window = window.points()});
        for (const char* folder : {"armature", "plist", ""}) program.files.addSearchPath(data / folder);
        for (const char* folder : {"res", "tools/gallery"}) program.files.addSearchPath(folder);
        drawShowcase(window, out);
        drawHeroes(window, data, out);
        drawMonsters(window, data, out);
        drawEffects(window, data, out);
        loadTables(program.files);
        program.frames.load("ui/CommonButton.plist");
        drawItems(window, out);
        drawHelpers(window, out);
        drawLayouts(window, out);
        drawMaps(window, out);
    } catch (const std::exception& problem) {
        std::cerr << "gallery: " << problem.what() << '\n';
        return 1;
    }
}
