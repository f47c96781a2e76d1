#include "extras/core/RoutinePool.h"

#include <deque>

#include "base/Exception.h"
#include "base/List.h"
#include "core/LogManager.h"
#include "core/routines/RoutineLauncher.h"
#include "extras/core/FrameStatistics.h"

namespace vantrel {

static constinit Logger Log("RoutineQueue");

namespace {

class RoutineQueue : public Object {
public:
    void Enqueue(Func<Routine()> action) {
        if (_isDisposed)
            Log.Warn("You are trying to enqueue action to the disposed routine queue.");
        else
            _actions.push_back(std::move(action));
    }
    /// Removes and returns the first item. Returns null if the queue is disposed.
    Func<Routine()> Dequeue() {
        if (_isDisposed) {
            Log.Warn("You are trying to dequeue action from the disposed routine queue.");
            return nullptr;
        }
        if (_actions.empty())
            throw InvalidOperationException("You are trying to dequeue action from empty routine queue.");
        auto action = std::move(_actions.front());
        _actions.pop_front();
        return action;
    }
    int32_t TasksCount() const noexcept { return static_cast<int32_t>(_actions.size()); }
    void Dispose() noexcept { _isDisposed = true; }
    bool IsDisposed() const noexcept { return _isDisposed; }

private:
    std::deque<Func<Routine()>> _actions;
    bool _isDisposed = false;
};

List<Ref<RoutineQueue>>& Queues() {
    static auto& queues = *new List<Ref<RoutineQueue>>();
    return queues;
}
List<Ref<RoutineQueue>>& KnownQueues() {
    if (!Queues()) throw InvalidOperationException("RoutinePool has not initialized yet.");
    return Queues();
}

/// Runs the next step of an item. Returns false if the item has finished or thrown an exception.
bool StepItem(const Func<Routine()>& action, Routine& item) {
    try {
        if (!item) item = action();
        return item.Step();
    } catch (...) {
        Log.Error("Work item", ExceptionRef::Current());
        return false;
    }
}

/// Processes the items of a queue one after the other, with one step per frame. If the queue is disposed, the routine
/// ends after the next step of the current item. If the queue is disposed while it is empty, the routine never ends,
/// because it keeps waiting for an item.
Routine WorkerRoutine(Ref<RoutineQueue> queue) {
    const Func<int32_t()> count(queue, &RoutineQueue::TasksCount);
    for (;;) {
        co_yield New<WaitWhileCollectionIsEmpty>(count);
        const auto action = queue->Dequeue();
        if (!action) co_return;
        Routine item;  // the first StepItem() starts it
        while (StepItem(action, item)) {
            if (queue->IsDisposed()) co_return;
            co_yield item.Condition();  // the item itself decides how long to wait
            // If the last frame took too long, skip some frames. The worse the overload, the more frames are skipped.
            for (;;) {
                const auto overload = FrameStatisticsInterpreter::GetLastFrameOverload();
                if (overload == FrameOverload::None) break;
                co_yield New<WaitForFrames>(static_cast<int32_t>(overload));
            }
        }
    }
}

Routine ActionToEnumerable(Action<> action) {
    action();
    co_yield nullptr;
}

}

void RoutinePool::Init(int32_t queuesCount) {
    if (queuesCount < 1) throw ArgumentException("The number of queues in RoutinePool must be greater than zero.");
    auto queues = List<Ref<RoutineQueue>>::New(queuesCount);
    for (int32_t i = 0; i < queuesCount; ++i) queues.Add(New<RoutineQueue>());
    for (const auto& queue : queues) RoutineLauncher::Start(WorkerRoutine(queue));
    Queues() = queues;
}

void RoutinePool::EnqueueUserWorkItem(Func<Routine()> routine) {
    const auto& queues = KnownQueues();
    if (!routine) throw ArgumentNullException("routine");
    queues.FindMin(&RoutineQueue::TasksCount)->Enqueue(std::move(routine));
}
void RoutinePool::EnqueueUserWorkItem(Action<> action) {
    if (!action) throw ArgumentNullException("routine");
    EnqueueUserWorkItem(Func<Routine()>([action] { return ActionToEnumerable(action); }));
}
void RoutinePool::EnqueueUserWorkItem(Routine routine) {
    if (!routine) throw ArgumentNullException("routine");
    EnqueueUserWorkItem(Func<Routine()>([routine] { return routine; }));
}

void RoutinePool::Dispose() {
    for (const auto& queue : KnownQueues()) queue->Dispose();
}

}
