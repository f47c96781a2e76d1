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
    /// Fades from the current picture of the screen to the next ones, for example when a popup closes. The old picture
    /// is only an image. So if the player taps on a closed popup that is still fading out, the tap reaches what is
    /// under it.
    virtual void Fade(float seconds) = 0;
    virtual bool IsFading() const = 0;
};

/// Holds the current `IDrawing`. Without one, the engine does everything else, for example layout and pointer events.
class Drawing {
public:
    /// The drawing that is in use. Null if the game runs without a picture.
    static const Ref<IDrawing>& Current() noexcept;
    static void Use(const Ref<IDrawing>& drawing);
};

}
