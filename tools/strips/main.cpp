#include "base/Files.h"
#include "engine/Engine.h"
#include "engine/Window.h"
#include "src/account/PlayerAccount.h"
#include "src/battle/Battle.h"
#include "src/battle/GameMap.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/towers/TowerBuffSkill.h"
#include "src/battle/towers/TowerMng.h"
#include "tables/Messages.h"
#include "tables/Tables.h"

#include <iostream>
#include <set>

namespace {
namespace fs = std::filesystem;

constexpr int MOMENTS = 8, SIDE = 300; ///< pictures in a strip, and pixels of each

/// Puts small pictures side by side, strip under strip.
class Strips {
public:
    /// What the window shows of four cells around a place.
    void add(const Picture& window, Point centre) {
        const float scale = float(window.width) / engine().window().width, step = 4 * CELL * scale / SIDE;
        if (mCount % MOMENTS == 0) mPicture.pixels.resize(mPicture.pixels.size() + SIDE * SIDE * MOMENTS * 4);
        const int left = mCount % MOMENTS * SIDE, top = mCount / MOMENTS * SIDE;
        ++mCount;
        for (int y = 0; y < SIDE; ++y)
            for (int x = 0; x < SIDE; ++x) {
                const int fromX = int(centre.x * scale + float(x - SIDE / 2) * step),
                          fromY = window.height - int(centre.y * scale) + int(float(y - SIDE / 2) * step);
                if (fromX < 0 || fromY < 0 || fromX >= window.width || fromY >= window.height) continue;
                std::copy_n(&window.pixels[size_t(fromY * window.width + fromX) * 4], 4,
                            &mPicture.pixels[size_t((top + y) * SIDE * MOMENTS + left + x) * 4]);
            }
    }
    std::string png() {
        mPicture.width = SIDE * MOMENTS;
        mPicture.height = int(mPicture.pixels.size()) / mPicture.width / 4;
        return encodePng(mPicture);
    }

private:
    Picture mPicture;
    int mCount = 0;
};

/// The free cell with most of the road near it, and that part of the road.
std::pair<Grid*, std::vector<MapPoint>> bestPlace(Battle& battle) {
    Grid* place = nullptr;
    std::vector<MapPoint> road;
    for (Grid& cell : battle.map->grids()) {
        if (cell.type != GridType::Build || std::abs(cell.gridX - 4.5) > 2 || std::abs(cell.gridY - 6.5) > 4)
            continue;
        std::vector<MapPoint> near;
        for (const Grid& other : battle.map->grids())
            if (other.type == GridType::Road
                && distance(other.getPosition(), cell.getPosition()) < 1.5f * CELL)
                near.push_back(other.getPosition());
        if (near.size() > road.size()) place = &cell, road = near;
    }
    return {place, road};
}

/// One attack, from its beginning on: a hero beside a road, and those whom it strikes.
void show(Strips& strips, Window& window, int type, AttackKind attack, const std::string& branch) {
    const auto battle = make<Battle>(BattleEntry{.level = 1});
    engine().director.replace(battle->root);
    battle->changeStatus(BattleStatus::Start);

    const auto [place, road] = bestPlace(*battle);
    const auto piece = [&](int slot) {
        return Equip(text(type, 'B', slot, slot == int(attack) ? branch : "S1T1"));
    };
    Tower& hero =
        battle->towers->createTower({towerID(type, 1), 1, {piece(1), piece(2), piece(3)}}, *place, 3);
    std::vector<Ref<Monster>> foes;
    const auto pass = [&](int steps) {
        for (int i = 0; i < steps; ++i) {
            for (const Ref<Monster>& foe : foes)
                if (foe->mDisplay) foe->update(1 / 60.);
            engine().tick();
        }
    };
    for (const MapPoint at : road) {
        foes.push_back(&battle->monsters->spawnMonster("M00001", 1, 1, {0, 1e4}, false));
        foes.back()->stopMoving();
        foes.back()->setAllPosition(at);
    }
    pass(40); // it has been built

    Monster& target = *foes[foes.size() / 2];
    hero.setTarget(&target);
    hero.turnTo(target.getPosition());
    if (attack == AttackKind::Active) {
        hero.increasePower(Tower::MAX_POWER);
        hero.useSkill(target.getPosition());
    } else if (attack == AttackKind::Trigger) {
        hero.display.playTriggerSkillAnimation();
    } else {
        hero.display.playNormalSkillAnimation();
    }
    const int pause = attack == AttackKind::Active ? 22 : 11;
    for (int i = 0; i < MOMENTS; ++i) {
        pass(pause);
        strips.add(window.picture(), place->getPosition().inWindow()); // he may leave it
    }
}

int firstLevelWith(const std::string& monster) {
    for (const TollgateRow& level : tables().TollgateScv)
        for (const WaveMonster& each : waveMonsters(tables().WaveCsv.find(level.ID), 0))
            if (each.monster->ID == monster || speciesOf(each.monster->ID).risesAs == monster)
                return level.ID;
    throw std::runtime_error("no level has a " + monster);
}

/// Ten pictures a second of all that a monster does besides walking, each deed once, on the level where it
/// comes first, among heroes.
std::string showDeeds(Window& window, const std::string& id) {
    constexpr int MOST_SECONDS = 240, MOST_PICTURES = 2 * MOMENTS;
    const auto battle = make<Battle>(BattleEntry{.level = firstLevelWith(id)});
    engine().director.replace(battle->root);
    battle->startGame();
    int free = 0;
    for (Grid& cell : battle->map->grids())
        if (cell.type == GridType::Build && ++free % 3 == 0) {
            const int type = 1 + free / 3 % 3;
            const auto piece = [&](int slot) { return Equip(equipID(type, slot, 1, 1)); };
            battle->towers->createTower({towerID(type, 1), 1, {piece(1), piece(2), piece(3)}}, cell, 3);
        }
    const Ref<Monster> monster = &battle->monsters->spawnMonster(id, 1, 3, {1, 1e6}, false);
    monster->changeHp(monster->mMaxHp * -0.7); // some deeds are for the hurt
    Strips strips;
    std::map<std::string, int> pictures; // of each animation
    const Size field = engine().window();
    for (int step = 0; step < MOST_SECONDS * 60 && monster->alive(); ++step) {
        battle->terminal->HP = 10;
        engine().tick();
        const std::string deed =
            monster->stats().mIsHidden ? "hides" : monster->mDisplay->getArmature().current();
        if (step % 6 || deed.starts_with("Move") || ++pictures[deed] > MOST_PICTURES) continue;
        const Point at = monster->getDisplayPosition().inWindow();
        strips.add(window.picture(), {std::clamp(at.x, 2 * CELL, field.width - 2 * CELL),
                                      std::clamp(at.y, 2 * CELL, field.height - 2 * CELL)});
    }
    if (pictures.empty()) throw std::runtime_error(id + " only walks");
    return strips.png();
}

/// What monsters look like under all that towers can do to them, each with the name of its effect.
std::string showStatuses(Window& window) {
    const auto battle = make<Battle>(BattleEntry{.level = 1});
    engine().director.replace(battle->root);
    battle->changeStatus(BattleStatus::Start);
    const auto free = std::ranges::find(battle->map->grids(), GridType::Build, &Grid::type);
    Tower& hero = battle->towers->createTower(
        {towerID(1, 1), 1, {Equip("1B1S1T1"), Equip("1B2S1T1"), Equip("1B3S1T1")}}, *free, 1);
    std::vector<Ref<Monster>> monsters;
    std::set<BuffEffect> shown;
    for (const TowerBuffRow& buff : tables().TowerBuff) {
        if (buff.Type == 0 || buff.Type == 3 || !shown.insert(buff.effect()).second) continue;
        Monster& monster = battle->monsters->spawnMonster("M00001", 1, 1, {0, 1e6}, false);
        const auto place = int(monsters.size());
        monster.setAllPosition({float(80 + place % 6 * 96), float(860 - place / 6 * 150)});
        monster.stopMoving();
        monsters.emplace_back(&monster);
        const auto name = make<Label>(text(int(buff.effect())), 20);
        name->setPosition(monster.getPosition().inWindow() - Point{0, 30});
        battle->top->add(name);
        TowerBuffRow sure = buff;
        sure.Percent = 0;
        sure.Time = 60;
        applyBuff(sure, AttackKind::Active, hero, battle->random, monster);
    }
    for (int i = 0; i < 40; ++i) {
        for (const Ref<Monster>& monster : monsters) monster->update(1 / 60.);
        engine().tick();
    }
    return encodePng(window.picture());
}
}

/// strips DIR [TYPE | MONSTER ...]: the attacks of heroes in DIR, as strips of pictures. Each hero has a
/// file: basic attack, trigger and active skill, each plain and in its two branches. Another picture shows
/// statuses. A monster's file shows what it does besides walking.
int main(int count, char** words) {
    if (count < 2 || *words[1] == '-') return fputs("usage: strips DIR [TYPE | MONSTER ...]\n", stderr), 2;
    try {
        const fs::path out = words[1], data = "build/data";
        fs::create_directories(out);
        Window window({.width = 1280, .height = 1920, .offscreen = true});
        Engine program({.writable = out / "settings", .window = window.points()});
        for (const char* folder : {"armature", "plist", ""}) program.files.addSearchPath(data / folder);
        program.files.addSearchPath("res");
        loadTables(program.files);
        program.frames.load("ui/CommonButton.plist");
        program.language = messageLanguage = "EN";
        std::vector<int> types;
        std::vector<std::string> monsters;
        for (int i = 2; i < count; ++i)
            if (*words[i] == 'M')
                monsters.push_back(words[i]);
            else
                types.push_back(std::stoi(words[i]));
        for (const std::string& id : monsters)
            writeFile(out / text("deeds_", id, ".png"), showDeeds(window, id));
        if (types.empty() && !monsters.empty()) return 0;
        if (types.empty()) std::ranges::copy(heroTypes(), std::back_inserter(types));
        writeFile(out / "statuses.png", showStatuses(window));
        for (const int type : types) {
            Strips strips;
            for (const AttackKind attack : {AttackKind::Basic, AttackKind::Trigger, AttackKind::Active})
                for (const char* branch : {"S1T1", "S3T1", "S3T2"})
                    show(strips, window, type, attack, branch);
            writeFile(out / text("attacks_", padded(type, 2), ".png"), strips.png());
        }
    } catch (const std::exception& problem) {
        std::cerr << "strips: " << problem.what() << '\n';
        return 1;
    }
}
