#pragma once
#include "engine/Ref.h"

class Node;

/// Custom events: sent by name, heard at once by every listener of that name that is on stage, lower
/// priorities first, then in order of registration. Nodes listen with Node::listen.
class Events {
public:
    void send(const std::string& event);

private:
    friend class Node;
    struct Listener {
        Weak<Node> node;
        int priority;
        std::function<void()> call;
        bool over = false;
    };
    void add(Node& node, const std::string& event, std::function<void()> call, int priority);
    /// Ends all that the node hears.
    void leave(Node& node);

    std::unordered_map<std::string, std::vector<std::shared_ptr<Listener>>> mListeners;
};
