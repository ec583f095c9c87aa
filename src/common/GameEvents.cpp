#include "src/common/GameEvents.h"

void uiRegisterListener(Node& node, const std::map<std::string, std::function<void()>>& handlers) {
    const auto listen = [&node, handlers] {
        for (const auto& [event, handler] : handlers) node.listen(event, handler);
    };
    node.onEnter(listen);
    if (node.onStage()) listen();
}
