#pragma once

#include <optional>

#include "engine/input/PointerEvent.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

/// Moves a camera along half an ellipse. Near the ends of this arc, the camera springs back.
class ArcMover : public Object {
    VANTREL_OBJECT(ArcMover)
    float SpringStrength = 10;
    /// The part of the speed that is lost per second.
    float MomentumFade = 0.95f;
    /// The angle on the ellipse at which the camera starts, in radians.
    float StartAngle = 1.5707964f;
    /// The camera can't reach the two ends of the arc. This is the length of both ends together, relative to the arc.
    float CutPart = 0.25f;
    /// The camera springs back from the two ends of the remaining arc. This is their length together, relative to this
    /// arc.
    float SpringPart = 0.25f;
    /// The angle by which the camera tilts at the ends, in degrees.
    float RotateAngle = 5;

    void Start() noexcept;
    void Move(float offset, float size) noexcept;
    void GlideAndSpring(float seconds, float size) noexcept;
    void Stop() noexcept { _momentum = 0; }
    /// Returns the current position of the camera on an ellipse around the origin. `radii` are its radii in x and y.
    Vector2 Point(Vector2 radii) const noexcept;
    /// Returns how near the camera is to an end of the arc: -1 at one end, 1 at the other end. Returns 0 if the camera
    /// isn't in the outer `part` of the arc.
    float EndPart(float part) const noexcept;

private:
    float At(float part) const noexcept;

    float _angle = 0;
    float _momentum = 0;
    std::optional<float> _springTarget;
};

/// A camera that moves around an object on two arcs, a horizontal one and a vertical one. x points away from the
/// object. The player moves the camera by dragging.
class ArcDragCamera : public Implements<Component, IHandlesPointerDown, IHandlesPointerUp, IHandlesDrag> {
    VANTREL_OBJECT(ArcDragCamera)
    /// The camera turns towards this node at the ends of the arcs. Used only if `RotatePart` is 0.
    Link<Transform> LookTarget;
    Vector3 Size, Center;
    /// The number of dragged pixels per unit of movement.
    float DragDivideCoff = 100;
    bool UseSmoothLookAt = true;
    float Smooth = 1.5f;
    // The camera turns towards `LookTarget` in the outer `LookAtPart` of the arcs. If `RotatePart` isn't 0, the camera
    // tilts in the outer `RotatePart` instead.
    float LookAtPart = 0.25f;
    float RotatePart = 0.25f;
    Ref<ArcMover> ArcHorizontalMover = New<ArcMover>();
    Ref<ArcMover> ArcVerticalMover = New<ArcMover>();

    void OnDrag(Vector2 delta);
    void OnPress(bool isPressed) noexcept { _isPressed = isPressed; }

    void OnPointerDown(PointerEvent&) override { OnPress(true); }
    void OnPointerUp(PointerEvent&) override { OnPress(false); }
    void OnDrag(PointerEvent& event) override { OnDrag(event.delta); }

protected:
    void WhenCreated() override;
    void EachFrame() override;

private:
    void Place();
    void Look(float seconds);

    Vector3 _angles;  // the angles that the camera had at the beginning
    bool _isPressed = false;
};

/// Passes drags of its node to a camera on another node.
class AcrCameraDragSender : public Implements<Component, IHandlesPointerDown, IHandlesPointerUp, IHandlesDrag> {
    VANTREL_OBJECT(AcrCameraDragSender)
    Link<vantrel::ArcDragCamera> ArcDragCamera;

    void OnPointerDown(PointerEvent& event) override { ArcDragCamera->OnPointerDown(event); }
    void OnPointerUp(PointerEvent& event) override { ArcDragCamera->OnPointerUp(event); }
    void OnDrag(PointerEvent& event) override { ArcDragCamera->OnDrag(event); }
};

}
