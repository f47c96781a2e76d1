#include "extras/core/ViewModelEvent.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "engine/FrameStep.h"
#include "model/player/UserReadGuard.h"
#include "system/Stopwatch.h"

namespace vantrel {

static constinit Logger Log("ViewModelEventQueue");

ViewModelEventQueue& ViewModelEventQueue::Current() {
    static const auto& queue = *new Ref<ViewModelEventQueue>(New<ViewModelEventQueue>());
    return *queue;
}

void EnqueueViewModelEvent(const Ref<PendingEvent<const Void&>>& event) {
    ViewModelEventQueue::Current().Enqueue(event);
}

/// Returns true if handlers can use the player's state without waiting for another thread.
static bool IsStateFree() { return !AppModel::IsActive() || AppModel::TryReadUser(); }

// `AppView` refreshes the screens just before this step. If another thread uses the player's state, the screens wait
// for the next frame, and so do the events.
VANTREL_FRAME_STEP(
    Updates,
    [] {
        static const TimeSpan TimeLimit = TimeSpan::FromMilliseconds(42);
        auto& queue = ViewModelEventQueue::Current();
        if (!queue.IsEmpty() && IsStateFree()) queue.Dispatch(TimeLimit);
    },
    -99)
VANTREL_FRAME_STEP(Reset, [] { ViewModelEventQueue::Current().Reset(); })

bool ViewModelEventQueue::Dispatch(TimeSpan timeLimit) {
    try {
        const Stopwatch stopwatch;
        int32_t completed = 0;
        for (; Items.Count() > 0 && stopwatch.Elapsed() < timeLimit; ++completed) Items.Dequeue()->Dispatch(Void());
        if (const int32_t remaining = Items.Count(); remaining > 0)
            Log.InfoFormat("Frame cutter. ViewModel event queue. Completed: '{0}', left: '{1}'.", completed, remaining);
    } catch (...) {
        Log.Error("Dispatch", ExceptionRef::Current());
    }
    return true;
}

}
