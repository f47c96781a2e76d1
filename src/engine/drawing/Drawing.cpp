/*
 * Holds the drawing in use and lets it draw in the Cameras step of the frame.
 */
#include "engine/drawing/Drawing.h"

#include "engine/FrameStep.h"

namespace vantrel {

static Ref<IDrawing>& CurrentDrawing() {
    static auto& drawing = *new Ref<IDrawing>();
    return drawing;
}

const Ref<IDrawing>& Drawing::Current() noexcept { return CurrentDrawing(); }
void Drawing::Use(const Ref<IDrawing>& drawing) { CurrentDrawing() = drawing; }

VANTREL_FRAME_STEP(Cameras, [] {
    // This copy of the reference stays the same even if Use() is called during DrawFrame().
    if (const auto drawing = Drawing::Current()) drawing->DrawFrame();
})
VANTREL_FRAME_STEP(Reset, [] { Drawing::Use(nullptr); })

}
