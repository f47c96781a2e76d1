#pragma once

#include "core/TimeCore.h"
#include "engine/Engine.h"
#include "support/SteppedClock.h"
#include "system/System.h"
#include "core/CoreFixture.h"

namespace vantrel {

/// A test with an empty scene and a clock that the test advances.
class EngineFixture : public CoreFixture {
protected:
    EngineFixture() { TimeCore::Reset(); }
    ~EngineFixture() override { Engine::Reset(); }

    /// Advances the clock by this time, and plays a frame.
    void Frame(int64_t milliseconds = 20) {
        clock->AdvanceMilliseconds(milliseconds);
        Engine::Frame();
    }

    /// Plays this many frames of 20 ms each.
    void PlayFrames(int count) {
        for (int i = 0; i < count; ++i) Frame();
    }

    const Ref<SteppedClock> clock = New<SteppedClock>();

private:
    const Using<SteppedClock> _usingClock{clock};
};

}
