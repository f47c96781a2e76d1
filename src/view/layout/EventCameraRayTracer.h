#pragma once

#include "engine/cameras/Camera.h"
#include "engine/input/PointerEvent.h"

namespace vantrel {

/// Lets the player tap objects of the base or the map. An invisible area in front of the camera receives the pointer
/// events. This component passes them to the object under the pointer.
class EventCameraRayTracer : public Implements<Component, IHandlesPointerClick, IHandlesPointerDown, IHandlesPointerUp,
                                               IHandlesBeginDrag, IHandlesPointerEnter, IHandlesPointerExit> {
    VANTREL_OBJECT(EventCameraRayTracer)
public:
    /// True if all objects lie on the plane z = 0 and have 2D colliders.
    bool Is2D = false;
    /// Only objects on these layers receive events.
    uint32_t EventReceiverMask = ~0u;

    /// Returns the object at this position of the screen. Returns null if there is none.
    Link<SceneNode> Raycast(Vector2 screenPosition) const;

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    /// The player drags the camera, so release the pressed object.
    void OnBeginDrag(PointerEvent& event) override { OnPointerUp(event); }
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;

private:
    void WhenCreated() override;

    Link<Camera> _camera;
    Link<SceneNode> _pressed;
    bool _isGesture = false;  // true if several fingers are used, until all of them are lifted
};

}
