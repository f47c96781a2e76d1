#pragma once

#include "base/Action.h"

namespace vantrel {

/// A thread for long-running work. It starts at once. The program can end while it is running.
class Thread : public Object {
public:
    /// Starts the thread. Debuggers show the first 15 characters of its name.
    Thread(const String& name, Action<> work);
    ~Thread() override;

    /// Waits until the thread has finished. Throws if it is called on the thread itself.
    void Join();
    bool IsCurrent() const noexcept;

private:
    struct State;
    Ref<State> _state;
};

}
