#pragma once
#include "engine/Button.h"
#include "engine/Engine.h"
#include "engine/Timeline.h"

class Layout;

/// A function under the name that a layout gives it: for a button, or for a keyframe of a timeline. It may
/// take the layout that it belongs to, or the button and what happened to it:
///
///     load("ccbEffect/eff_qian", {{"onComplete", [](Layout& effect) { effect.remove(); }}});
struct Callback {
    template <class F>
    requires std::invocable<F> Callback(F function)
        : call([function = std::move(function)](Layout&, Button*, ControlEvent) mutable { function(); }) {}
    template <class F>
    requires std::invocable<F, Layout&> Callback(F function)
        : call([function = std::move(function)](Layout& layout, Button*, ControlEvent) mutable {
              function(layout);
          }) {}
    template <class F>
    requires std::invocable<F, Button&, ControlEvent> Callback(F function)
        : call([function = std::move(function)](Layout&, Button* button, ControlEvent event) mutable {
              function(button ? *button : throw std::logic_error("a keyframe has no button"), event);
          }) {}
    std::function<void(Layout&, Button*, ControlEvent)> call;
};
using Callbacks = std::map<std::string, Callback>;

/// Makes a fresh tree from a layout file. The path may lack its ending. Throws, naming file and line, when
/// the file is missing or broken. Without callbacks all buttons stay without one; otherwise each that the
/// layout names and the table lacks is logged, and its button presses and does nothing.
template <class T = Layout> Ref<T> load(const std::string& file, const Callbacks& callbacks = {});

/// A tree of nodes made from a layout file, with named members, button callbacks and timelines. How such a
/// file is written stands in res/README.md.
///
/// A screen names its members once, each of the kind that it needs, and a missing one is an error that names
/// file and member:
///
///     struct MessageBox : Layout {
///         Label& MessageText = member("MessageText");
///         Button& MessageYes = member("MessageYes");
///     };
///     Ref<MessageBox> box = load<MessageBox>("ccbUI/message", {{"onClickYes", [] { ... }}});
///
/// Members of nested files belong to the outer one too; its own go before theirs, and later ones before
/// earlier ones. The layout holds its members, so they are good as long as it lives, on stage or not.
/// Callbacks are stored in the layout: they must not hold it by a Ref.
class Layout : public Node {
public:
    /// A member of any kind, or null; for names made at run time ("Drop" + number).
    Node* find(const std::string& name) const;
    template <class T> T& get(const std::string& name) const { return Member{*this, name}; }

    /// Binds the button callbacks. Keyframes keep those that they got when the layout was loaded.
    void setCallbacks(const Callbacks& callbacks) { bindButtons(*this, callbacks); }

    /// Plays a timeline from its start, in place of the running one. Its last state stays. An unknown one is
    /// logged.
    void playAnimation(const std::string& timeline);
    bool hasAnimation(const std::string& timeline) const;

    void animate() override;

protected:
    Layout();
    struct Member {
        const Layout& layout;
        std::string name;
        template <class T> operator T&() const {
            if (T* node = dynamic_cast<T*>(layout.find(name))) return *node;
            layout.missing(name);
        }
    };
    /// The member of this name, for a reference of its kind.
    Member member(const std::string& name) const { return {*this, name}; }

private:
    template <class T> friend Ref<T> load(const std::string& file, const Callbacks& callbacks);
    /// Names the file that the layout under construction is made from.
    struct Loading {
        explicit Loading(const std::string& file);
        ~Loading();
        const std::string& file;
        const Loading* outer;
        static inline const Loading* current = nullptr;
    };
    struct Reader;
    struct Control {
        Ref<Button> button;
        std::string callback;
        int events;
    };

    [[noreturn]] void missing(const std::string& name) const;
    void bindKeyframes(Layout& root, const Callbacks& callbacks);
    void bindButtons(Layout& root, const Callbacks& callbacks);

    std::string mFile;
    std::unordered_map<std::string, Ref<Node>> mMembers;
    std::vector<Control> mControls;
    std::vector<Ref<Layout>> mNested;

    std::vector<Timeline> mTimelines;
    const Timeline* mRunning = nullptr;
    Units mPassed = 0;
    size_t mNextCall = 0;
    uint64_t mStarted = 0; ///< step in which the running timeline was started
    int mPlays = 0;
};

template <class T> Ref<T> load(const std::string& file, const Callbacks& callbacks) {
    const Layout::Loading loading(file);
    struct Made : T {}; // layouts are only made here
    Ref<T> layout = engine().files.withSound([] { return make<Made>(); });
    layout->bindKeyframes(*layout, callbacks);
    layout->setCallbacks(callbacks);
    return layout;
}
