#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "core/routines/Routine.h"
#include "core/routines/RoutineLauncher.h"

/// \file
/// What the routines of components wait for:
///
///     Routine Screen::Blink() {
///         co_yield nullptr;                                  // until the next frame
///         co_yield New<WaitForSeconds>(0.5f);
///         co_yield New<WaitForFrameEnd>();
///         co_yield New<WaitUntil>([this] { return _isLoaded; });
///         co_yield StartRoutine(FadeOut());                  // until that one has ended
///     }

namespace vantrel {

/// Goes on in the frame in which so much game time has passed, at the earliest in the next.
class WaitForSeconds final : public Implements<Object, IWaitCondition> {
public:
    explicit WaitForSeconds(float seconds) noexcept;
    bool KeepWaiting() override;

private:
    double _until;
};

/// The same in real time, which goes on while the game's is slowed or stopped.
class WaitForRealSeconds final : public Implements<Object, IWaitCondition> {
public:
    explicit WaitForRealSeconds(float seconds) noexcept;
    bool KeepWaiting() override;

private:
    double _until;
};

/// Goes on in this frame once everything is drawn.
class WaitForFrameEnd final : public Implements<Object, IWaitCondition> {
public:
    bool KeepWaiting() override { return false; }
};

/// Goes on after the next physics step.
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

/// A routine on its way. Waiting for it goes on as soon as it has ended, for whatever reason.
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

/// Something that is under way, as the loading of a scene. Routines can wait for it.
class AsyncOperation : public Implements<Object, IWaitCondition> {
public:
    bool IsDone() const noexcept { return _isDone; }
    /// From 0 to 1.
    virtual float Progress() const noexcept { return _isDone ? 1 : _progress; }
    bool KeepWaiting() override { return !_isDone; }
    /// Called once it is done, at once if it is already.
    void Then(Action<> call) {
        if (_isDone) return call();
        _then += call;
    }

protected:
    void SetProgress(float progress) noexcept { _progress = progress; }
    /// On the main thread.
    void Finish();

private:
    Action<> _then;
    float _progress = 0;
    bool _isDone = false;
};

}
