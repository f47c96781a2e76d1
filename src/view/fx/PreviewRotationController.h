#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Lets the player turn an object by dragging. A strip below the object moves along.
class PreviewRotationController : public Implements<Component, IHandlesDrag> {
    VANTREL_OBJECT(PreviewRotationController)
    /// The visible part of the strip (`Mask`). The strip repeats after each width of this area.
    Link<RectTransform> ScrollArea;
    Link<RectTransform> Mask;
    /// The object to turn. If null, it comes from a `ComponentHolder` above with the tag "PreviewCameraHolder".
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
