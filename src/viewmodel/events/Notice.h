#pragma once

#include "base/Action.h"

namespace vantrel {

/// The event of a property or a list. It needs very little memory and works only on the main thread. Handlers run
/// immediately, in the order in which they were added. If a handler throws, the caller of `Raise` gets the exception.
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
