#include "src/screens/Widgets.h"

#include "base/Text.h"
#include "engine/Engine.h"
#include "src/account/HeroFigure.h"
#include "src/account/PlayerAccount.h"
#include "src/common/Effects.h"
#include "src/common/Global.h"
#include "src/common/MessageBox.h"
#include "src/common/Scrollbar.h"
#include "src/common/Sounds.h"
#include "src/common/Toast.h"
#include "src/screens/Screens.h"
#include "tables/Messages.h"

void put(Node& place, const Ref<Node>& content) {
    place.removeChildren();
    if (content) place.add(content);
}

void glow(Node& place, bool wanted, const char* effect) {
    if (!wanted)
        place.removeChildren();
    else if (place.children().empty())
        playLoop(place, effect);
}

std::string clockText(int seconds) {
    return text(padded(seconds / 3600, 2), ':', padded(seconds / 60 % 60, 2), ':', padded(seconds % 60, 2));
}

void writeInside(Label& label, std::string words) {
    const auto measured = make<Label>(words, label.fontSize());
    measured->setMaxWidth(label.size().width);
    while (measured->size().height > label.size().height && !words.empty()) {
        words = shorten(words, words.size() - 1);
        measured->setText(words + "…");
    }
    label.setText(measured->text());
}

void showTab(const Layout& screen, const std::string& marker, int open) {
    for (int tab = 1;; ++tab) {
        bool found = false;
        for (const auto& [ending, shown] :
             {std::pair{"", false}, {"_T", false}, {"_HL", true}, {"_HL_T", true}, {"Node", true}})
            if (Node* part = screen.find(text(marker, tab, ending))) {
                part->setVisible((tab == open) == shown);
                found = true;
            }
        if (!found) return;
    }
}

bool canGrow(const TowerRecord& hero) {
    return hero.canUpgradeORAdvanced(account().player.mGold) || hero.getBestEquip(1) || hero.getBestEquip(2)
           || hero.getBestEquip(3);
}

Ref<Node> showPortrait(const TowerRecord& hero) {
    engine().frames.load("ui/Nmain.plist");
    const auto window = make<ClipNode>(make<Sprite>("NmainRole_HL1.png"));
    const auto figure = createArmature(hero);
    figure->setScale(0.95f);
    figure->setPosition(0, -38); // it stands on its origin
    window->add(figure);
    return window;
}

void showTeam(const Layout& screen) {
    const auto team = account().player.getMainTowerTeam();
    for (size_t i = 1; i <= 5; ++i) {
        const bool open = i <= team.size();
        screen.get<Button>(text("T0", i, "Button")).setEnabled(open);
        screen.get<Node>(text("T0", i, "Disable")).setVisible(!open);
        screen.get<Node>(text("T0", i, "Size")).setVisible(open);
        screen.get<Node>(text("UpgradeT0", i)).setVisible(open && canGrow(*team[i - 1]));
        put(screen.get<Node>(text("TowerNode", i)), open ? showPortrait(*team[i - 1]) : nullptr);
    }
}

std::array<std::pair<std::string, Growth>, 3> equipStats(const EquipRow& row) {
    static constexpr std::array OWN{std::pair{"HitRate", "SpeedRate"}, std::pair{"CritRate", "ArmorClass"},
                                    std::pair{"HealthPoint", "SpellResistance"}}; // by slot
    const auto& [first, second] = OWN.at(size_t(row.Slot) - 1);
    return {{{getMessage("DamageRate"), row.attack()},
             {getMessage(first), row.firstStat()},
             {getMessage(second), row.secondStat()}}};
}

void onTeam(Callbacks& callbacks, const std::function<void(int slot)>& choose) {
    int slot = 0;
    for (const char* name : {"Onion", "Mushroom", "Broccoli", "Peanut", "Pumpkin"}) {
        ++slot;
        callbacks.emplace(text("onClickChoose", name, "Button"), [choose, slot] { choose(slot); });
    }
    callbacks.emplace("onClickClosedPlace", pressed([](Button& lock, ControlEvent) {
                          showToast(lock, getMessage("HintTeamPlace"));
                      }));
}

bool Pager::turn(int way) {
    const int next = std::clamp(mPage + way, 1, pages());
    if (next == mPage) return false;
    playButtonSound();
    mPage = next;
    return true;
}

void Pager::show(const Layout& screen) const {
    screen.get<Label>("number").setText(text(mPage, "/", pages()));
    screen.get<Node>("LeftSprite").setVisible(mPage > 1);
    screen.get<Node>("RightSprite").setVisible(mPage < pages());
}

Pager pagesOfRows(const Layout& screen, Node& cells, float height, int columns, int entries, int entry) {
    constexpr int LEAST = 2;
    const int most = LEAST + int((engine().window().height - Global::winSize.height) / height);
    const int rows = std::clamp((entries + columns - 1) / columns, LEAST, most);
    const Point more{0, float(rows) * height - cells.size().height};
    for (Node* node : {&screen.get<Node>("Ground"), &cells})
        node->setSize({node->size().width, node->size().height + more.y});
    auto& pages = screen.get<Node>("Pages");
    pages.setPosition(pages.position() - more);
    return {entries, rows * columns, entry};
}

Callbacks PagedScreen::turning(Node& area) {
    onSwipe(
        area, [this](int way) { turn(way); }, [this](Point at) { tap(at); });
    return {{"onClickLeftButton", [this] { turn(-1); }}, {"onClickRightButton", [this] { turn(1); }}};
}

void PagedScreen::show(const Pager& pager) {
    mPager = pager;
    refresh();
}

void PagedScreen::refresh() {
    while (mFilled > 0) cell(--mFilled).removeChildren();
    for (int entry = mPager.first(); entry < mPager.last(); ++entry) fill(cell(mFilled++), entry);
    mPager.show(*this);
}

Node* PagedScreen::cellOf(int entry) const {
    const int i = entry - mPager.first();
    return i >= 0 && i < mFilled ? &cell(i) : nullptr;
}

void PagedScreen::turn(int way) {
    if (mPager.turn(way)) refresh();
}

void PagedScreen::tap(Point at) {
    playButtonSound();
    for (int i = 0; i < mFilled; ++i)
        if (cell(i).containsWindow(at)) return choose(cell(i), mPager.first() + i);
}

void showLater(Node& place, const std::string& file, std::function<Ref<Node>(bool loaded)> make) {
    place.removeChildren();
    const auto holder = ::make<Node>();
    place.add(holder);
    engine().armatures.loadLater(file, [holder = Weak(holder), make = std::move(make)](bool loaded) {
        if (holder && holder->parent()) holder->add(make(loaded));
    });
}

void onTabs(Callbacks& callbacks, const std::string& marker, int tabs,
            const std::function<void(int)>& choose) {
    for (int tab = 1; tab <= tabs; ++tab)
        callbacks.emplace(text("onClick", marker, tab, "Button"), pressed([choose, tab] { choose(tab); }));
}

void onSwipe(Node& place, std::function<void(int way)> turn, std::function<void(Point)> tapped) {
    constexpr float SWIPE = 40, TAP = 10;
    const auto ended = [&place, turn = std::move(turn), tapped = std::move(tapped)](const Touch& touch) {
        if (!place.containsWindow(touch.at)) return;
        const float way = touch.start.x - touch.at.x;
        if (std::abs(way) > SWIPE)
            turn(way > 0 ? 1 : -1);
        else if (std::abs(way) < TAP && tapped)
            tapped(touch.at);
    };
    place.setTouch({.began =
                        [&place](const Touch& touch) {
                            return place.containsWindow(touch.at) ? Claim::Take : Claim::Ignore;
                        },
                    .ended = ended});
}

void repeatWhileHeld(Button& button, double seconds, std::function<bool()> step, std::function<void()> done) {
    const auto timer = std::make_shared<Interval>();
    const auto stop = [done = std::move(done)](Interval& running) {
        if (running.active() && done) done();
        running.cancel();
    };
    button.onEvent(TOUCH_DOWN | RELEASE_INSIDE | RELEASE_OUTSIDE | TOUCH_CANCEL,
                   [=](Button& held, ControlEvent event) {
                       if (event != TOUCH_DOWN) return stop(*timer);
                       *timer = held.every(seconds, [step, stop, running = timer.get()](double) {
                           if (!step()) stop(*running);
                       });
                       if (!step()) stop(*timer);
                   });
}

void settleLevels(Late<> goOn) {
    account().unsentLevels.settle({nobody, [goOn = std::move(goOn)](const std::string& refusal) {
                                       if (!refusal.empty()) showMessageConfirm(refusal);
                                       goOn();
                                   }});
}

Ref<ListView> fillList(Node& place, std::vector<ListEntry> entries) {
    const auto rows = std::make_shared<std::vector<ListEntry>>(std::move(entries));
    const auto at = [rows](int row) -> const ListEntry& { return rows->at(size_t(row)); };
    const auto list =
        make<ListView>(place.size(), ListView::Source{.count = [rows] { return int(rows->size()); },
                                                      .height = [at](int row) { return at(row).height; },
                                                      .cell = [at](int row) { return at(row).make(); },
                                                      .touched =
                                                          [at](int row) {
                                                              if (const auto touched = at(row).touched)
                                                                  touched();
                                                          }});
    put(place, list);
    place.add(createScrollbar(*list), 1);
    list->reload();
    return list;
}

void scrollLike(const ListView& before, ListView& list) {
    list.setOffset({0, list.smallestOffset().y + before.offset().y - before.smallestOffset().y});
}

void fitPanel(const Layout& screen, const Node& place, float content) {
    Node &panel = screen.get<Node>("Panel"), &foot = screen.get<Node>("Foot");
    const Size whole = screen.size();
    const float risen = foot.position().y - whole.height / 2;
    const float free = std::max(0.f, place.size().height - content);
    panel.setSize({panel.size().width, panel.size().height + risen - free});
    foot.setPosition(whole.width / 2, whole.height / 2 + free);
}

Ref<ListView> fillPanel(const Layout& screen, Node& place, std::vector<ListEntry> entries, float note) {
    float content = 0;
    for (const ListEntry& entry : entries) content += entry.height;
    fitPanel(screen, place, std::max(content, note));
    return fillList(place, std::move(entries));
}
