#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "core/routines/Routine.h"

namespace vantrel {

/// Runs routines on the main thread that don't belong to a scene component.
class RoutineLauncher {
public:
    /// Runs the first step now and the others in later frames. If the routine throws, the exception is logged and the
    /// routine ends.
    static void Start(const Routine& routine);
    /// Ends the routine before its next step. A routine can also stop itself.
    static void Stop(const Routine& routine);
};

/// Makes a routine wait for this number of frames. Both 0 and 1 mean the next frame.
class WaitForFrames final : public Implements<Object, IWaitCondition> {
public:
    explicit WaitForFrames(int32_t framesCount) noexcept : _framesCount(framesCount) {}
    bool KeepWaiting() override { return _framesCount != 0 && _framesCount-- > 1; }

private:
    int32_t _framesCount;
};

class WaitWhileCollectionIsEmpty final : public Implements<Object, IWaitCondition> {
public:
    /// `count` returns the size of the collection.
    explicit WaitWhileCollectionIsEmpty(Func<int32_t()> count) : _count(std::move(count)) {}
    bool KeepWaiting() override { return _count() == 0; }

private:
    Func<int32_t()> _count;
};

}
