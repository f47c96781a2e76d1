#pragma once

#include <optional>

#include "engine/cameras/Camera.h"
#include "engine/input/PointerEvent.h"
#include "engine/math/RectOffset.h"
#include "engine/math/Vector2.h"
#include "view/fx/Tweener.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

class Canvas;
class TweenPosition;
class TweenRotation;

/// A value when the camera is nearest, and when it is farthest; between these it changes evenly.
struct InOut {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float In = 0, Out = 0;
};

/// What goes on for a moment after the fingers have left.
struct Momentum {
    Vector3 Speed;
    float Strength = 0;

    void Start(Vector3 speed) noexcept { *this = {speed, 1}; }
    void Stop() noexcept { Strength = 0; }
    /// How far it goes now; nowhere once it has faded.
    Vector3 Step(float seconds, float fading) noexcept;
};

/// What views need to know of a camera that the player drags.
class IDraggableCamera : public Interface {
public:
    Notice<> OnCameraDrag;
    Notice<> OnCameraRotate;
    Notice<> OnCameraMoveFinished;
    Notice<> OnCameraDragFinished;
    Notice<> OnCameraPressed;

    virtual const Link<vantrel::Camera>& GetCamera() = 0;
    virtual void Drag(Vector2 delta) = 0;
    /// To a place in the world; then, if wanted, to another zoom. `callback` when it is there.
    virtual void MoveCameraWithTweener(Vector3 position, Action<> callback, bool tweenZoom, float targetZoom) = 0;
    virtual void StopMoveCamera() = 0;
};

/// Through which the player sees his sector and the map. One finger drags it, two zoom and turn it, and so do
/// wheel and second button of the mouse; it glides on for a
/// moment, and springs back when it was pulled too far. It stands on the camera's node and moves a pivot above that.
class UniversalCamera3D : public Implements<Component, IDraggableCamera, ITakesPointerDown, ITakesPointerUp,
                                            ITakesBeginDrag, ITakesDrag, ITakesEndDrag, ITakesScroll> {
    VANTREL_OBJECT(UniversalCamera3D)
public:
    VANTREL_NESTED_ENUM(Mode, int32_t, Draggable = 0, UnDraggable = 1)

    Mode CameraMode = Mode::Draggable;
    /// Whose pixels the fingers move on.
    Link<vantrel::Canvas> Canvas;
    /// The pivot.
    Link<Transform> RotationPoint;
    /// Moves in x and y, with an orthographic camera whose size is the zoom. Otherwise it moves over the ground, and
    /// the zoom is the camera's z below the pivot.
    bool TwoDimensional = false;
    /// Keeps the size to the pixels of the screen.
    bool RecalculateSize = false;
    bool DisableZoom = false;
    bool InverseZoom = false;
    float SpringAmount = 30;  // units in a second
    bool UseZoomDragCoef = true;
    // Where the pivot may be when it is nearest and farthest: x from `Top` to `Bottom`, y or z from `Left` to `Right`.
    // In two dimensions all that is seen stays within.
    Ref<RectOffset> ZoomInConstain = New<RectOffset>();
    Ref<RectOffset> ZoomOutConstain = New<RectOffset>();
    // So far from these limits it springs back.
    Vector2 SpringZoomIn{2, 2};
    Vector2 SpringZoomOut{5, 5};
    bool EnableConstarain = true;
    float DragMomentum = 1;
    float DragFadeCoef = 0.5f;
    InOut DragSpeed{2, 2};
    float MinZoom = 50;
    float MaxZoom = 150;
    float TouchZoomSens = 50;
    bool ZoomRotation = false;
    Vector2 ZoomAngle{45, 70};  // when farthest, when nearest
    bool ZoomPositions = false;
    Vector3 MinZoomPos, MaxZoomPos;
    InOut RotationSpeedTouch{10, 50};
    float TurnFadeCoef = 0.5f;
    float TurnMomentum = 1;
    // Which of the angles can be changed: X is the one about the upright axis, Y the pitch.
    bool RotationX = false;
    bool RotationY = false;
    bool ClampX = true;
    bool ClampY = true;
    Vector2 MaxRotationAngelsX{240, 310};
    Vector2 MaxRotationAngelsY{240, 310};

    Notice<> OrthographicSizeChanged;
    Notice<> OnCameraZoom;

    /// Looks for its parts. Once; by itself when it is created.
    void Init();
    /// 0 when it is nearest, 1 when farthest.
    float ZoomValue01() const noexcept;
    float ScaleRelativeToMinZoom() const noexcept;
    float Zoom() const noexcept { return _zoom; }
    Vector3 DragOffset() const noexcept { return _dragOffset; }
    void SetDragOffset(Vector3 offset);
    Vector3 TurnOffset() const noexcept { return _turnOffset; }
    void SetTurnOffset(Vector3 angles);
    bool IsDrag() const noexcept { return _isDrag; }

    // At once, without gliding on.
    void SetPosition(Vector3 offset);
    void SetRotation(Vector3 angles);
    void SetZoom(float zoom);
    void IncreaseZoomByStep(float step);
    void ChangeBasicZoomConstrain(const Ref<RectOffset>& zoomIn, const Ref<RectOffset>& zoomOut);
    void RotateCameraWithTweener(Vector3 rotation, Action<> callback);
    void StopMomentum() noexcept { _drag.Stop(); }
    /// As if it had been dragged.
    void Refresh() { OnCameraDrag.Raise(); }

    const Link<vantrel::Camera>& GetCamera() override;
    void Drag(Vector2 delta) override;
    void MoveCameraWithTweener(Vector3 position, Action<> callback, bool tweenZoom, float targetZoom) override;
    void StopMoveCamera() override;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    /// A wheel turned forward brings things nearer.
    void OnScroll(PointerEvent& event) override;

protected:
    /// After each change of the zoom.
    virtual void UpdatePositionByZoom(float zoom) {}
    void WhenCreated() override { Init(); }
    void WhenDisabled() override;
    void EachFrame() override;

private:
    /// Of x, and of y or z.
    struct Limits {
        Vector2 lower, upper;
    };
    /// By the tweener.
    struct Move {
        Vector3 target;
        std::optional<float> zoom;  // there
        Action<> callback;
    };

    float Between(InOut values) const noexcept;
    Vector2 Ground(Vector3 offset) const noexcept;
    Vector3 WithGround(Vector3 offset, Vector2 ground) const noexcept;
    Limits GetLimits();
    Vector3 Constrain(Vector3 offset, const Limits& limits) const noexcept;
    void Turn(Vector3 angle);
    Vector3 TurnOfOneFinger(Vector2 delta);
    Vector3 TwistOfTwoFingers();
    void CountFingers();
    void Pinch();
    void TryZoomTo(float zoom);
    void FollowZoom();
    void Spring(float seconds);
    void GlideOn(float seconds);
    void TurnOn(float seconds);
    void StopTweener();
    void Update();
    void RecalculateCameraSize();
    void Arrive();
    /// Nobody sees it move.
    void ArriveAtOnce();

    Link<vantrel::Camera> _camera;
    Link<TweenPosition> _positionTweener;
    Link<TweenRotation> _rotationTweener;
    Link<class UUITweenCameraZoom> _zoomTweener;
    Vector3 _dragOffset, _turnOffset;
    Momentum _drag, _turn;
    Vector2 _touchOne, _touchTwo;  // when the twist was last reckoned
    int32_t _fingers = 0;          // of the drag, then
    float _zoom = 0;
    float _zoomCoef = 1;
    float _seenSize = 0, _seenAspect = 0;
    bool _isInited = false, _isPressed = false, _isDrag = false;
    std::optional<Move> _move;
    bool _tellsArrival = false;
};

class UniversalCamera2D : public UniversalCamera3D {
    VANTREL_OBJECT(UniversalCamera2D)
};

/// Zooms the universal camera of its node.
class UUITweenCameraZoom : public Tweener {
    VANTREL_OBJECT(UUITweenCameraZoom)
public:
    using Tweener::Play;
    void Play(float from, float to);
    void TweenValue(float progress) override;

protected:
    void WhenCreated() override;
    bool ValidTarget() const override { return static_cast<bool>(_camera); }

private:
    Link<UniversalCamera3D> _camera;
    float _zoomFrom = 0, _zoomTo = 0;
};

}
