#include "view/fx/UniversalCamera3D.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/MathHelper.h"
#include "core/TimeCore.h"
#include "engine/Engine.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/math/Lerp.h"
#include "engine/nodes/SceneNode.h"
#include "view/fx/Tweens.h"

namespace vantrel {

VANTREL_STRUCT(InOut, FIELD(In), FIELD(Out))
VANTREL_TYPE(UniversalCamera3D, Component,
    FIELD(CameraMode), FIELD(Canvas), FIELD(RotationPoint), FIELD(TwoDimensional), FIELD(RecalculateSize),
    FIELD(DisableZoom), FIELD(InverseZoom), FIELD(SpringAmount), FIELD(UseZoomDragFactor), FIELD(ZoomInConstraint),
    FIELD(ZoomOutConstraint), FIELD(SpringZoomIn), FIELD(SpringZoomOut), FIELD(EnableConstraint), FIELD(DragMomentum),
    FIELD(DragFadeFactor), FIELD(DragSpeed), FIELD(MinZoom), FIELD(MaxZoom), FIELD(TouchZoomSensitivity),
    FIELD(ZoomRotation), FIELD(ZoomAngle), FIELD(ZoomPositions), FIELD(MinZoomPos), FIELD(MaxZoomPos),
    FIELD(RotationSpeedTouch), FIELD(TurnFadeFactor), FIELD(TurnMomentum), FIELD(RotationX), FIELD(RotationY),
    FIELD(ClampX), FIELD(ClampY), FIELD(MaxRotationAnglesX), FIELD(MaxRotationAnglesY), METHOD(IncreaseZoomByStep))
VANTREL_TYPE(UUITweenCameraZoom, Tweener)

/// The shortest duration of a movement that `MoveCameraWithTweener` starts, in seconds.
static constexpr float MinMovingTime = 0.1f;
/// The largest angle by which the player can turn the camera in one frame, in degrees.
static constexpr float FastestTurn = 10;

static float ClampAngle(float angle, Vector2 limits) {
    // Angles above 180 become negative. For example, 190 becomes -170.
    if (angle > 180) angle -= 360;
    // 0 means no limit.
    if (angle < limits.x) return limits.x == 0 ? angle : limits.x;
    if (angle > limits.y) return limits.y == 0 ? angle : limits.y;
    return angle;
}

Vector3 Momentum::Step(float seconds, float fading) noexcept {
    if (Strength <= 0) return {};
    // `Strength` falls from 1 to 0. The speed is multiplied by it in each frame, so the movement slows down and stops.
    Strength = std::max(0.0f, Strength - seconds * fading);
    Speed = Speed * Strength;
    return Speed * seconds;
}

void UniversalCamera3D::Init() {
    if (_isInitialized) return;
    _isInitialized = true;
    const auto camera = GetCamera();
    SetDragOffset(RotationPoint->LocalPosition());
    // Start at the nearest zoom. `RecalculateCameraSize` then fits it to the height of the screen.
    if (RecalculateSize && MinZoom > 0) camera->OrthographicSize = MinZoom;
    // In two dimensions, the zoom is the `OrthographicSize`. In three dimensions, it is the z position of the camera
    // relative to the pivot. With `DisableZoom`, it is always this z position.
    _zoom = TwoDimensional && !DisableZoom ? camera->OrthographicSize : Node()->Transform()->LocalPosition().z;
    _lastSize = camera->OrthographicSize;
    _turnOffset = RotationPoint->LocalAngles();
    ApplyZoomToAngle();
    _positionTweener = Node()->GetInParents<TweenPosition>(/*alsoInactive=*/true);
    _rotationTweener = Node()->GetInParents<TweenRotation>(/*alsoInactive=*/true);
    _zoomTweener = Node()->Get<UUITweenCameraZoom>();
}

const Link<Camera>& UniversalCamera3D::GetCamera() {
    if (!_camera) _camera = Node()->Get<vantrel::Camera>();
    return _camera;
}

float UniversalCamera3D::ZoomValue01() const noexcept {
    // If both limits are equal, the zoom can't change. It then counts as the farthest zoom.
    if (MathHelper::IsEquals(MinZoom, MaxZoom)) return 1;
    return std::abs(_zoom - MinZoom) / std::abs(MaxZoom - MinZoom);
}

float UniversalCamera3D::ScaleRelativeToMinZoom() const noexcept {
    return MathHelper::IsEquals(MinZoom, MaxZoom) ? 1 : _zoom / MinZoom;
}

float UniversalCamera3D::AtCurrentZoom(InOut values) const noexcept {
    return Lerp(values.In, values.Out, ZoomValue01());
}

/// Returns the two coordinates in which the camera moves: x and y in two dimensions, otherwise x and z.
Vector2 UniversalCamera3D::GroundPart(Vector3 offset) const noexcept {
    return {offset.x, TwoDimensional ? offset.y : offset.z};
}

/// Returns `offset` with the two coordinates of `ground`. These are x and y in two dimensions, otherwise x and z.
Vector3 UniversalCamera3D::ReplaceGroundPart(Vector3 offset, Vector2 ground) const noexcept {
    return TwoDimensional ? Vector3{ground.x, ground.y, offset.z} : Vector3{ground.x, offset.y, ground.y};
}

/// Returns the limits for the position of the pivot at the current zoom. In two dimensions, the edges of the visible
/// area must stay inside the limits too. So the pivot must keep a distance of half the visible area.
UniversalCamera3D::Limits UniversalCamera3D::GetLimits() {
    // Despite their names, `Top` and `Bottom` are the lowest and the highest x. `Left` and `Right` limit the other
    // coordinate, which is y in two dimensions and z in three.
    const auto lower = [](const RectOffset& offset) { return Vector2{float(offset.Top), float(offset.Left)}; };
    const auto upper = [](const RectOffset& offset) { return Vector2{float(offset.Bottom), float(offset.Right)}; };
    const float zoom = ZoomValue01();
    Vector2 halfVisible;  // stays 0 in three dimensions
    if (TwoDimensional) {
        // `OrthographicSize` is half the height of the visible area. `ZoomInConstraint` contains whole units, so cut
        // off the fractions here too.
        const float size = GetCamera()->OrthographicSize;
        halfVisible = {std::trunc(size * GetCamera()->Aspect()), std::trunc(size)};
    }
    return {Lerp(lower(*ZoomInConstraint), lower(*ZoomOutConstraint), zoom) + halfVisible,
            Lerp(upper(*ZoomInConstraint), upper(*ZoomOutConstraint), zoom) - halfVisible};
}

/// Returns the position between the limits that is nearest to `offset`. If the visible area is larger than the allowed
/// area, the lower limit is above the upper limit. Then the camera stays at the upper limit.
Vector3 UniversalCamera3D::Constrain(Vector3 offset, const Limits& limits) const noexcept {
    const auto ground = GroundPart(offset);
    return ReplaceGroundPart(offset, {std::min(std::max(ground.x, limits.lower.x), limits.upper.x),
                               std::min(std::max(ground.y, limits.lower.y), limits.upper.y)});
}

void UniversalCamera3D::SetDragOffset(Vector3 offset) {
    _dragOffset = EnableConstraint ? Constrain(offset, GetLimits()) : offset;
}

void UniversalCamera3D::SetTurnOffset(Vector3 angles) {
    if (RotationX) _turnOffset.y = ClampX ? ClampAngle(angles.y, MaxRotationAnglesX) : angles.y;
    if (RotationY) _turnOffset.x = ClampY ? ClampAngle(angles.x, MaxRotationAnglesY) : angles.x;
    _turnOffset.z = 0;
}

void UniversalCamera3D::SetPosition(Vector3 offset) {
    SetDragOffset(offset);
    Update();
}

void UniversalCamera3D::SetRotation(Vector3 angles) {
    SetTurnOffset(angles);
    _turn.Stop();
    Update();
}

void UniversalCamera3D::SetZoomConstraints(const Ref<RectOffset>& zoomIn, const Ref<RectOffset>& zoomOut) {
    ZoomInConstraint = zoomIn;
    ZoomOutConstraint = zoomOut;
}

/// Sets the zoom. For an orthographic camera, this is its `OrthographicSize`. For other cameras, it is the z position
/// relative to the pivot.
void UniversalCamera3D::SetZoom(float zoom) {
    if (DisableZoom) return;
    _zoom = zoom;
    const auto camera = GetCamera();
    if (camera->IsOrthographic) {
        camera->OrthographicSize = zoom;
        // When the size of the screen changes, `RecalculateCameraSize` uses this scale again, so that objects keep
        // their size in pixels.
        _unitsPerPixel = zoom / (static_cast<float>(camera->PixelHeight()) * 0.5f);
    } else {
        auto position = Node()->Transform()->LocalPosition();
        position.z = zoom;
        Node()->Transform()->SetLocalPosition(position);
    }
    ApplyZoomToAngle();
    StopMomentum();
    UpdatePositionByZoom(zoom);
    OnCameraZoom.Raise();
}

void UniversalCamera3D::TryZoomTo(float zoom) {
    zoom = std::clamp(zoom, std::min(MinZoom, MaxZoom), std::max(MinZoom, MaxZoom));
    if (std::abs(zoom - _zoom) >= 0.001f) SetZoom(zoom);
}

void UniversalCamera3D::IncreaseZoomByStep(float step) { TryZoomTo(_zoom + (InverseZoom ? -step : step)); }

/// Adapts the camera to the current zoom. If `ZoomRotation` is true, the zoom decides the tilt. If `ZoomPositions` is
/// true, the zoom decides the position.
void UniversalCamera3D::ApplyZoomToAngle() {
    const float zoom = ZoomValue01();
    if (ZoomRotation) {
        // Turn in the shorter direction. For example, turn from 350 to 10 degrees by 20 degrees, not by -340.
        float turn = std::fmod(ZoomAngle.x - ZoomAngle.y, 360.0f);
        if (turn > 180) turn -= 360;
        if (turn < -180) turn += 360;
        _turnOffset.x = ZoomAngle.y + turn * std::clamp(zoom, 0.0f, 1.0f);
    }
    if (ZoomPositions) SetDragOffset(LerpUnclamped(MinZoomPos, MaxZoomPos, zoom));
}

void UniversalCamera3D::EachFrame() { Update(); }

/// Updates the position and the rotation of the camera in each frame. After the player has lifted the finger, the
/// camera still glides and turns for a moment. If it is too close to the limits, it springs back.
void UniversalCamera3D::Update() {
    const float seconds = TimeCore::DeltaTime();
    // `MoveCameraWithTweener` has started a tweener, which moves the pivot now. So don't set the pivot here. If the
    // camera was still turning, only calculate its new angle. The pivot gets this angle after the movement.
    if (_move) {
        ContinueTurning(seconds);
        return;
    }
    const bool hasJustArrived = std::exchange(_mustReportArrival, false);
    if (hasJustArrived) OnCameraMoveFinished.Raise();
    if (!_isPressed) {
        if (EnableConstraint) Spring(seconds);
        GlideAfterDrag(seconds);
        ContinueTurning(seconds);
    }
    RotationPoint->SetLocalPosition(_dragOffset);
    RotationPoint->SetLocalAngles(_turnOffset);
    if (RecalculateSize) RecalculateCameraSize();
    const float size = GetCamera()->OrthographicSize;
    if (!MathHelper::IsEquals(size, _lastSize)) {
        _lastSize = size;
        OrthographicSizeChanged.Raise();
    }
}

/// Moves the camera back if the player has dragged it too close to the limits.
void UniversalCamera3D::Spring(float seconds) {
    const auto margin = Lerp(SpringZoomIn, SpringZoomOut, ZoomValue01());
    auto limits = GetLimits();
    // The player can drag the camera up to the limits. Then it springs back until its distance from them is `margin`.
    limits.lower = limits.lower + margin;
    limits.upper = limits.upper - margin;
    // `GroundPart` leaves out the height, which doesn't change.
    const auto wayBack = GroundPart(Constrain(_dragOffset, limits)) - GroundPart(_dragOffset);
    const float length = wayBack.Length();
    if (length <= 1e-5f) return;
    StopMomentum();
    SetDragOffset(ReplaceGroundPart(
        _dragOffset, GroundPart(_dragOffset) + wayBack * std::min(SpringAmount * seconds / length, 1.0f)));
}

/// Moves the camera with the finger. `delta` is in pixels.
void UniversalCamera3D::Drag(Vector2 delta) {
    const auto pixels = Canvas ? delta * (1 / Canvas->ScaleFactor()) : delta;
    // If the camera is near, the screen shows less ground, so the same drag must move the camera less. `ZoomValue01` is
    // 0 at the nearest zoom. Without the minimum of 0.5, the player couldn't move the camera there.
    const float zoomFactor = UseZoomDragFactor ? std::max(ZoomValue01(), 0.5f) : 1;
    // `FixedStep` is only a constant factor of 0.02. So with a `DragSpeed` of 50, the camera moves one unit per pixel.
    const auto moved = pixels * (AtCurrentZoom(DragSpeed) * Engine::FixedStep * zoomFactor);
    // The camera moves parallel to the ground, even if it is tilted.
    const auto withoutHeight = [this](Vector3 direction) {
        (TwoDimensional ? direction.z : direction.y) = 0;
        return direction.Normalized();
    };
    const auto ahead = TwoDimensional ? RotationPoint->Up() : RotationPoint->Forward();
    _drag.Start(withoutHeight(RotationPoint->Right()) * moved.x + withoutHeight(ahead) * moved.y);
    // The ground follows the finger, so the camera moves in the opposite direction.
    SetDragOffset(_dragOffset - _drag.Speed);
    _isDrag = true;
    OnCameraDrag.Raise();
}

void UniversalCamera3D::GlideAfterDrag(float seconds) {
    const auto way = _drag.Step(seconds, DragFadeFactor) * DragMomentum;
    if (way == Vector3()) return;
    SetDragOffset(_dragOffset - way);
    OnCameraDrag.Raise();
}

void UniversalCamera3D::Turn(Vector3 angle) {
    _turn.Start(angle);
    SetTurnOffset(_turnOffset + angle);
    OnCameraRotate.Raise();
}

void UniversalCamera3D::ContinueTurning(float seconds) {
    const auto angle = _turn.Step(seconds, TurnFadeFactor) * TurnMomentum;
    if (angle == Vector3()) return;
    SetTurnOffset(_turnOffset + angle);
    OnCameraRotate.Raise();
}

Vector3 UniversalCamera3D::TurnOfOneFinger(Vector2 delta) {
    const float speed = AtCurrentZoom(RotationSpeedTouch) * TimeCore::DeltaTime();
    return {std::clamp(-delta.y * speed, -FastestTurn, FastestTurn),
            std::clamp(delta.x * speed, -FastestTurn, FastestTurn), 0};
}

/// Returns by how many degrees the camera turns in this frame if the player turns two fingers around each other.
Vector3 UniversalCamera3D::TwistOfTwoFingers() {
    const auto oldDirection = _touchOne - _touchTwo;
    _touchOne = Input::TouchAt(0).position;
    _touchTwo = Input::TouchAt(1).position;
    const auto direction = _touchOne - _touchTwo;
    const double lengths = double{direction.Length()} * oldDirection.Length();
    // If both fingers are at one point, the line between them has no direction, so their angle is unknown. Then repeat
    // the last turn.
    if (lengths <= 0) return _turn.Speed;
    // The factors 0.017453292 and 1000 don't convert any units. Like `RotationSpeedTouch`, they only decide how fast
    // the camera turns.
    const double twist =
        std::acos(std::clamp(Vector2::Dot(direction, oldDirection) / lengths, -1.0, 1.0)) * 0.017453292;
    const auto degrees = static_cast<float>(twist * AtCurrentZoom(RotationSpeedTouch) * TimeCore::DeltaTime() * 1000);
    const float angle = std::min(degrees, FastestTurn);
    // The sign of this cross product is the direction in which the fingers turn.
    return {0, direction.x * oldDirection.y - direction.y * oldDirection.x > 0 ? -angle : angle, 0};
}

/// Changes the zoom when two fingers move apart or together.
void UniversalCamera3D::Pinch() {
    const auto& one = Input::TouchAt(0);
    const auto& two = Input::TouchAt(1);
    const float spread = (one.position - two.position).Length() -
                         ((one.position - one.delta) - (two.position - two.delta)).Length();
    TryZoomTo(_zoom + spread * TimeCore::DeltaTime() * TouchZoomSensitivity);
}

/// Adapts the zoom when the shape of the window has changed, so that objects keep their size in pixels.
void UniversalCamera3D::RecalculateCameraSize() {
    const auto camera = GetCamera();
    if (camera->Aspect() == _lastAspect) return;
    _lastAspect = camera->Aspect();
    const float oldSize = camera->OrthographicSize;
    _zoom = _unitsPerPixel * static_cast<float>(camera->PixelHeight()) * 0.5f;
    camera->OrthographicSize = _zoom;
    if (oldSize <= 0) return;
    // The limits of the zoom change in the same proportion.
    MinZoom *= _zoom / oldSize;
    MaxZoom *= _zoom / oldSize;
}

/// Moves the camera smoothly to a position. With `tweenZoom`, then also changes the zoom to `targetZoom`. Calls
/// `callback` at the end.
void UniversalCamera3D::MoveCameraWithTweener(Vector3 position, Action<> callback, bool tweenZoom, float targetZoom) {
    if (!_positionTweener) return;
    const auto from = RotationPoint->Position();
    const Vector3 to{position.x, from.y, position.z};  // The height stays the same.
    const float distance = (to - from).Length();
    const float width = static_cast<float>(std::max(Screen::Width(), 2));
    // The duration grows only with the logarithm of the distance. For example, if the screen is 1000 pixels wide, 10
    // units take 0.33 seconds and 1000 units take 1 second.
    const float duration = distance > 1 ? std::max(std::log(distance) / std::log(width), MinMovingTime) : MinMovingTime;
    // If this movement replaces an unfinished one, call both callbacks at the end. The first caller is still waiting.
    auto arrived = _move ? std::move(_move->callback) : Action<>();
    arrived += callback;
    _move = {to, tweenZoom ? std::optional(targetZoom) : std::nullopt, std::move(arrived)};
    OnCameraDrag.Raise();
    StopMomentum();
    _positionTweener->ClearSubscribers();
    if (!Node()->IsActive()) return MoveImmediately();
    _positionTweener->AddOnFinished([this] { FinishMovement(); }, /*oneShot=*/true);
    _positionTweener->Play(duration, from, to, /*useWorldPosition=*/true);
}

void UniversalCamera3D::WhenDisabled() {
    _isPressed = false;
    if (!_move) return;
    // If the camera is hidden while it moves, for example by a screen, finish the movement immediately. Otherwise
    // callers would wait forever.
    MoveImmediately();
}

void UniversalCamera3D::MoveImmediately() {
    StopTweener();
    RotationPoint->SetPosition(_move->target);
    FinishMovement();
}

void UniversalCamera3D::StopTweener() {
    _positionTweener->ClearSubscribers();
    _positionTweener->Stop();
}

/// Called when the camera has reached its target. If the caller of `MoveCameraWithTweener` also wanted another zoom,
/// the zoom starts to change now, and the callback is called after that. If the camera is hidden, the zoom changes
/// immediately.
void UniversalCamera3D::FinishMovement() {
    const auto move = *std::exchange(_move, std::nullopt);
    // This makes `Update` raise `OnCameraMoveFinished` in the next frame.
    _mustReportArrival = true;
    SetDragOffset(RotationPoint->LocalPosition());
    if (move.zoom && _zoomTweener) {
        if (Node()->IsActive()) {
            _zoomTweener->AddOnFinished(move.callback, /*oneShot=*/true);
            return _zoomTweener->Play(_zoom, *move.zoom);
        }
        SetZoom(*move.zoom);
    }
    move.callback.SafeInvoke();
}

void UniversalCamera3D::StopMoveCamera() {
    if (!std::exchange(_move, std::nullopt)) return;
    StopTweener();
    // The camera stays where the tweener has left it.
    SetDragOffset(RotationPoint->LocalPosition());
    RotationPoint->SetLocalPosition(_dragOffset);
    OnCameraMoveFinished.Raise();
}

/// Turns the camera gradually and then calls `callback`.
void UniversalCamera3D::RotateCameraWithTweener(Vector3 rotation, Action<> callback) {
    if (!_rotationTweener) return;
    _rotationTweener->AddOnFinished([this, rotation, callback = std::move(callback)] {
        SetTurnOffset(rotation);
        _turn.Stop();
        OnCameraRotate.Raise();
        callback.SafeInvoke();
    }, /*oneShot=*/true);
    _rotationTweener->Play(RotationPoint->LocalAngles(), rotation);
}

void UniversalCamera3D::OnPointerDown(PointerEvent&) {
    _isPressed = true;
    OnCameraPressed.Raise();
}

/// Returns true if another finger still touches the screen. `Input::Touches` also contains the fingers that were lifted
/// in this frame, so skip these.
static bool HasOtherFinger(const PointerEvent& lifted) {
    return std::ranges::any_of(Input::Touches(), [&](const Touch& touch) {
        return touch.id != lifted.id && touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled;
    });
}

void UniversalCamera3D::OnPointerUp(PointerEvent& event) { _isPressed = HasOtherFinger(event); }

void UniversalCamera3D::OnBeginDrag(PointerEvent&) {
    _isDrag = _isPressed = true;
    _fingers = 0;
    RememberFingers();
}

/// Remembers the positions of the fingers when the second one touches the screen. `TwistOfTwoFingers` starts from them.
void UniversalCamera3D::RememberFingers() {
    const int32_t fingers = Input::TouchCount();
    const bool isChanged = fingers != _fingers;
    _fingers = fingers;
    if (!isChanged || fingers != 2) return;
    _touchOne = Input::TouchAt(0).position;
    _touchTwo = Input::TouchAt(1).position;
}

/// In the mode `Draggable`, one finger moves the camera. Two fingers turn it and change the zoom. In the mode
/// `UnDraggable`, the player can't move the camera. One finger turns it, and two fingers only change the zoom.
void UniversalCamera3D::OnDrag(PointerEvent& event) {
    const bool isDraggable = CameraMode == Mode::Draggable;
    RememberFingers();
    if (Input::TouchCount() == 2) {
        Pinch();
        if (isDraggable) Turn(TwistOfTwoFingers());
    } else if (Input::TouchCount() == 1) {
        // The second mouse button turns the camera in both modes.
        if (isDraggable && event.id != Input::SecondButton)
            Drag(event.delta);
        else
            Turn(TurnOfOneFinger(event.delta));
    }
}

void UniversalCamera3D::OnEndDrag(PointerEvent& event) {
    _isPressed = HasOtherFinger(event);
    if (!_isDrag) return;
    _isDrag = false;
    OnCameraDragFinished.Raise();
}

void UniversalCamera3D::OnScroll(PointerEvent& event) {
    constexpr float PartOfRange = 0.1f;
    TryZoomTo(_zoom + (MinZoom - MaxZoom) * PartOfRange * event.wheel.y);
}

void UUITweenCameraZoom::WhenCreated() { _camera = Node()->Get<UniversalCamera3D>(); }

void UUITweenCameraZoom::Play(float from, float to) {
    _zoomFrom = from;
    _zoomTo = to;
    Play();
}

void UUITweenCameraZoom::TweenValue(float progress) {
    if (_camera) _camera->SetZoom(Lerp(_zoomFrom, _zoomTo, GetEvaluatedValue(progress)));
}

}
