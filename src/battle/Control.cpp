#include "src/battle/Control.h"

#include "engine/EditBox.h"
#include "engine/Shapes.h"
#include "src/battle/GameMap.h"
#include "src/battle/extras/Fever.h"
#include "src/battle/monsters/MonsterManager.h"
#include "src/battle/monsters/TerminalMng.h"
#include "src/battle/obstacles/Block.h"
#include "src/battle/towers/TowerMng.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/common/CCBResource.h"
#include "src/common/Config.h"
#include "src/common/Global.h"
#include "tables/Tables.h"

namespace {
constexpr int KEY = '`';
constexpr double UNCHANGED = 999999;

/// Tags of the panel's buttons, by their captions.
enum {
    SPEED = 1,
    FEVER,
    POWER,
    DETAIL,
    EDIT,
    SKILLS,
    LIFE,
    GOLD,
    SPAWN,
    DEBUG,
    KILL_ALL = 147,
    SLOWER = 149,
    BUILDS = 151,
    FIGURE = 153,
    LEGION = 155
};
/// Tags of its fields: those beside a button, and what "Edit" gives the chosen monster. The first one is
/// both.
enum {
    SPEED_OR_HP = 11,
    PACE = 13,
    DEFENCE,
    MAGIC,
    DODGE,
    COST = 18,
    PAY,
    LIFE_LEFT = 21,
    GOLD_LEFT,
    MONSTER,
    ARMATURE = 154
};

void setTimeScale(double scale) {
    if (scale > 0) engine().director.setTimeScale(scale);
}

/// Plays one animation after the other, over and over.
void playAll(Armature& figure, size_t next = 0) {
    if (figure.animations().empty()) return;
    figure.onFrame({});
    figure.onMovement([next](Armature& played, Movement movement, const std::string&) {
        if (movement != Movement::Start) playAll(played, (next + 1) % played.animations().size());
    });
    figure.play(int(next), false);
}
}

Control::Control(Node& parent, Battle* battle) : mParent(parent), mBattle(battle) {
    const auto hook = make<Node>();
    hook->onKey([this](int code) {
        if (code == KEY) showPanel();
    });
    parent.add(hook, -1);
}

void Control::showPanel() {
    if (!mPanel)
        build();
    else
        mPanel->setVisible(!mPanel->visible());
}

void Control::build() {
    mPanel = load(CCBResource::UI::CONSOLE);
    mPanel->setAnchor({0.5f, 0.5f});
    mPanel->setPosition(Global::centerPoint());
    mParent.add(mPanel, 2000);
    for (const Ref<Node>& child : mPanel->children())
        if (auto* const field = dynamic_cast<EditBox*>(child.get()))
            field->onEvent([](EditBox& box, EditBox::Event event) {
                if (event == EditBox::Event::Begin) box.setText("");
            });

    std::map<int, std::function<void()>> buttons = {
        {SPEED,
         [this] {
             if (const auto scale = value(SPEED_OR_HP))
                 setTimeScale(scale != UNCHANGED ? *scale : engine().director.timeScale() == 1 ? 2 : 1);
         }},
        {SLOWER, [] { setTimeScale(engine().director.timeScale() == 1 ? 0.5 : 1); }},
        {DEBUG, [] { config().mDebugMode = !config().mDebugMode; }},
        {LEGION, [] { pvpFac = pvpFac == 1 ? 10 : 1; }},
    };
    if (mBattle)
        buttons.merge(std::map<int, std::function<void()>>{
            {FEVER, [this] { mBattle->fever->increase(tables().globalCsv.at(1).FeverMaxNumber); }},
            {POWER,
             [this] {
                 power = true;
                 for (const Ref<Tower>& tower : mBattle->towers->towers)
                     tower->increasePower(Tower::MAX_POWER);
             }},
            {DETAIL, [this] { showDetail(); }},
            {EDIT, [this] { editMonster(); }},
            {SKILLS,
             [this] {
                 if (Monster* const monster = chosen())
                     for (SkillSlot& skill : monster->mSkills) skill.mCoolDown = 0;
             }},
            {LIFE,
             [this] {
                 if (const auto life = change(LIFE_LEFT)) mBattle->terminal->setHp(int(*life));
             }},
            {GOLD,
             [this] {
                 if (const auto gold = value(GOLD_LEFT)) mBattle->gold = int(*gold);
             }},
            {SPAWN, [this] { spawn(); }},
            {KILL_ALL,
             [this] {
                 for (Monster& monster : *mBattle->monsters)
                     monster.beAttackByHurt(nullptr, AttackKind::Obstacle, monster.getHp(), "");
             }},
            {BUILDS, [this] { mBattle->towerSelect->endCoolDowns(); }},
            {FIGURE, [this] { preview(); }},
        });
    for (const auto& [tag, action] : buttons) mPanel->get<Button>(tag).onClick(action);
}

const std::string& Control::words(int field) const { return mPanel->get<EditBox>(field).text(); }

std::optional<double> Control::value(int field) const { return toNumber(words(field)); }

std::optional<double> Control::change(int field) const {
    const auto wanted = value(field);
    return wanted == UNCHANGED ? std::nullopt : wanted;
}

// --- Monsters ---

Monster* Control::chosen() const {
    auto* const monster = dynamic_cast<Monster*>(mBattle->focus->target());
    return monster && monster->alive() ? monster : nullptr;
}

void Control::editMonster() const {
    Monster* const monster = chosen();
    if (!monster) return;
    const auto take = [this](int field, auto& held) {
        if (const auto wanted = change(field)) held = std::decay_t<decltype(held)>(*wanted);
    };
    take(PACE, monster->birth.speed);
    take(DEFENCE, monster->birth.pDefence);
    take(MAGIC, monster->birth.mDefence);
    take(DODGE, monster->birth.dodge);
    take(COST, monster->birth.cost);
    take(PAY, monster->birth.gold);
    monster->refreshStats();
    if (const auto life = change(SPEED_OR_HP)) monster->changeHp(*life - monster->getHp());
}

void Control::spawn() const {
    const std::string& id = words(MONSTER);
    logLine("mosnterID||||", id, "||||");
    if (tables().MonsterCsv.find(id)) mBattle->monsters->spawnMonster(id, 1, 1, {200, 1}, false);
}

void Control::showDetail() {
    if (const auto shown = std::exchange(mDetail, nullptr)) return shown->remove();
    std::array<std::string, 3> lines;
    if (const Monster* const monster = chosen())
        lines = {text("Name:", monster->csv.ID), text("ModelID:", monster->csv.ModelID),
                 text("HP:", monster->getHp(), '/', monster->mMaxHp)};
    else if (const auto* const block = dynamic_cast<Block*>(mBattle->focus->target()))
        lines = {text("Name:", block->csv.ID), text("ModelID:", block->csv.ModelID),
                 text("HP:", block->getHp(), '/', block->getMaxHp())};
    mDetail = make<ColorLayer>(Color{0, 0, 0, 128}, Size{640, 320});
    mDetail->setPosition(engine().window().width - 480, engine().window().height - 320);
    for (size_t i = 0; i < lines.size(); ++i) {
        const auto label = make<Label>(lines[i], 32);
        label->setPosition(320, 240 - 80 * float(i));
        mDetail->add(label);
    }
    mParent.add(mDetail, 1999);
}

// --- Figures ---

void Control::preview() const {
    const std::string& name = words(ARMATURE);
    if (name == "TAG154") {
        for (const Ref<Tower>& tower : mBattle->towers->towers)
            if (tower->beginThrow()) playAll(tower->display.armature());
        return;
    }
    const auto& cells = mBattle->map->grids();
    const auto free = std::ranges::find(cells, GridType::Build, &Grid::type);
    if (free == cells.end()
        || !engine().armatures.load(text("Tower/chr_", name, "_sml/", name, ".ExportJson")))
        return;
    const auto figure = make<Armature>(name);
    figure->setPosition(free->getPosition().inMapLayer());
    mBattle->towers->layer->add(figure);
    playAll(*figure);
}
