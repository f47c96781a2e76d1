#pragma once

#include <cstdint>

#include "base/Registry.h"

namespace vantrel {

/// The points of a frame at which a `FrameStep` can run, in their order.
enum class FramePoint : uint8_t {
    /// Calls `EachPhysicsStep` of all components, and then continues the routines that wait for a physics step. Each
    /// physics step covers a fixed game time, see `Engine::FixedStep`. So this point can occur several times in a
    /// frame, or not at all.
    Physics,
    PointerEvents,
    Starts,         // calls `WhenStarted`
    Updates,        // calls `EachFrame`
    Routines,
    Animations,     // state machines and clips with their marks
    LateUpdates,    // calls `EachFrameLate`
    Layout,
    Meshes,
    Cameras,        // the cameras draw, sorted by depth
    FrameEnd,       // calls `EachFrameEnd` and runs the routines that wait for it
    Freeing,        // frees the destroyed nodes
    Reset,          // not a part of a frame; tests use it to reset all state after all scenes were destroyed
};

/// A function that is called in each frame. Exceptions are logged.
struct FrameStep {
    FramePoint Point;
    void (*Run)();
    int32_t Order = 0;  // steps with a lower number run earlier at the same point
};

}

/// Calls a function in each frame, at the given `FramePoint`. Only functions for the point `Reset` aren't called in a
/// frame, but after each test. Use this macro in a source file outside of functions:
///
///     VANTREL_FRAME_STEP(Layout, &LayoutQueue::Rebuild)
///     VANTREL_FRAME_STEP(Reset, &LayoutQueue::Clear)
#define VANTREL_FRAME_STEP(Point, ...) VANTREL_FRAME_STEP_AS(VANTREL_JOIN(frameStep, __COUNTER__), Point, __VA_ARGS__)
#define VANTREL_FRAME_STEP_AS(Constant, Point, ...)                                               \
    static constexpr ::vantrel::FrameStep Constant = {::vantrel::FramePoint::Point, __VA_ARGS__}; \
    VANTREL_REGISTER(Constant)
