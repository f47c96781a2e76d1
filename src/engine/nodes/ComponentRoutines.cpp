#include "engine/nodes/ComponentRoutines.h"

#include <vector>

#include "core/Guarded.h"
#include "core/LogManager.h"
#include "core/TimeCore.h"
#include "engine/EngineLog.h"
#include "engine/FrameStep.h"
#include "engine/nodes/Component.h"

namespace vantrel {

static constinit Logger Log("ComponentRoutines");

struct ComponentRoutines::Entry {
    Ref<RunningRoutine> running;
    Link<Component> owner;
    int32_t frame = 0;  // when it last ran
    Wait wait = Wait::Unknown;
    bool outlivesActivity = false;
};

namespace {

/// A routine whose code is running at this moment. If it starts another routine, the other one runs at once, so several
/// routines can be running. `outer` is the routine that has started this one, or null.
struct Stepping {
    const Routine& routine;
    const Stepping* outer;
};
constinit const Stepping* steppingNow = nullptr;

/// Returns true if the code of the routine is running at this moment. A running coroutine must not be resumed.
bool IsStepping(const Routine& routine) noexcept {
    for (const auto* each = steppingNow; each; each = each->outer)
        if (each->routine == routine) return true;
    return false;
}

}

std::vector<ComponentRoutines::Entry>& ComponentRoutines::All() {
    static auto& all = *new std::vector<Entry>();
    return all;
}

ComponentRoutines::Wait ComponentRoutines::WaitOf(const Routine& routine) {
    const auto& condition = routine.Condition();
    if (condition.Is<WaitForFrameEnd>()) return Wait::FrameEnd;
    return condition.Is<WaitForPhysicsStep>() ? Wait::PhysicsStep : Wait::Frame;
}

/// Runs a routine until its next wait. Then stores in `entry` what the routine waits for. `entry` must be a copy of the
/// element of `All()`, because the routine can start others, which moves the elements in memory. The caller must write
/// the copy back to the list afterwards.
void ComponentRoutines::Step(Entry& entry) {
    const auto routine = entry.running->_routine;
    // While the routine runs, `IsStepping` returns true for it.
    const Stepping stepping{routine, steppingNow};
    steppingNow = &stepping;
    bool isUnfinished = false;
    Guarded(EngineLog, "Routine", entry.owner.Get(), [&] { isUnfinished = routine.Step(); });
    steppingNow = stepping.outer;
    if (!isUnfinished) return entry.running->Stop();
    entry.wait = WaitOf(routine);
    // `RunAll` compares this number with the current frame, so that the routine doesn't continue in the same frame.
    entry.frame = EngineFrame::Current().Number;
}

/// Starts a routine of a component. If the node isn't active, the returned routine has already stopped.
Ref<RunningRoutine> ComponentRoutines::Start(Component& owner, const Routine& routine) {
    Entry entry{.running = New<RunningRoutine>(routine), .owner = &owner, .frame = EngineFrame::Current().Number};
    if (!owner.IsActiveNode()) {
        Log.WarnFormat("No routine can start in {0}: it isn't active", owner.ToString());
        entry.running->Stop();
    }
    return Run(std::move(entry));
}

/// Adds a routine to the list and runs it until its first wait.
Ref<RunningRoutine> ComponentRoutines::Run(Entry entry) {
    if (!entry.running->IsRunning()) return entry.running;
    const auto owner = entry.owner;
    owner->_state |= Component::HasRoutines;
    // Add the routine to the list before its first step. It may already stop itself in this step, and `Stop` only finds
    // routines in the list.
    const size_t index = All().size();
    All().push_back(entry);
    // A routine can call `StartRoutine` with itself, for example after it has stopped itself. Its code is still running
    // then, so it can't be resumed now. `RunAll` will resume it after its next wait.
    if (IsStepping(entry.running->_routine)) return entry.running;
    Step(entry);
    All()[index] = entry;
    return entry.running;
}

void ComponentRoutines::Stop(Component& owner, const Routine& routine) {
    // When a routine is stopped, its variables are destroyed. Their destructors could destroy `routine` or change the
    // list during the loop. So hold a copy of `routine`, which keeps the variables until the loop has ended.
    const auto held = routine;
    for (const auto& entry : All())
        if (entry.running->_routine == held && entry.owner == &owner) entry.running->Stop();
}

void ComponentRoutines::StopAll(Component& owner) {
    if (!(owner._state & Component::HasRoutines)) return;
    // Stopping a routine destroys its variables. Their destructors can start other routines, which moves the elements
    // of `All()` in memory. So use an index, and a copy of each element.
    for (size_t i = 0; i < All().size(); ++i)
        if (const auto entry = All()[i]; entry.owner == &owner && !entry.outlivesActivity) entry.running->Stop();
}

static Routine CallAfter(float seconds, Action<> call) {
    co_yield New<WaitForSeconds>(seconds);
    call();
}

void ComponentRoutines::CallLater(Component& owner, float seconds, Action<> call) {
    Run({.running = New<RunningRoutine>(CallAfter(seconds, std::move(call))),
         .owner = &owner,
         .outlivesActivity = true});
}

/// Continues the routines that wait for `wait`, for example for the end of the frame. A routine with a condition, such
/// as `WaitForSeconds`, continues only if the condition is fulfilled.
void ComponentRoutines::RunAll(Wait wait) {
    // Skip routines that are started during this loop, because they have just run.
    const size_t count = All().size();
    for (size_t i = 0; i < count; ++i) {
        auto entry = All()[i];
        if (!entry.running->IsRunning()) continue;
        // Stop the routine if its component was destroyed.
        if (!entry.owner) {
            entry.running->Stop();
            continue;
        }
        const auto routine = entry.running->_routine;
        // If a routine has started itself, `Run` couldn't set `wait`, because the routine was still running. By now it
        // has reached its next wait.
        if (entry.wait == Wait::Unknown) entry.wait = WaitOf(routine);
        if (entry.wait != wait) continue;
        // The routine may have run earlier in this frame, for example because it was started in `EachFrame`. Then it
        // must wait for the next frame.
        if (wait == Wait::Frame && entry.frame == EngineFrame::Current().Number) continue;
        bool mustWait = false;
        Guarded(EngineLog, "Routine", entry.owner.Get(), [&] {
            // Stop the routine if its condition throws. Otherwise it would throw again in each frame.
            try {
                mustWait = routine.Condition() && routine.Condition()->KeepWaiting();
            } catch (...) {
                entry.running->Stop();
                throw;
            }
        });
        if (mustWait || !entry.running->IsRunning()) continue;
        Step(entry);
        All()[i] = entry;
    }
}

void ComponentRoutines::AfterPhysicsStep() { RunAll(Wait::PhysicsStep); }
void ComponentRoutines::EachFrame() { RunAll(Wait::Frame); }
void ComponentRoutines::AtFrameEnd() { RunAll(Wait::FrameEnd); }

void ComponentRoutines::Clean() {
    std::erase_if(All(), [](const Entry& entry) { return !entry.running->IsRunning(); });
}

void ComponentRoutines::Clear() {
    for (size_t i = 0; i < All().size(); ++i) Ref(All()[i].running)->Stop();
    All().clear();
}

WaitForSeconds::WaitForSeconds(float seconds) noexcept : _until(EngineFrame::Current().Time + double{seconds}) {}
bool WaitForSeconds::KeepWaiting() { return EngineFrame::Current().Time < _until; }

WaitForRealSeconds::WaitForRealSeconds(float seconds) noexcept
    : _until(EngineFrame::Current().UnscaledTime + double{seconds}) {}
bool WaitForRealSeconds::KeepWaiting() { return EngineFrame::Current().UnscaledTime < _until; }

void AsyncOperation::Finish() {
    if (_isDone) return;
    _isDone = true;
    const auto then = std::exchange(_then, nullptr);
    if (then) Guarded(EngineLog, "AsyncOperation", this, then);
}

VANTREL_FRAME_STEP(Physics, &ComponentRoutines::AfterPhysicsStep, 1)
VANTREL_FRAME_STEP(Routines, &ComponentRoutines::EachFrame)
VANTREL_FRAME_STEP(FrameEnd, &ComponentRoutines::AtFrameEnd, 1)
VANTREL_FRAME_STEP(Freeing, &ComponentRoutines::Clean)
VANTREL_FRAME_STEP(Reset, &ComponentRoutines::Clear)

}
