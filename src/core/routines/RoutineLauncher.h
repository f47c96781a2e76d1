#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "core/routines/Routine.h"

namespace vantrel {

/// Runs routines that belong to no scene component, on the main thread and for as long as the program lives.
class RoutineLauncher {
public:
    /// The first step runs now, the others in later frames. A failure is logged and ends the routine.
    static void Start(const Routine& routine);
    /// It takes no further step; also from within its own.
    static void Stop(const Routine& routine);
};

/// Goes on in that many frames; 0 and 1 both mean the next one.
class WaitForFrames final : public Implements<Object, IWaitCondition> {
public:
    explicit WaitForFrames(int32_t framesCount) noexcept : _framesCount(framesCount) {}
    bool KeepWaiting() override { return _framesCount != 0 && _framesCount-- > 1; }

private:
    int32_t _framesCount;
};

class WaitWhileCollectionIsEmpty final : public Implements<Object, IWaitCondition> {
public:
    /// `count` asks for the collection's size.
    explicit WaitWhileCollectionIsEmpty(Func<int32_t()> count) : _count(std::move(count)) {}
    bool KeepWaiting() override { return _count() == 0; }

private:
    Func<int32_t()> _count;
};

}
