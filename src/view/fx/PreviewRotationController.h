#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/Component.h"

namespace vantrel {

/// Lets the player turn something by dragging over its node, and moves a strip below along.
class PreviewRotationController : public Implements<Component, ITakesDrag> {
    VANTREL_OBJECT(PreviewRotationController)
    /// The strip is seen in this part only. It repeats after each width of that.
    Link<RectTransform> ScrollArea;
    Link<RectTransform> Mask;
    /// What is turned; if absent, what a `ComponentHolder` above tells by the tag "PreviewCameraHolder".
    Link<Transform> RotationTarget;
    /// Degrees for a unit of the drag.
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
