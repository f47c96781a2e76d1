#pragma once

#include "base/Ref.h"

namespace vantrel {

/// The thread that updates the player's state. It is created suspended, because its first step may already ask
/// `AppModel` for the thread. `AppModel` first stores the thread and then starts it with SetSuspended(false).
class IUserThread : public Interface {
public:
    virtual void SetSuspended(bool suspended) = 0;
    virtual bool AutoRefreshAllowed() const noexcept = 0;
    virtual void SetAutoRefreshAllowed(bool allowed) noexcept = 0;
    /// Ends the thread and waits for its current step.
    virtual void Dispose() = 0;
};

// Upper layers define these functions. They are weak, so that programs without these layers can be linked.

[[gnu::weak]] Ref<IUserThread> MakeUserThread(bool autoRefreshEnabled);
/// Aborts all running game commands. This is a weak symbol: it is null in small programs that don't contain the
/// function, such as some tests.
[[gnu::weak]] void AbortGameCommands();

}
