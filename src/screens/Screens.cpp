#include "src/screens/Screens.h"

#include "engine/Layout.h"
#include "src/frame/Global.h"
#include "src/frame/MaskLayer.h"
#include "src/frame/Sounds.h"
#include "src/frame/TipsLayer.h"

std::map<std::string, Screen>& screens() {
    static std::map<std::string, Screen> all;
    return all;
}

const Screen* findScreen(const std::string& name) {
    const auto screen = screens().find(name);
    if (screen != screens().end()) return &screen->second;
    showOnMask(load("ccbUI/soon", {{"onClickYes", [](Layout& box) {
                                        playButtonSound();
                                        box.parent()->remove();
                                    }}}));
    return nullptr;
}

Ref<Node> openScreen(const std::string& name, const Json& argument) {
    const Screen* const screen = findScreen(name);
    if (!screen) return nullptr;
    const Ref<Node> panel = screen->show(argument);
    if (screen->isCard) {
        panel->setPosition(Global::centerPoint());
        TipsLayer::create(panel);
    } else {
        showOnMask(panel);
    }
    if (screen->afterShowUI) screen->afterShowUI();
    return panel;
}
