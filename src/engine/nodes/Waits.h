#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "core/routines/Routine.h"
#include "core/routines/RoutineLauncher.h"

/// \file
/// The things that routines of components can wait for:
///
///     Routine Screen::Blink() {
///         co_yield nullptr;                                  // until the next frame
///         co_yield New<WaitForSeconds>(0.5f);
///         co_yield New<WaitForFrameEnd>();
///         co_yield New<WaitUntil>([this] { return _isLoaded; });
///         co_yield StartRoutine(FadeOut());                  // until that routine has ended
///     }

namespace vantrel {

/// Waits for an amount of game time, but at least until the next frame.
class WaitForSeconds final : public Implements<Object, IWaitCondition> {
public:
    explicit WaitForSeconds(float seconds) noexcept;
    bool KeepWaiting() override;

private:
    double _until;
};

/// Waits for an amount of real time. It also passes while the game time is stopped.
class WaitForRealSeconds final : public Implements<Object, IWaitCondition> {
public:
    explicit WaitForRealSeconds(float seconds) noexcept;
    bool KeepWaiting() override;

private:
    double _until;
};

/// Waits until everything was drawn in this frame.
class WaitForFrameEnd final : public Implements<Object, IWaitCondition> {
public:
    bool KeepWaiting() override { return false; }
};

/// Waits until the next physics step is over.
class WaitForPhysicsStep final : public Implements<Object, IWaitCondition> {
public:
    bool KeepWaiting() override { return false; }
};

class WaitUntil final : public Implements<Object, IWaitCondition> {
public:
    explicit WaitUntil(Func<bool()> condition) : _condition(std::move(condition)) {}
    bool KeepWaiting() override { return !_condition(); }

private:
    Func<bool()> _condition;
};

/// A running routine. You can wait until it has ended or was stopped.
class RunningRoutine final : public Implements<Object, IWaitCondition> {
public:
    explicit RunningRoutine(const Routine& routine) noexcept : _routine(routine) {}

    bool IsRunning() const noexcept { return static_cast<bool>(_routine); }
    void Stop() noexcept { _routine = Routine(); }
    bool KeepWaiting() override { return IsRunning(); }

private:
    friend class ComponentRoutines;

    Routine _routine;
};

/// An operation that takes several frames, such as loading a scene. Routines can wait for it.
class AsyncOperation : public Implements<Object, IWaitCondition> {
public:
    bool IsDone() const noexcept { return _isDone; }
    /// Returns which part of the operation is done, from 0 to 1.
    virtual float Progress() const noexcept { return _isDone ? 1 : _progress; }
    bool KeepWaiting() override { return !_isDone; }
    /// Calls the action when the operation is finished. If it is already finished, calls it immediately.
    void Then(Action<> call) {
        if (_isDone) return call();
        _then += call;
    }

protected:
    void SetProgress(float progress) noexcept { _progress = progress; }
    /// Marks the operation as finished and calls the actions that were passed to `Then`. Must be called on the main
    /// thread.
    void Finish();

private:
    Action<> _then;
    float _progress = 0;
    bool _isDone = false;
};

}
