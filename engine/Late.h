#pragma once
#include "engine/Engine.h"

/// Says that a late callback needs nobody: it holds all that it uses, as values or by Ref.
inline constexpr struct Nobody {
} nobody;

/// What is done when something ends that takes its time: a request, a question, an animation. By then whoever
/// waits for it may be gone. So he stands beside the function, which may use him freely, and is not called
/// once he has left the running scene:
///
///     server().Raid(level, 3, accepted({*this, [this](const Json& reply) { show(reply); }}));
///
/// A function that captures nothing can stand alone. Any may leave out the values that it is called with.
template <class... Values> class Late {
public:
    Late() = default;
    template <class F>
    requires(std::is_empty_v<F> || std::is_pointer_v<F>) Late(F function)
        : Late(nobody, std::move(function)) {}
    template <class... Others> Late(Late<Others...> other) : Late(nobody, std::move(other)) {}
    template <class F> Late(Nobody, F function) : mFunction(taking(std::move(function))) {}
    template <class F>
    Late(const Node& owner, F function)
        : mFunction([owner = Weak(&owner), function = taking(std::move(function))](Values... values) {
              if (owner && &owner->root() == &engine().director.scene()) function(values...);
          }) {}

    explicit operator bool() const { return bool(mFunction); }
    void operator()(Values... values) const {
        if (mFunction) mFunction(values...);
    }

private:
    using Function = std::function<void(Values...)>;
    template <class F> static Function taking(F function) {
        if constexpr (std::invocable<F&, Values...>)
            return function;
        else
            return [function = std::move(function)](Values...) mutable { function(); };
    }

    Function mFunction;
};
