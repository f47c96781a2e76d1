#include "extras/fx/ArcCamera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(ArcMover, Object,
    FIELD(SpringStrength), FIELD(MomentumFade), FIELD(StartAngle), FIELD(CutPart), FIELD(SpringPart),
    FIELD(RotateAngle))
VANTREL_TYPE(ArcDragCamera, Component,
    FIELD(LookTarget), FIELD(Size), FIELD(Center), FIELD(DragDivideFactor), FIELD(UseSmoothLookAt), FIELD(Smooth),
    FIELD(LookAtPart), FIELD(RotatePart), FIELD(ArcHorizontalMover), FIELD(ArcVerticalMover))
VANTREL_TYPE(ArcCameraDragSender, Component, FIELD(ArcDragCamera))

static constexpr float Pi = std::numbers::pi_v<float>;

/// Converts a position on the arc to an angle. The positions 0 and 1 are the two ends that the camera can reach.
float ArcMover::At(float part) const noexcept {
    const float cut = CutPart * Pi / 2;
    return Lerp(cut, Pi - cut, part);
}

void ArcMover::Start() noexcept { _angle = std::clamp(StartAngle, At(SpringPart / 2), At(1 - SpringPart / 2)); }

/// Moves the camera along the arc. `size` is the width or height of the whole arc, and `offset` is the length of the
/// drag in the same unit. If both are equal, the camera moves from one end of the arc to the other.
void ArcMover::Move(float offset, float size) noexcept {
    _momentum = offset;  // after a drag, `GlideAndSpring` moves the camera further by nearly this distance per frame
    const float step = size > 0 ? std::min(std::abs(offset) / size, 1.0f) * Pi : 0;
    _angle = std::clamp(_angle + std::copysign(step, offset), At(0), At(1));
    // The player can drag the camera close to the ends of the arc, but it can't stay there. It then springs back to the
    // nearest angle at which it can stay.
    const float lowestAngle = At(SpringPart / 2), highestAngle = At(1 - SpringPart / 2);
    const float nearestAngle = std::clamp(_angle, lowestAngle, highestAngle);
    _springTarget = nearestAngle == _angle ? std::nullopt : std::optional(nearestAngle);
}

/// Moves the camera when the player isn't dragging it. If it is too close to an end of the arc, it springs back.
/// Otherwise it glides on and becomes slower.
void ArcMover::GlideAndSpring(float seconds, float size) noexcept {
    if (!_springTarget) {
        const bool isGliding = std::abs(_momentum) >= 0.01f;  // slower movements stop
        if (isGliding) Move(_momentum * (1 - MomentumFade * seconds), size);
        return;
    }
    _momentum = 0;
    _angle = Lerp(*_springTarget, _angle, std::exp(-SpringStrength * std::min(seconds, 1.0f)));
    // The steps become smaller and smaller. If the camera has nearly arrived, do the rest at once.
    const bool isStillAway = std::abs(*_springTarget - _angle) >= 0.001f;
    if (isStillAway) return;
    _angle = *_springTarget;
    _springTarget = std::nullopt;
}

Vector2 ArcMover::Point(Vector2 radii) const noexcept {
    return {radii.x * std::cos(_angle), radii.y * std::sin(_angle)};
}

float ArcMover::EndPart(float part) const noexcept {
    if (part <= 0) return 0;
    const float low = At(part / 2), high = At(1 - part / 2);
    return _angle < low ? (low - _angle) / (At(0) - low) : _angle > high ? (_angle - high) / (At(1) - high) : 0;
}

void ArcDragCamera::WhenCreated() {
    ArcHorizontalMover->Start();
    ArcVerticalMover->Start();
    _angles = Node()->Transform()->LocalAngles();
    Place();
}

/// Sets the position of the camera. Its height comes from the vertical arc, and its position to the side from the
/// horizontal arc. Each arc also gives a distance from `Center`, which is smaller near the ends of the arc.
void ArcDragCamera::Place() {
    const auto [side, horizontalDistance] = ArcHorizontalMover->Point({Size.x / 2, Size.z / 2});
    const auto [height, verticalDistance] = ArcVerticalMover->Point({Size.y / 2, Size.z / 2});
    // The two arcs can give different distances, but the camera can have only one. Use the one that differs more from
    // the current distance.
    const float oldDistance = Node()->Transform()->LocalPosition().x;
    const float distance = std::abs(horizontalDistance - oldDistance) > std::abs(verticalDistance - oldDistance)
                               ? horizontalDistance
                               : verticalDistance;
    Node()->Transform()->SetLocalPosition(Center + Vector3{distance, height, side});
}

void ArcDragCamera::OnDrag(Vector2 delta) {
    ArcHorizontalMover->Move(delta.x / DragDivideFactor, Size.x);
    ArcVerticalMover->Move(delta.y / DragDivideFactor, Size.y);
    Place();
}

/// Lets the camera glide on its arcs after a drag, and sets its direction. While a finger is down, only `OnDrag` moves
/// the camera.
void ArcDragCamera::EachFrame() {
    const float seconds = TimeCore::DeltaTime();
    if (_isPressed) {
        ArcHorizontalMover->Stop();
        ArcVerticalMover->Stop();
    } else {
        ArcHorizontalMover->GlideAndSpring(seconds, Size.x);
        ArcVerticalMover->GlideAndSpring(seconds, Size.y);
        Place();
    }
    Look(seconds);
}

/// Changes the direction of the camera near the ends of the arcs. If `RotatePart` isn't 0, the camera tilts more and
/// more towards the end. Otherwise it turns towards `LookTarget`. `EndPart` returns how near the camera is to an end,
/// or 0 if it is in the middle part of the arc.
void ArcDragCamera::Look(float seconds) {
    const auto camera = Node()->Transform();
    if (RotatePart > 0) {
        const float horizontalPart = ArcHorizontalMover->EndPart(RotatePart),
                    verticalPart = ArcVerticalMover->EndPart(RotatePart);
        camera->SetLocalAngles(_angles + Vector3{-verticalPart * ArcVerticalMover->RotateAngle,
                                                 horizontalPart * ArcHorizontalMover->RotateAngle, 0});
    } else if (LookTarget &&
               (ArcHorizontalMover->EndPart(LookAtPart) != 0 || ArcVerticalMover->EndPart(LookAtPart) != 0)) {
        const auto rotationToTarget = Quaternion::LookRotation(LookTarget->Position() - camera->Position());
        camera->SetRotation(
            UseSmoothLookAt ? Quaternion::Slerp(camera->Rotation(), rotationToTarget, std::min(Smooth * seconds, 1.0f))
                            : rotationToTarget);
    }
}

}
