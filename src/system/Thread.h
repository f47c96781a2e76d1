#pragma once

#include "base/Action.h"

namespace vantrel {

/// A thread for long-running work. The thread starts at once. If it is still running when the program ends, it is
/// stopped in the middle of its work.
class Thread : public Object {
public:
    /// Starts the thread. Debuggers show the first 15 characters of its name.
    Thread(const String& name, Action<> work);
    ~Thread() override;

    /// Waits until the thread has finished. Throws if the thread itself calls this, because it would wait forever.
    void Join();
    bool IsCurrent() const noexcept;

private:
    struct State;
    Ref<State> _state;
};

}
