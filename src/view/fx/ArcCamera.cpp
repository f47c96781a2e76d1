#include "view/fx/ArcCamera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(ArcMover, Object, "Assets.Mobile.View.Common.ArcMover", FIELD(SpringStrength), FIELD(MomentumFade),
    FIELD(StartAngle), FIELD(CutPart), FIELD(SpringPart), FIELD(RotateAngle))
VANTREL_TYPE(ArcDragCamera, Component, "Assets.Mobile.View.Common.ArcDragCamera", FIELD(LookTarget), FIELD(Size),
    FIELD(Center), FIELD(DragDivideCoff), FIELD(UseSmoothLookAt), FIELD(Smooth), FIELD(LookAtPart), FIELD(RotatePart),
    FIELD(ArcHorizontalMover), FIELD(ArcVerticalMover))
VANTREL_TYPE(AcrCameraDragSender, Component, "Assets.Mobile.View.Common.AcrCameraDragSender", FIELD(ArcDragCamera))

static constexpr float Pi = std::numbers::pi_v<float>;

/// Returns the angle at a position on the usable part of the arc, from 0 to 1.
float ArcMover::At(float part) const noexcept {
    const float cut = CutPart * Pi / 2;
    return Lerp(cut, Pi - cut, part);
}

void ArcMover::Start() noexcept { _angle = std::clamp(StartAngle, At(SpringPart / 2), At(1 - SpringPart / 2)); }

/// Moves along the arc when the player drags. A drag over the whole `size` leads from one end to the other.
void ArcMover::Move(float offset, float size) noexcept {
    _momentum = offset;  // the way in one frame; `GlideAndSpring` continues with it
    const float step = size > 0 ? std::min(std::abs(offset) / size, 1.0f) * Pi : 0;
    _angle = std::clamp(_angle + std::copysign(step, offset), At(0), At(1));
    // The camera can stay only in the middle part of the arc. From the two ends, it must spring back to the nearest
    // allowed angle. The ends have the length `SpringPart` together, so each of them has half of it. `At` converts a
    // position on the arc, from 0 to 1, to an angle.
    const float nearest = std::clamp(_angle, At(SpringPart / 2), At(1 - SpringPart / 2));
    _springTarget = nearest == _angle ? std::nullopt : std::optional(nearest);
}

/// Lets the camera glide on after a drag. Moves it back if it was dragged too far.
void ArcMover::GlideAndSpring(float seconds, float size) noexcept {
    if (!_springTarget) {
        // Very slow movements stop.
        if (std::abs(_momentum) >= 0.01f) Move(_momentum * (1 - MomentumFade * seconds), size);
        return;
    }
    _momentum = 0;
    _angle = Lerp(*_springTarget, _angle, std::exp(-SpringStrength * std::min(seconds, 1.0f)));
    // If only a small distance is left, cover it at once.
    if (std::abs(*_springTarget - _angle) >= 0.001f) return;
    _angle = *_springTarget;
    _springTarget = std::nullopt;
}

/// Returns the point at the current angle on an ellipse around the origin. `radii` are its radii in x and y.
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

/// Places the camera on a horizontal and a vertical arc around the centre. For each arc, `Point` returns the way along
/// the arc and the distance from the centre. The camera's x is the distance, its y is the way on the vertical arc and
/// its z is the way on the horizontal arc.
void ArcDragCamera::Place() {
    const auto onHorizontalArc = ArcHorizontalMover->Point({Size.x / 2, Size.z / 2});
    const auto onVerticalArc = ArcVerticalMover->Point({Size.y / 2, Size.z / 2});
    // The arc that has moved the camera further decides the distance.
    const float oldDistance = Node()->Transform()->LocalPosition().x;
    const float distance = std::abs(onHorizontalArc.y - oldDistance) > std::abs(onVerticalArc.y - oldDistance)
                               ? onHorizontalArc.y
                               : onVerticalArc.y;
    Node()->Transform()->SetLocalPosition(Center + Vector3{distance, onVerticalArc.x, onHorizontalArc.x});
}

void ArcDragCamera::OnDrag(Vector2 delta) {
    ArcHorizontalMover->Move(delta.x / DragDivideCoff, Size.x);
    ArcVerticalMover->Move(delta.y / DragDivideCoff, Size.y);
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

/// Changes the direction of the camera at the ends of the arcs. With `RotatePart`, the camera tilts there. Otherwise it
/// turns towards `LookTarget`.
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
