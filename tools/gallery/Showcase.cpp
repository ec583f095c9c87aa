#include "tools/gallery/Showcase.h"

#include "base/Text.h"
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/ListView.h"
#include "engine/Shapes.h"

namespace {
constexpr Point PATH[] = {{-60, 800}, {520, 800}, {520, 660}, {120, 660}, {120, 520}, {700, 520}};

struct Showcase : Layout {
    Node &Field = member("Field"), &Portrait = member("Portrait");
    Label& Text = member("Text");
    ListView& List = member("List");
};

struct Hero {
    const char *name, *attack;
    Point place;
};
constexpr Hero HEROES[] = {
    {"swordsman", "BasicAttack_LB", {250, 706}}, {"summoner", "PPenetratingIce", {380, 706}},
    {"gunner", "DoubleAttack", {235, 568}},      {"tomato", "PAxeWave", {365, 568}},
    {"cherry", "BasicAttack", {495, 568}},       {"chestnut", "PDarts", {586, 700}},
};

Ref<Armature> figure(Node& parent, const std::string& file, const std::string& name, Point place,
                     float scale = 1) {
    engine().armatures.load(file);
    auto armature = make<Armature>(name);
    armature->setPosition(place);
    armature->setScale(scale);
    parent.add(armature, 1000 - place.y);
    return armature;
}
Ref<Armature> hero(Node& parent, const std::string& name, Point place, float scale = 1) {
    auto armature =
        figure(parent, text("Tower/chr_", name, "_sml/", name, ".ExportJson"), name, place, scale);
    armature->play("Idle");
    return armature;
}

void drawRoad(Renderer& renderer, const Transform& world) {
    for (const auto& [width, color] : {std::pair{78.f, Color{118, 84, 44}}, {66.f, Color{241, 220, 168}}}) {
        for (size_t i = 1; i < std::size(PATH); ++i) {
            const Point way = PATH[i] - PATH[i - 1], round = way * (width / 2 / way.length());
            renderer.line(world, PATH[i - 1] - round, PATH[i] + round, width, color);
        }
    }
}

/// Walks the path, and again from its beginning.
void walk(Armature& walker) {
    walker.setPosition(PATH[0]);
    std::vector<Ref<Action>> ways;
    for (size_t i = 1; i < std::size(PATH); ++i) {
        const bool right = PATH[i].x > PATH[i - 1].x;
        ways.push_back(call([&walker, right] { walker.setScale(right ? -0.6f : 0.6f, 0.6f); }));
        ways.push_back(moveTo(distance(PATH[i - 1], PATH[i]) / 60, PATH[i]));
    }
    ways.push_back(call([&walker] { walk(walker); }));
    walker.run(sequence(ways));
}
}

Ref<Node> makeShowcase() {
    auto scene = makeLayer();
    auto heroes = std::make_shared<std::vector<Ref<Armature>>>();
    const auto strike = [heroes] {
        for (size_t i = 0; i < heroes->size(); ++i) {
            Armature& one = *(*heroes)[i];
            one.onMovement([](Armature& done, Movement movement, const std::string&) {
                if (movement == Movement::Complete) done.play("Idle");
            });
            one.play(HEROES[i].attack);
        }
    };
    const auto ring = [] { engine().audio.playEffect("music/Common_S_Button.mp3"); };
    auto screen = load<Showcase>("showcase", {{"onStrike", [=] { ring(), strike(); }}, {"onSound", ring}});
    screen->setPosition(scene->size().width / 2, scene->size().height / 2);
    scene->add(screen);

    screen->Field.add(make<DrawNode>(drawRoad));
    for (const Hero& one : HEROES) heroes->push_back(hero(screen->Field, one.name, one.place));
    const std::string caterpillar = "Level1_M_Caterpillar_JY_01";
    auto walker = figure(screen->Field, text("Monster/", caterpillar, "/", caterpillar, "_Act.ExportJson"),
                         caterpillar + "_Act", PATH[0], 0.6f);
    walker->play("MoveL");
    walk(*walker);
    hero(screen->Portrait, "swordsman", {0, -6}, 0.7f);

    screen->List.setSource({.count = [] { return 20; },
                            .height = [](int) { return 56.f; },
                            .cell =
                                [](int row) {
                                    auto cell = make<Label>(text("第 ", row + 1, " 行  Row ", row + 1), 22.f);
                                    cell->setColor({90, 52, 19});
                                    cell->setPosition(125, 28);
                                    return cell;
                                }});
    screen->List.reload();
    engine().audio.playMusic("music/Main_BGM.mp3");
    return scene;
}
