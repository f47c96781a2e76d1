#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Lets the player turn an object by dragging. A strip with a repeating pattern slides along with the finger.
class PreviewRotationController : public Implements<Component, IHandlesDrag> {
    VANTREL_OBJECT(PreviewRotationController)
    /// The area in which the strip is visible. The pattern must repeat after the width of this area, because the strip
    /// jumps back by this width when it has moved too far.
    Link<RectTransform> ScrollArea;
    Link<RectTransform> Mask;  // the strip
    /// The object to turn. If null, the component searches its own node and the nodes above for a `ComponentHolder`
    /// with the tag "PreviewCameraHolder", and turns the object that this holder names.
    Link<Transform> RotationTarget;
    /// The object turns by this angle when the finger moves by one pixel. In degrees.
    float RotationRate = 0.5f;
    float MinAngle = 0;
    float MaxAngle = 360;

    void OnDrag(PointerEvent& event) override;

protected:
    void WhenCreated() override;

private:
    void MoveMask(float delta);
};

}
