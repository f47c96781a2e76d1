#pragma once

#include "base/Hook.h"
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

struct MakeUserThread : Hook<Ref<IUserThread>(bool autoRefreshEnabled)> {};
/// Aborts all running game commands.
struct AbortGameCommands : Hook<void()> {};

}
