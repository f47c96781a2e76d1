#pragma once

#include "engine/cameras/Camera.h"
#include "engine/input/PointerEvent.h"

namespace vantrel {

/// Lets the player tap what its camera shows of the world: it takes the pointer events of a hit area in front of that,
/// and passes each on to the object under the pointer.
class EventCameraRayTracer : public Implements<Component, ITakesPointerClick, ITakesPointerDown, ITakesPointerUp,
                                               ITakesBeginDrag, ITakesPointerEnter, ITakesPointerExit> {
    VANTREL_OBJECT(EventCameraRayTracer)
public:
    /// Whether the objects lie on the plane z = 0 and have flat colliders.
    bool Is2D = false;
    /// Objects on these layers.
    uint32_t EventReceiverMask = ~0u;

    /// Absent when there is nothing.
    Link<SceneNode> Raycast(Vector2 screenPosition) const;

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    /// Of the camera: what was pressed is let go.
    void OnBeginDrag(PointerEvent& event) override { OnPointerUp(event); }
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;

private:
    void WhenCreated() override;

    Link<Camera> _camera;
    Link<SceneNode> _pressed;
    bool _isGesture = false;  // of several fingers, until all have left
};

class EventCameraRayTracer2D : public EventCameraRayTracer {
    VANTREL_OBJECT(EventCameraRayTracer2D)
    EventCameraRayTracer2D() { Is2D = true; }
};

}
