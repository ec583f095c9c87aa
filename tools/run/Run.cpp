#include "tools/run/Run.h"

#include "base/Require.h"
#include "engine/Layout.h"

Node* findShown(Node& below, const std::string& name) {
    if (!below.visible()) return nullptr;
    const auto& children = below.children();
    for (size_t i = children.size(); i-- > 0;)
        if (Node* found = findShown(*children[i], name)) return found;
    const auto* layout = dynamic_cast<Layout*>(&below);
    Node* member = layout ? layout->find(name) : nullptr;
    return member && member->shown() ? member : nullptr;
}

Run::Run(std::filesystem::path folder, Size size, double time)
    : window(size), clock(time), mFolder(std::move(folder)) {}

void Run::start(Connection::Transport transport) {
    mGame.reset();
    mEngine.reset();
    Object::destroyReleased();
    require(Object::living() <= 1, Object::living(), " objects are left; only the account may be");
    mEngine =
        std::make_unique<Engine>(Engine::Options{.writable = mFolder, .window = window, .clock = &clock});
    mEngine->guard([&] { mGame.emplace(".", std::move(transport)); });
    require(!mEngine->halted(), mEngine->error());
}

void Run::step() {
    clock.time += 1 / 60.;
    mEngine->tick();
    require(!mEngine->halted(), mEngine->error());
}

void Run::swipe(Point from, Point to) {
    engine().guard([&] { engine().touches.began(0, from); });
    for (int i = 0; i < 6; ++i) step();
    engine().guard([&] { engine().touches.moved(0, to); });
    engine().guard([&] { engine().touches.ended(0, to); });
    step();
}
