#pragma once
#include "engine/Layout.h"

/// Keeps layouts for reuse, by file, so that the cells of a list are not made anew whenever it shows. Every
/// change of scene empties it.
struct CCBPool {
    /// A layout that has been given back, with these button callbacks (keyframes keep their first ones), or a
    /// new one.
    template <class T = Layout>
    static Ref<T> alloc(const std::string& file, const Callbacks& callbacks = {}) {
        if (const Ref<Layout> used = take(file)) {
            used->setCallbacks(callbacks, true);
            return &dynamic_cast<T&>(*used);
        }
        const Ref<T> made = load<T>(file, callbacks);
        lend(made, file);
        return made;
    }

    /// The same; it goes back to the pool by itself when it next leaves the stage, and onExit is called.
    template <class T = Layout>
    static Ref<T> allocAutoDealloc(const std::string& file, const Callbacks& callbacks = {},
                                   std::function<void()> onExit = {}) {
        const Ref<T> layout = alloc<T>(file, callbacks);
        deallocOnExit(*layout, std::move(onExit));
        return layout;
    }

    /// Gives a layout back. It may go on hanging where it is until it is handed out again. What the pool has
    /// not lent, or has forgotten since, is left alone.
    static void dealloc(Layout& layout);

    /// Forgets all layouts of a file, lent or not.
    static void free(const std::string& file);
    static void clear();

private:
    static Ref<Layout> take(const std::string& file);
    static void lend(const Ref<Layout>& layout, const std::string& file);
    static void deallocOnExit(Layout& layout, std::function<void()> onExit);
};
