#pragma once

#include "base/Action.h"

namespace vantrel {

/// A thread of its own for work that goes on for long. It starts at once, and doesn't keep the program running.
class Thread : public Object {
public:
    /// At most 15 characters of the name are seen in debuggers.
    Thread(const String& name, Action<> work);
    ~Thread() override;

    /// Waits for the end of its work. On the thread itself it throws.
    void Join();
    bool IsCurrent() const noexcept;

private:
    struct State;
    Ref<State> _state;
};

}
