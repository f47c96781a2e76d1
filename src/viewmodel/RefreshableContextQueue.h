#pragma once

#include "base/TimeSpan.h"
#include "core/DistinctQueue.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The contexts that wait to be refreshed, each once.
class RefreshableContextQueue : public Object {
public:
    /// One that waits already moves to the end.
    void Enqueue(const Ref<RefreshableContext>& context) { _contexts.Enqueue(context); }
    void Dequeue(const Ref<RefreshableContext>& context) { _contexts.Remove(context); }

    /// Refreshes all, and waits for the player's state if it must: a screen that opens is filled before it is seen.
    void Refresh() { Refresh(false, TimeSpan::MaxValue()); }
    /// Goes on for about that long and leaves the rest for the next frame. False when another thread has the player's
    /// state.
    bool TryRefresh(TimeSpan timeLimit) { return Refresh(true, timeLimit); }

private:
    bool Refresh(bool tryLockUserContext, TimeSpan timeLimit);
    void RefreshWith(const UserReadGuard* user, TimeSpan timeLimit);

    DistinctQueue<Ref<RefreshableContext>> _contexts;
    bool _processing = false;
};

}
