#pragma once

#include "base/Hook.h"
#include "base/Ref.h"

namespace vantrel {

/// The thread that updates the player's state. It is created suspended, because its first step may already ask
/// `AppModel` for the thread. `AppModel` first stores the thread and then starts it with SetSuspended(false).
class IUserThread : public Interface {
public:
    /// Returns the running thread, or null if the model isn't started.
    static Ref<IUserThread> Current();

    virtual void SetSuspended(bool suspended) = 0;
    virtual bool AutoRefreshAllowed() const noexcept = 0;
    virtual void SetAutoRefreshAllowed(bool allowed) noexcept = 0;
    /// Call this if an action of the player has failed because of the connection. The server may have carried it out.
    virtual void SetResultUnknown() noexcept = 0;
    /// Returns true from SetResultUnknown() until an automatic refresh has brought the player's state up to date.
    /// Always returns false if there are no automatic refreshes.
    virtual bool IsResultUnknown() const noexcept = 0;
    /// Ends the thread and waits for its current step.
    virtual void Dispose() = 0;
};

struct MakeUserThread : Hook<Ref<IUserThread>(bool autoRefreshEnabled)> {};
/// Aborts all running game commands.
struct AbortGameCommands : Hook<void()> {};

}
