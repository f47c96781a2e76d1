#pragma once

#include "base/Ref.h"

namespace vantrel {

/// What the model's root asks of the thread that advances the player's state. The thread is made suspended: from its
/// first step on it may ask the root for itself.
class IUserThread : public Interface {
public:
    virtual void SetSuspended(bool suspended) = 0;
    virtual bool AutoRefreshAllowed() const noexcept = 0;
    virtual void SetAutoRefreshAllowed(bool allowed) noexcept = 0;
    /// Ends it; waits for what runs.
    virtual void Dispose() = 0;
};

// Other layers define these for the model's root. Weak, so that programs without those layers can be linked.

[[gnu::weak]] Ref<IUserThread> MakeUserThread(bool autoRefreshEnabled);
/// Aborts the game commands that are on their way.
[[gnu::weak]] void AbortGameCommands();

}
