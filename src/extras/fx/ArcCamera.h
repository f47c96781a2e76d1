#pragma once

#include <optional>

#include "engine/input/PointerEvent.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

/// Moves a camera along an arc, which is half an ellipse. The camera can't reach the ends of the arc. If the player
/// drags it too near to them, it springs back.
class ArcMover : public Object {
    VANTREL_OBJECT(ArcMover)
    float SpringStrength = 10;
    /// After a drag, the camera glides on. This is the part of its speed that it loses per second.
    float MomentumFade = 0.95f;
    /// The angle on the ellipse at which the camera starts, in radians.
    float StartAngle = 1.5707964f;
    /// The part of the arc that the camera can't reach. One half of this part is at each end. With 0.25, the camera
    /// can't reach the first and the last eighth of the arc.
    float CutPart = 0.25f;
    /// The part of the reachable arc from which the camera springs back after a drag. One half of this part is at each
    /// end.
    float SpringPart = 0.25f;
    /// The angle by which the camera tilts when it is as near to an end of the arc as possible, in degrees.
    float RotateAngle = 5;

    void Start() noexcept;
    void Move(float offset, float size) noexcept;
    void GlideAndSpring(float seconds, float size) noexcept;
    void Stop() noexcept { _momentum = 0; }
    /// Returns the current position of the camera on an ellipse around the origin. `radii` are its radii in x and y.
    Vector2 Point(Vector2 radii) const noexcept;
    /// Returns how near the camera is to an end of the reachable arc, from 0 to -1 at one end and from 0 to 1 at the
    /// other end. `part` is the part of the arc that counts as near the ends. With 0.25, the result is 0 except in the
    /// first and the last eighth of the arc.
    float EndPart(float part) const noexcept;

private:
    float At(float part) const noexcept;

    float _angle = 0;
    float _momentum = 0;
    std::optional<float> _springTarget;
};

/// A camera that the player moves around an object by dragging. It moves on a horizontal and a vertical arc. Its local
/// x is the distance from the object, y is the height, and z is the position to the side.
class ArcDragCamera : public Implements<Component, IHandlesPointerDown, IHandlesPointerUp, IHandlesDrag> {
    VANTREL_OBJECT(ArcDragCamera)
    /// The camera turns towards this node at the ends of the arcs. Used only if `RotatePart` is 0.
    Link<Transform> LookTarget;
    /// x is the width of the horizontal arc, and y is the height of the vertical arc. Both arcs are halves of ellipses
    /// around `Center`. In the middle of an arc, the camera is z / 2 away from `Center`.
    Vector3 Size;
    Vector3 Center;
    /// The number of dragged pixels that count as one unit of `Size`.
    float DragDivideFactor = 100;
    bool UseSmoothLookAt = true;
    float Smooth = 1.5f;
    // Near the ends of the arcs, the camera changes its direction. It tilts if `RotatePart` isn't 0. Otherwise it turns
    // towards `LookTarget`. Both fields say which part of an arc counts as near its ends. With 0.25, these are the
    // first and the last eighth.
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
class ArcCameraDragSender : public Implements<Component, IHandlesPointerDown, IHandlesPointerUp, IHandlesDrag> {
    VANTREL_OBJECT(ArcCameraDragSender)
    Link<vantrel::ArcDragCamera> ArcDragCamera;

    void OnPointerDown(PointerEvent& event) override { ArcDragCamera->OnPointerDown(event); }
    void OnPointerUp(PointerEvent& event) override { ArcDragCamera->OnPointerUp(event); }
    void OnDrag(PointerEvent& event) override { ArcDragCamera->OnDrag(event); }
};

}
