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
#include "src/common/Config.h"
#include "src/common/Global.h"
#include "tables/Tables.h"

namespace {
constexpr int KEY = '`';
constexpr double UNCHANGED = 999999;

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
    mPanel = load("UI/GMControlUI/GMControlUI.ExportJson");
    mPanel->setAnchor({0.5f, 0.5f});
    mPanel->setPosition(Global::centerPoint());
    mParent.add(mPanel, 2000);
    for (const Ref<Node>& child : mPanel->children())
        if (auto* const field = dynamic_cast<EditBox*>(child.get()))
            field->onEvent([](EditBox& box, EditBox::Event event) {
                if (event == EditBox::Event::Begin) box.setText("");
            });

    std::map<int, std::function<void()>> buttons = {
        {1,
         [this] {
             if (const auto scale = value(11))
                 setTimeScale(scale != UNCHANGED ? *scale : engine().director.timeScale() == 1 ? 2 : 1);
         }},
        {149, [] { setTimeScale(engine().director.timeScale() == 1 ? 0.5 : 1); }},
        {10, [] { config().mDebugMode = !config().mDebugMode; }},
        {155, [] { pvpFac = pvpFac == 1 ? 10 : 1; }},
    };
    if (mBattle)
        buttons.merge(std::map<int, std::function<void()>>{
            {2, [this] { mBattle->fever->increase(tables().globalCsv.at(1).FeverMaxNumber); }},
            {3,
             [this] {
                 power = true;
                 for (const Ref<Tower>& tower : mBattle->towers->towers)
                     tower->increasePower(Tower::MAX_POWER);
             }},
            {4, [this] { showDetail(); }},
            {5, [this] { editMonster(); }},
            {6,
             [this] {
                 if (Monster* const monster = chosen())
                     for (SkillSlot& skill : monster->mSkills) skill.mCoolDown = 0;
             }},
            {7,
             [this] {
                 if (const auto life = change(21)) mBattle->terminal->setHp(int(*life));
             }},
            {8,
             [this] {
                 if (const auto gold = value(22)) mBattle->gold = int(*gold);
             }},
            {9, [this] { spawn(); }},
            {147,
             [this] {
                 for (Monster& monster : *mBattle->monsters)
                     monster.beAttackByHurt(nullptr, AttackKind::Obstacle, monster.getHp(), "");
             }},
            {151, [this] { mBattle->towerSelect->endCoolDowns(); }},
            {153, [this] { preview(); }},
        });
    for (const auto& [tag, action] : buttons) dynamic_cast<Button&>(*mPanel->child(tag)).onClick(action);
}

const std::string& Control::words(int field) const {
    return dynamic_cast<EditBox&>(*mPanel->child(field)).text();
}

std::optional<double> Control::value(int field) const { return toNumber(words(field)); }

std::optional<double> Control::change(int field) const {
    const auto wanted = value(field);
    return wanted == UNCHANGED ? std::nullopt : wanted;
}

// --- Monsters ---

Monster* Control::chosen() const {
    auto* const monster = dynamic_cast<Monster*>(mBattle->focus.get());
    return monster && monster->alive() ? monster : nullptr;
}

void Control::editMonster() const {
    Monster* const monster = chosen();
    if (!monster) return;
    const auto take = [this](int field, auto& held) {
        if (const auto wanted = change(field)) held = std::decay_t<decltype(held)>(*wanted);
    };
    take(13, monster->birth.speed);
    take(14, monster->birth.pDefence);
    take(15, monster->birth.mDefence);
    take(16, monster->birth.dodge);
    take(18, monster->birth.cost);
    take(19, monster->birth.gold);
    monster->refreshStats();
    if (const auto life = change(11)) monster->changeHp(*life - monster->getHp());
}

void Control::spawn() const {
    const std::string& id = words(23);
    logLine("mosnterID||||", id, "||||");
    if (tables().MonsterCsv.find(id)) mBattle->monsters->spawnMonster(id, 1, 1, 200, 1, false);
}

void Control::showDetail() {
    if (const auto shown = std::exchange(mDetail, nullptr)) return shown->remove();
    std::array<std::string, 3> lines;
    if (const Monster* const monster = chosen())
        lines = {text("Name:", monster->csv.ID), text("ModelID:", monster->csv.ModelID),
                 text("HP:", monster->getHp(), '/', monster->mMaxHp)};
    else if (const auto* const block = dynamic_cast<Block*>(mBattle->focus.get()))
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
    const std::string& name = words(154);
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
