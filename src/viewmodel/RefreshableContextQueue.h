#pragma once

#include "base/TimeSpan.h"
#include "core/DistinctQueue.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The contexts that need a refresh. Each context is in the queue at most once.
class RefreshableContextQueue : public Object {
public:
    /// Adds a context to the end of the queue. If the context is already in the queue, it moves to the end.
    void Enqueue(const Ref<RefreshableContext>& context) { _contexts.Enqueue(context); }
    void Dequeue(const Ref<RefreshableContext>& context) { _contexts.Remove(context); }

    /// Refreshes all contexts and waits for the player's state if another thread uses it. Call this when a screen
    /// opens, so that the player never sees it empty.
    void Refresh() { Refresh(/*tryLockUserContext=*/false, TimeSpan::MaxValue()); }
    /// Refreshes contexts until the time limit and leaves the rest for the next frame. Returns false if another thread
    /// uses the player's state.
    bool TryRefresh(TimeSpan timeLimit) { return Refresh(/*tryLockUserContext=*/true, timeLimit); }

private:
    bool Refresh(bool tryLockUserContext, TimeSpan timeLimit);
    void RefreshWith(const UserReadGuard* user, TimeSpan timeLimit);

    DistinctQueue<Ref<RefreshableContext>> _contexts;
    bool _processing = false;
};

}
