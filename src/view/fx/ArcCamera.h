#pragma once

#include <optional>

#include "engine/input/PointerEvent.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

/// Half an ellipse that something moves on. Near its ends it springs back.
class ArcMover : public Object {
    VANTREL_OBJECT(ArcMover)
    float SpringStrength = 10;
    /// How much of its speed it loses in a second.
    float MomentumFade = 0.95f;
    /// Radians, as all angles of it.
    float StartAngle = 1.5707964f;
    /// What is cut off at the two ends together.
    float CutPart = 0.25f;
    /// What springs back, of the rest.
    float SpringPart = 0.25f;
    /// By how many degrees a camera is tilted at the ends.
    float RotateAngle = 5;

    void Start() noexcept;
    void Move(float offset, float size) noexcept;
    void GlideAndSpring(float seconds, float size) noexcept;
    void Stop() noexcept { _momentum = 0; }
    /// Along the arc's opening, and how far out.
    Vector2 Point(Vector2 half) const noexcept;
    /// From -1 to 1 within such a part of the way at its ends, otherwise 0.
    float EndPart(float part) const noexcept;

private:
    float At(float part) const noexcept;

    float _angle = 0;
    float _momentum = 0;
    std::optional<float> _springTarget;
};

/// Looks at something from around it, on one arc across and one up and down; x leads away from it. Drags of its node
/// move it.
class ArcDragCamera : public Implements<Component, ITakesPointerDown, ITakesPointerUp, ITakesDrag> {
    VANTREL_OBJECT(ArcDragCamera)
    /// What it turns to at the ends of the arcs, if it isn't tilted there.
    Link<Transform> LookTarget;
    Vector3 Size, Center;
    /// Pixels of a drag for a unit.
    float DragDivideCoff = 100;
    bool UseSmoothLookAt = true;
    float Smooth = 1.5f;
    // The parts of the arcs, at their ends, where it does so.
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

    Vector3 _angles;  // as it was made
    bool _isPressed = false;
};

/// Passes the drags of its node on to a camera elsewhere.
class AcrCameraDragSender : public Implements<Component, ITakesPointerDown, ITakesPointerUp, ITakesDrag> {
    VANTREL_OBJECT(AcrCameraDragSender)
    Link<vantrel::ArcDragCamera> ArcDragCamera;

    void OnPointerDown(PointerEvent& event) override { ArcDragCamera->OnPointerDown(event); }
    void OnPointerUp(PointerEvent& event) override { ArcDragCamera->OnPointerUp(event); }
    void OnDrag(PointerEvent& event) override { ArcDragCamera->OnDrag(event); }
};

}
