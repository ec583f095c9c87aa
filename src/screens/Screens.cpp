#include "src/screens/Screens.h"

#include "engine/Layout.h"
#include "src/frame/MaskLayer.h"
#include "src/frame/Sounds.h"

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

void openScreen(const std::string& name, const Json& argument) {
    if (const Screen* screen = findScreen(name)) showOnMask(screen->show(argument));
}
