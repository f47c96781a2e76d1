#pragma once

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class Camera;

/// Draws what the cameras see.
class IDrawing : public Interface {
public:
    /// Draws all active cameras, sorted by depth. Each draws into its target or on the screen. Then draws the canvases
    /// that use no camera, over everything else on the screen.
    virtual void DrawFrame() = 0;
    /// Draws one camera into its target immediately.
    virtual void Draw(const Camera& camera) = 0;
    /// Fades from the current picture of the screen to the next ones, for example when a popup closes. The popup itself
    /// disappears at once, and only its picture fades out. So a tap on this picture reaches what was under the popup.
    virtual void Fade(float seconds) = 0;
    virtual bool IsFading() const = 0;
};

/// Holds the current `IDrawing`. Without an `IDrawing`, the engine draws nothing, but layout and pointer events still
/// work. Many tests run like this.
class Drawing {
public:
    /// The drawing that is in use. Null if the game runs without a picture.
    static const Ref<IDrawing>& Current() noexcept;
    static void Use(const Ref<IDrawing>& drawing);
};

}
