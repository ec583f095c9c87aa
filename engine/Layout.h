#pragma once
#include "engine/Button.h"

/// A function under the name that a layout gives it: for a button, or for a keyframe of a timeline.
struct Callback {
    template <class F>
    requires std::invocable<F> Callback(F function)
        : call([function = std::move(function)](Button*, ControlEvent) mutable { function(); }) {}
    template <class F>
    requires std::invocable<F, Button&, ControlEvent> Callback(F function)
        : call([function = std::move(function)](Button* button, ControlEvent event) mutable {
              function(*button, event);
          }) {}
    std::function<void(Button*, ControlEvent)> call;
};
using Callbacks = std::map<std::string, Callback>;

class Layout;
/// Makes a fresh tree from a layout file. The path may lack its ending. Throws, naming file and line, when
/// the file is missing or broken.
template <class T = Layout> Ref<T> load(const std::string& file, const Callbacks& callbacks = {});

/// A tree of nodes made from a layout file, with named members, button callbacks and timelines.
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
/// Members of nested files belong to the outer one too, a later one in place of an earlier one of the same
/// name. The layout holds its members, so they are good as long as it lives, on stage or not.
class Layout : public Node {
public:
    /// A member of any kind, or null; for names made at run time ("Drop" + number).
    Node* find(const std::string& name) const;
    template <class T> T& get(const std::string& name) const { return Member{*this, name}; }

    /// Binds the button callbacks; with `rebind` those bound before are taken off first. A callback that is
    /// not in the table is logged, and its button presses and does nothing.
    void setCallbacks(const Callbacks& callbacks, bool rebind = false);

    /// Plays a timeline from its start, in place of the running one. Its last state stays.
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
    [[noreturn]] void missing(const std::string& name) const;
    /// Names the file that the layout under construction is made from.
    struct Loading {
        explicit Loading(const std::string& file);
        ~Loading();
    };
};

template <class T> Ref<T> load(const std::string& file, const Callbacks& callbacks) {
    const Layout::Loading loading(file);
    struct Made : T {}; // layouts are only made here
    Ref<T> layout = make<Made>();
    layout->setCallbacks(callbacks);
    return layout;
}
