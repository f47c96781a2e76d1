#include "extras/fx/PreviewRotationController.h"

#include <cmath>

#include "base/Register.h"
#include "engine/layout/Axis.h"
#include "extras/shell/SceneTools.h"

namespace vantrel {

VANTREL_TYPE(PreviewRotationController, Component,
    FIELD(ScrollArea), FIELD(Mask), FIELD(RotationTarget), FIELD(RotationRate), FIELD(MinAngle), FIELD(MaxAngle))

void PreviewRotationController::WhenCreated() {
    if (RotationTarget) return;
    for (auto node = Node(); node; node = node->Parent())
        for (const auto& holder : node->GetAll<ComponentHolder>())
            if (holder->Tag == "PreviewCameraHolder") RotationTarget = holder->HeldComponent.As<Transform>();
}

/// Turns the object when the player drags. Also moves `Mask`, the strip with a repeating pattern, so that it follows
/// the finger.
void PreviewRotationController::OnDrag(PointerEvent& event) {
    if (RotationTarget) {
        auto angles = RotationTarget->LocalAngles();
        // Add 360, because the remainder of a negative angle would be negative.
        const float angle = std::fmod(angles.y + event.delta.x * RotationRate + 360, 360.0f);
        // If the angle is outside the allowed range, use the nearer end.
        const auto distance = [=](float end) { return std::abs(std::remainder(angle - end, 360.0f)); };
        const bool isAllowed = angle >= MinAngle && angle <= MaxAngle;
        const float nearerEnd = distance(MinAngle) <= distance(MaxAngle) ? MinAngle : MaxAngle;
        angles.y = isAllowed ? angle : nearerEnd;
        RotationTarget->SetLocalAngles(angles);
    }
    if (Mask && ScrollArea) MoveMask(event.delta.x);
}

/// Moves the strip with the repeating pattern to the side by `delta`.
void PreviewRotationController::MoveMask(float delta) {
    const float width = ScrollArea->Width();
    // The strip is twice as wide as the visible area, so it can move without showing its ends.
    Mask->SetSize(HorizontalAxis, width * 2);
    // After half the width of the visible area, `remainder` moves the strip back by the whole width. The player doesn't
    // see this jump, because the pattern repeats after this width.
    auto place = Mask->LocalPosition();
    place.x = width > 0 ? std::remainder(place.x + delta, width) : 0;
    Mask->SetLocalPosition(place);
}

}
