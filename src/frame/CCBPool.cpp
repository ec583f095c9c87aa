#include "src/frame/CCBPool.h"

#include "engine/Engine.h"

namespace {
struct Pooled {
    Ref<Layout> layout;
    std::string file;
    bool lent;
};
/// Those given back longest ago come first.
struct Pool : std::vector<Pooled> {};
Pool& pool() { return engine().own<Pool>(); }
}

Ref<Layout> CCBPool::take(const std::string& file) {
    const auto found =
        std::ranges::find_if(pool(), [&](const Pooled& one) { return !one.lent && one.file == file; });
    if (found == pool().end()) return nullptr;
    const Ref<Layout> layout = found->layout;
    pool().erase(found); // whatever gives it back while it leaves its old place comes too late
    layout->remove();
    lend(layout, file);
    return layout;
}

void CCBPool::lend(const Ref<Layout>& layout, const std::string& file) {
    pool().push_back({layout, file, true});
}

void CCBPool::dealloc(Layout& layout) {
    const auto found =
        std::ranges::find_if(pool(), [&](const Pooled& one) { return one.lent && one.layout == &layout; });
    if (found == pool().end()) return;
    found->lent = false;
    std::rotate(found, found + 1, pool().end());
}

void CCBPool::deallocOnExit(Layout& layout, std::function<void()> onExit) {
    const auto handler = std::make_shared<int>();
    *handler = layout.onExit([&layout, handler, onExit = std::move(onExit)] {
        layout.dropHandler(*handler);
        dealloc(layout);
        if (onExit) onExit();
    });
}

void CCBPool::free(const std::string& file) {
    std::erase_if(pool(), [&](const Pooled& one) { return one.file == file; });
}

void CCBPool::clear() { pool().clear(); }
