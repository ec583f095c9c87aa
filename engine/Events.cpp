#include "engine/Events.h"

#include "engine/Node.h"

void Events::add(Node& node, const std::string& event, std::function<void()> call, int priority) {
    auto& listeners = mListeners[event];
    const auto place =
        std::upper_bound(listeners.begin(), listeners.end(), priority,
                         [](int wanted, const auto& other) { return wanted < other->priority; });
    listeners.insert(place, std::make_shared<Listener>(Listener{&node, priority, std::move(call)}));
}

void Events::leave(Node& node) {
    for (auto entry = mListeners.begin(); entry != mListeners.end();) {
        std::erase_if(entry->second, [&](const auto& listener) {
            return (listener->over = !listener->node || listener->node.get() == &node);
        });
        entry = entry->second.empty() ? mListeners.erase(entry) : std::next(entry);
    }
}

void Events::send(const std::string& event) {
    const auto found = mListeners.find(event);
    if (found == mListeners.end()) return;
    for (const auto& listener : std::vector(found->second)) {
        const Ref<Node> node = listener->node.get();
        if (!listener->over && node && node->onStage()) listener->call();
    }
}
