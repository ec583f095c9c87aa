#include "src/battle/lessons/Lesson.h"

#include "src/account/GuildHelper.h"
#include "src/battle/GameMap.h"
#include "src/battle/lessons/Lessons.h"
#include "src/battle/towers/TowerSelect.h"
#include "src/battle/towers/TowerSell.h"
#include "src/common/Global.h"
#include "src/common/MaskLayer.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "tables/Messages.h"

namespace {
constexpr double Z = 1000, BOX_GROWS = 0.25, BOX_FLIES = 0.3;
constexpr double READING = 2 * BOX_GROWS; ///< whoever taps on in a hurry has not read a page yet
constexpr float BUBBLE = 40;              ///< from one to the next
constexpr float GAP = 12;                 ///< points between the lines of a page
constexpr float RIM = 2.5f;               ///< of a cell: there a touch might meet the next one
}

void Lesson::begin(Battle& battle) {
    const auto make = LESSONS.find(battle.level.ID);
    if (make == LESSONS.end() || GuildHelper::isDone(battle.level.ID)) return;
    battle.root->add(make->second(battle), Z);
}

Lesson::Lesson(Battle& itsBattle) : battle(itsBattle) {
    add(light);
    add(mNotes, 1);
    add(mWords, 1);
    light->setVisible(false);
    clear();
    onUpdate([this](double seconds) { update(seconds); });
}

void Lesson::update(double seconds) {
    const Ref<Lesson> self = this;
    mSeconds += seconds;
    while (mLine < mLines.size() && mLines[mLine]()) {
        ++mLine;
        mSeconds = 0;
    }
    placeWords();
    light->setVisible(!battle.isShowMonster);
    if (mLine == mLines.size()) end();
}

void Lesson::end() {
    remove();
    GuildHelper::setTollgateId(battle.level.ID);
    if (battle.isShowMonster) return;
    battle.isShowMonster = true;
    countsDown ? battle.countDown() : battle.startGame();
}

void Lesson::clear() {
    light->setClipNil();
    light->setDimming(0);
    mNotes->removeChildren();
    mWords->removeChildren();
    if (!battle.towerSelect->isOpened()) battle.towerSelect->chooseEff->setVisible(false);
}

Grid& Lesson::cell(int id) const { return *battle.map->getGrid(id); }

// --- Lines ---

void Lesson::then(std::function<void()> act) {
    mLines.emplace_back([act = std::move(act)] {
        act();
        return true;
    });
}

void Lesson::until(std::function<bool()> done) {
    mLines.emplace_back([this, done = std::move(done)] {
        if (!done()) return false;
        clear();
        return true;
    });
}

void Lesson::wait(double seconds) {
    until([this, seconds] { return mSeconds >= seconds; });
}

void Lesson::hear(const std::string& event) {
    then([this, event] {
        mDone = false;
        listen(event, [this] { mDone = true; });
    });
    until([this] { return mDone; });
}

void Lesson::callHero(Grid& where, size_t icon) {
    until([this, &where, icon] {
        const auto& icons = battle.towerSelect->towerIcon;
        if (where.getTower() || icons.empty()) return true;
        battle.towerSelect->isOpened() ? point(*icons[std::min(icon, icons.size() - 1)]) : point(where);
        return false;
    });
}

void Lesson::confirm(const std::string& caption) {
    then([this, caption] {
        mDone = false;
        const auto button = load("ccbUI/Sethelp_button", {{"onClickButton1", [this] {
                                                               playButtonSound();
                                                               mDone = true;
                                                           }}});
        button->get<Button>("Button1").caption().setText(getMessage(caption));
        button->setPosition(Global::centerPoint() - Point{0, 2 * CELL});
        mNotes->add(button);
    });
    until([this] { return mDone; });
}

void Lesson::stopWhen(std::function<bool()> moment) {
    until([this, moment = std::move(moment)] { return moment() && battle.guildPause(); });
    then([this] {
        battle.towerSelect->hideTowerSelect();
        battle.towerSell->hideTowerSell();
    });
}

void Lesson::goOn() {
    then([this] { battle.guildResume(); });
}

// --- Boxes ---

void Lesson::read(const Page& page) {
    then([this, page] { open(page); });
    until([this] { return mDone; });
}

void Lesson::open(const Page& page) {
    mDone = false;
    const auto turn = [this, page] {
        if (mBox && mSeconds >= READING) close(page);
    };
    const auto box = load("ccbUI/Sethelp", {{"onClickButton1", [turn] {
                                                 playButtonSound();
                                                 turn();
                                             }}});
    box->get<Node>("PictureNode").add(load(text("ccbUI/Sethelp/", page.picture)));
    box->get<Node>("TitleNode").setVisible(!page.title.empty());
    box->get<Label>("Title").setText(getMessage(page.title));
    std::vector<Label*> lines;
    float height = -GAP;
    for (const std::string& message : page.lines) {
        lines.push_back(&box->get<Label>(text("TTF", lines.size() + 1)));
        lines.back()->setText(getMessage(message));
        height += lines.back()->size().height + GAP;
    }
    float top = height / 2;
    for (Label* const line : lines) {
        const float own = line->size().height;
        line->setPosition(line->position() + Point{0, top - own / 2});
        top -= own + GAP;
    }
    box->setPosition(Global::centerPoint());
    box->setScale(0.6f);
    box->run(easeBackOut(scaleTo(BOX_GROWS, 1)));

    const auto mask = make<MaskLayer>();
    mask->add(box);
    if (!page.needsButton)
        mask->setTouch({.began =
                            [turn](const Touch&) {
                                turn();
                                return Claim::Take;
                            },
                        .covers = true});
    mNotes->add(mask);
    mBox = box;
}

void Lesson::close(const Page& page) {
    const Ref<Node> box = std::exchange(mBox, nullptr);
    if (!page.shows) return void(mDone = true);
    const Point place = page.shows->windowPosition();
    box->run(sequence(together(scaleTo(BOX_FLIES, 0.1f), ::moveTo(BOX_FLIES, place)),
                      call([this] { mDone = true; })));
}

// --- What lines do ---

void Lesson::point(const Node& node) {
    light->setClipUI(node);
    light->setDimming(darkness);
}

void Lesson::point(const Grid& where) {
    Layout& marker = *battle.towerSelect->chooseEff;
    if (!marker.visible() && !where.getTower()) {
        marker.setVisible(true);
        marker.playAnimation("Default Timeline");
    }
    marker.setPosition(where.getPosition().inWindow());
    point(over(where, where));
}

void Lesson::point(const Rect& window) {
    light->setClipPosition(window.centre());
    light->setClipSize({window.width, window.height});
    light->setDimming(darkness);
}

void Lesson::drag(const Grid& from, const Grid& to) {
    point(from.getID() < to.getID() ? over(from, to) : over(to, from));
    light->showDrag({from.getPosition().inWindow(), to.getPosition().inWindow()});
}

Rect Lesson::over(const Grid& lowest, const Grid& highest) {
    const Point from = lowest.corner().inWindow(),
                to = (highest.corner() + MapPoint{CELL, CELL}).inWindow() - Point{RIM, RIM};
    return {from.x + RIM, from.y + RIM, to.x - from.x - RIM, to.y - from.y - RIM};
}

void Lesson::say(const std::string& message) { guildTipsInfo(*mWords, getMessage(message)); }

void Lesson::say(const std::string& message, Point window) {
    const auto place = make<Node>();
    place->setPosition(window);
    guildTipsInfo(*place, getMessage(message));
    mNotes->add(place);
}

void Lesson::placeWords() {
    const auto& bubbles = mWords->children();
    const auto [at, above] = light->margin();
    float y = at.y + BUBBLE * (above ? float(bubbles.size()) - 0.5f : -0.5f);
    for (const Ref<Node>& bubble : bubbles) {
        const float half = bubble->size().width / 2;
        bubble->setPosition(std::clamp(at.x, half, engine().window().width - half), y);
        y -= BUBBLE;
    }
}

Node& Lesson::mark(const std::string& picture, Point window) {
    const auto made = make<Sprite>(picture);
    made->setPosition(window);
    mNotes->add(made);
    return *made;
}
