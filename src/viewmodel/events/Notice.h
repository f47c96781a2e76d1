#pragma once

#include "base/Action.h"

namespace vantrel {

/// The event of a property or list: one word as long as nobody listens, on the main thread only. Handlers run at once,
/// in the order they were added; what one throws reaches whoever caused the change.
template <class... Args>
class Notice {
public:
    using Handler = Action<Args...>;

    void Subscribe(const Handler& handler) { _handlers += handler; }
    void Unsubscribe(const Handler& handler) { _handlers -= handler; }
    void Raise(Args... args) const { _handlers.SafeInvoke(args...); }
    bool IsEmpty() const noexcept { return !_handlers; }

private:
    Handler _handlers;
};

}
