#pragma once

#include <cstdint>

namespace vantrel {

/// What happens in a frame, in this order.
enum class FramePoint : uint8_t {
    Physics,        // none, one or several times, a fixed step each; then the routines that wait for it
    PointerEvents,
    Starts,         // `WhenStarted`
    Updates,        // `EachFrame`
    Routines,
    Animations,     // state machines and clips, with their marks
    LateUpdates,    // `EachFrameLate`
    Layout,
    Meshes,
    Cameras,        // draw, by depth
    FrameEnd,       // `EachFrameEnd`, and the routines that wait for it
    Freeing,        // what was destroyed goes
    Reset,          // no part of a frame: all scenes are gone and all state goes too, for tests
};

/// A part of the engine that takes part in each frame. What it throws is logged.
struct FrameStep {
    FramePoint Point;
    void (*Run)();
    int32_t Order = 0;  // among those of one point, lower ones first; the engine's own hooks and routines run at 0
};

}

/// Adds a step to all frames, in a source file, outside of functions:
///
///     VANTREL_FRAME_STEP(Layout, &LayoutQueue::Rebuild)
///     VANTREL_FRAME_STEP(Reset, &LayoutQueue::Clear)
///
/// The linker gathers them from all sources.
#define VANTREL_FRAME_STEP(Point, ...) VANTREL_FRAME_STEP_NUMBERED(Point, __COUNTER__, __VA_ARGS__)
#define VANTREL_FRAME_STEP_NUMBERED(Point, Number, ...) VANTREL_FRAME_STEP_AT(Point, Number, __VA_ARGS__)
#define VANTREL_FRAME_STEP_AT(Point, Number, ...)                                                        \
    static constexpr ::vantrel::FrameStep frameStep##Number = {::vantrel::FramePoint::Point, __VA_ARGS__}; \
    [[gnu::section("vantrel_frame"), gnu::used]] static const ::vantrel::FrameStep* const                \
        frameStepEntry##Number = &frameStep##Number;
