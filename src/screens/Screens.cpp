#include "src/screens/Screens.h"

#include "engine/Shapes.h"
#include "src/account/PlayerAccount.h"
#include "src/common/CCBResource.h"
#include "src/common/GameEvents.h"
#include "src/common/Global.h"
#include "src/common/MaskLayer.h"
#include "src/common/MessageBox.h"
#include "src/common/Sounds.h"
#include "src/common/TipsLayer.h"
#include "src/screens/MainUI.h"

std::map<std::string, Screen>& screens() {
    static std::map<std::string, Screen> all;
    return all;
}

const Screen* findScreen(const std::string& name) {
    const auto screen = screens().find(name);
    if (screen != screens().end()) return &screen->second;
    showOnMask(load(CCBResource::UI::SOON, {{"onClickYes", closing()}}));
    return nullptr;
}

namespace {
/// Who is led to a level looks at its dialog next.
void closeForLevel(Node& panel) {
    uiRegisterListener(panel, {{MSG_TOLLGATE, [&panel] { close(panel); }}});
}
}

void showDialog(const Ref<Node>& dialog) {
    showOnMask(dialog);
    closeForLevel(*dialog);
}

void showCard(const Ref<Node>& card) {
    card->setPosition(Global::centerPoint());
    TipsLayer::create(card);
    closeForLevel(*card);
}

Ref<Node> openScreen(const std::string& name, const Json& argument) {
    const Screen* const screen = findScreen(name);
    if (!screen) return nullptr;
    const Ref<Node> panel = screen->show(argument);
    screen->isCard ? showCard(panel) : showDialog(panel);
    if (screen->afterShowUI) screen->afterShowUI(*panel);
    return panel;
}

void openOver(Node& screen, const std::string& name, const Json& argument, std::function<void()> back) {
    if (const Ref<Node> opened = openScreen(name, argument))
        opened->onExit([below = Weak(&screen), back = std::move(back)] {
            if (below && below->onStage()) back();
        });
}

void close(Node& screen) {
    Node* const place = screen.parent();
    if (dynamic_cast<ColorLayer*>(place))
        place->remove();
    else if (place)
        MainUI::showUI("HomeUI");
}

Callback pressed(Callback action, std::optional<Behavior> event) {
    action.call = [call = std::move(action.call), event](Layout& layout, Button* button, ControlEvent kind) {
        playButtonSound();
        if (event) server().logEvent(*event);
        call(layout, button, kind);
    };
    return action;
}

Callback closing(std::optional<Behavior> event) {
    return pressed([](Layout& layout) { close(layout); }, event);
}

OnReply accepted(Late<const Json&> done, Late<> either) {
    return applied({nobody, [done = std::move(done), either = std::move(either)](const Reply& reply) {
                        reply ? done(reply.data) : showMessageConfirm(reply.error);
                        either();
                    }});
}
