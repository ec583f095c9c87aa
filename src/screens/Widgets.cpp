#include "src/screens/Widgets.h"

#include "base/Text.h"
#include "src/frame/Scrollbar.h"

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

bool Pager::turn(int way) {
    const int next = std::clamp(mPage + way, 1, pages());
    return std::exchange(mPage, next) != next;
}

void Pager::show(const Layout& screen) const {
    screen.get<Label>("number").setText(text(mPage, "/", pages()));
    screen.get<Node>("LeftSprite").setVisible(mPage > 1);
    screen.get<Node>("RightSprite").setVisible(mPage < pages());
}

void repeatWhileHeld(Button& button, double seconds, std::function<bool()> step, std::function<void()> done) {
    const auto timer = std::make_shared<Interval>();
    const auto stop = [timer, done = std::move(done)] {
        if (timer->active() && done) done();
        timer->cancel();
    };
    button.onEvent(TOUCH_DOWN | RELEASE_INSIDE | RELEASE_OUTSIDE | TOUCH_CANCEL,
                   [=](Button& held, ControlEvent event) {
                       if (event != TOUCH_DOWN) return stop();
                       *timer = held.every(seconds, [=](double) {
                           if (!step()) stop();
                       });
                       if (!step()) stop();
                   });
}

Ref<ListView> fillList(Node& place, std::vector<ListEntry> entries) {
    const auto rows = std::make_shared<std::vector<ListEntry>>(std::move(entries));
    const auto at = [rows](int row) -> const ListEntry& { return rows->at(size_t(row)); };
    const auto list = make<ListView>(
        place.size(), ListView::Source{.count = [rows] { return int(rows->size()); },
                                       .height = [at](int row) { return at(row).height; },
                                       .cell = [at](int row, const Ref<Node>&) { return at(row).make(); },
                                       .touched =
                                           [at](int row) {
                                               if (const auto touched = at(row).touched) touched();
                                           }});
    place.removeChildren();
    place.add(list);
    place.add(createScrollbar(*list), 1);
    list->reload();
    return list;
}
