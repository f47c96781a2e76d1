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

/// Two values, one for the nearest and one for the farthest zoom. Values in between are interpolated.
struct InOut {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float In = 0, Out = 0;
};

/// The movement that continues for a moment after the player has lifted the finger.
struct Momentum {
    Vector3 Speed;
    float Strength = 0;

    void Start(Vector3 speed) noexcept { *this = {speed, 1}; }
    void Stop() noexcept { Strength = 0; }
    /// Returns how far to move in this frame, or zero after the movement has faded. `fading` is the part of `Strength`
    /// that is lost per second.
    Vector3 Step(float seconds, float fading) noexcept;
};

/// The functions of a draggable camera that other views need.
class IDraggableCamera : public Interface {
public:
    Notice<> OnCameraDrag;
    Notice<> OnCameraRotate;
    Notice<> OnCameraMoveFinished;
    Notice<> OnCameraDragFinished;
    Notice<> OnCameraPressed;

    virtual const Link<vantrel::Camera>& GetCamera() = 0;
    virtual void Drag(Vector2 delta) = 0;
    /// Moves the camera to a position in the world and then, if `tweenZoom` is true, changes the zoom. Calls `callback`
    /// at the end.
    virtual void MoveCameraWithTweener(Vector3 position, Action<> callback, bool tweenZoom, float targetZoom) = 0;
    /// Stops a movement that `MoveCameraWithTweener` has started. Its callback isn't called.
    virtual void StopMoveCamera() = 0;
};

/// The camera of the base and of the map. The player moves it with one finger and zooms and turns it with two fingers.
/// The mouse wheel and the second mouse button work too. The camera glides on for a moment and springs back at the
/// edge. It moves a pivot, which is a node above the camera.
class UniversalCamera3D : public Implements<Component, IDraggableCamera, IHandlesPointerDown, IHandlesPointerUp,
                                            IHandlesBeginDrag, IHandlesDrag, IHandlesEndDrag, IHandlesScroll> {
    VANTREL_OBJECT(UniversalCamera3D)
public:
    VANTREL_NESTED_ENUM(Mode, int32_t, Draggable = 0, UnDraggable = 1)

    Mode CameraMode = Mode::Draggable;
    /// Drag distances are divided by the scale of this canvas. So a swipe across the screen moves the camera equally
    /// far on screens with few and with many pixels. If null, the distances aren't scaled.
    Link<vantrel::Canvas> Canvas;
    /// The pivot, a node above the camera. This component moves the pivot, not the camera itself.
    Link<Transform> RotationPoint;
    /// True if the camera shows a flat picture. Such a camera is orthographic and moves along x and y. Its zoom is its
    /// `OrthographicSize`. Other cameras move over the ground, along x and z. Their zoom is the z position of the
    /// camera relative to the pivot.
    bool TwoDimensional = false;
    /// If true, a taller window shows a larger area. So objects keep their size in pixels.
    bool RecalculateSize = false;
    bool DisableZoom = false;
    bool InverseZoom = false;
    float SpringAmount = 30;  // in units per second
    bool UseZoomDragFactor = true;
    // The area in which the pivot can move, at the nearest and at the farthest zoom. Careful: the names don't match the
    // directions. `Top` is the lowest x and `Bottom` the highest. `Left` is the lowest z and `Right` the highest. If
    // `TwoDimensional` is true, `Left` and `Right` limit y instead, and the whole visible area must stay inside.
    Ref<RectOffset> ZoomInConstraint = New<RectOffset>();
    Ref<RectOffset> ZoomOutConstraint = New<RectOffset>();
    // The player can drag the camera up to the limits. Then it springs back to this distance from them. These are the
    // distances at the nearest and at the farthest zoom.
    Vector2 SpringZoomIn{2, 2};
    Vector2 SpringZoomOut{5, 5};
    bool EnableConstraint = true;
    float DragMomentum = 1;
    float DragFadeFactor = 0.5f;
    InOut DragSpeed{2, 2};
    float MinZoom = 50;   // the nearest zoom
    float MaxZoom = 150;  // the farthest zoom
    float TouchZoomSensitivity = 50;
    bool ZoomRotation = false;
    Vector2 ZoomAngle{45, 70};  // at the farthest and at the nearest zoom
    bool ZoomPositions = false;
    Vector3 MinZoomPos, MaxZoomPos;
    InOut RotationSpeedTouch{10, 50};
    float TurnFadeFactor = 0.5f;
    float TurnMomentum = 1;
    // `RotationX` lets the player turn the camera around the vertical axis. `RotationY` lets the player tilt it.
    bool RotationX = false;
    bool RotationY = false;
    bool ClampX = true;
    bool ClampY = true;
    Vector2 MaxRotationAnglesX{240, 310};
    Vector2 MaxRotationAnglesY{240, 310};

    Notice<> OrthographicSizeChanged;
    Notice<> OnCameraZoom;

    /// Reads the initial position, direction and zoom from the scene. The camera does this when it is created. Other
    /// components can call `Init` earlier if they need these values before.
    void Init();
    /// Returns 0 at the nearest and 1 at the farthest zoom.
    float ZoomValue01() const noexcept;
    float ScaleRelativeToMinZoom() const noexcept;
    float Zoom() const noexcept { return _zoom; }
    Vector3 DragOffset() const noexcept { return _dragOffset; }
    void SetDragOffset(Vector3 offset);
    Vector3 TurnOffset() const noexcept { return _turnOffset; }
    void SetTurnOffset(Vector3 angles);
    bool IsDrag() const noexcept { return _isDrag; }

    // SetPosition(), SetRotation() and SetZoom() change the camera immediately, without an animation.
    void SetPosition(Vector3 offset);
    void SetRotation(Vector3 angles);
    void SetZoom(float zoom);
    void IncreaseZoomByStep(float step);
    void SetZoomConstraints(const Ref<RectOffset>& zoomIn, const Ref<RectOffset>& zoomOut);
    void RotateCameraWithTweener(Vector3 rotation, Action<> callback);
    void StopMomentum() noexcept { _drag.Stop(); }
    /// Raises `OnCameraDrag` although the player hasn't moved the camera, so that subscribers update what they show.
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
    /// Turning the wheel forwards zooms in.
    void OnScroll(PointerEvent& event) override;

protected:
    /// Called after each change of the zoom.
    virtual void UpdatePositionByZoom(float zoom) {}
    void WhenCreated() override { Init(); }
    void WhenDisabled() override;
    void EachFrame() override;

private:
    /// The lowest and the highest position of the pivot. `Vector2::x` limits the x axis. `Vector2::y` limits the y axis
    /// if `TwoDimensional` is true, otherwise the z axis.
    struct Limits {
        Vector2 lower, upper;
    };
    /// An animated movement of the camera to `target`.
    struct Move {
        Vector3 target;
        std::optional<float> zoom;  // the zoom at the end; null if it doesn't change
        Action<> callback;
    };

    float AtCurrentZoom(InOut values) const noexcept;
    Vector2 GroundPart(Vector3 offset) const noexcept;
    Vector3 ReplaceGroundPart(Vector3 offset, Vector2 ground) const noexcept;
    Limits GetLimits();
    Vector3 Constrain(Vector3 offset, const Limits& limits) const noexcept;
    void Turn(Vector3 angle);
    Vector3 TurnOfOneFinger(Vector2 delta);
    Vector3 TwistOfTwoFingers();
    void RememberFingers();
    void Pinch();
    void TryZoomTo(float zoom);
    void ApplyZoomToAngle();
    void Spring(float seconds);
    void GlideAfterDrag(float seconds);
    void ContinueTurning(float seconds);
    void StopTweener();
    void Update();
    void RecalculateCameraSize();
    void FinishMovement();
    /// Finishes the current movement immediately.
    void MoveImmediately();

    Link<vantrel::Camera> _camera;
    Link<TweenPosition> _positionTweener;
    Link<TweenRotation> _rotationTweener;
    Link<class UUITweenCameraZoom> _zoomTweener;
    Vector3 _dragOffset, _turnOffset;
    Momentum _drag, _turn;
    Vector2 _touchOne, _touchTwo;  // the last positions of the two fingers
    int32_t _fingers = 0;          // the number of fingers at the last check
    float _zoom = 0;
    float _unitsPerPixel = 1;  // in the picture of a camera without perspective
    float _lastSize = 0, _lastAspect = 0;
    bool _isInitialized = false, _isPressed = false, _isDrag = false;
    std::optional<Move> _move;
    bool _mustReportArrival = false;
};

/// Changes the zoom gradually. Its node must also have the `UniversalCamera3D`.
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
