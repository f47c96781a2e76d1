#include "screens/scene/mapview/MapNavigationViews.h"

#include <cmath>

#include "base/Register.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"
#include "engine/widgets/Text.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/mapview/GlobalMapView.h"
#include "view/fx/Tweens.h"

namespace vantrel {

VANTREL_TYPE(UUIGlobalMapGoHomeButton, Component, FIELD(Arrow), FIELD(Label), FIELD(Tween), FIELD(HideDelay))
VANTREL_TYPE(UUIResetRotationButton, Component, FIELD(RotationTarget), FIELD(Tween), METHOD(OnClick))

/// Fades a button in or out. Hidden buttons don't react to touches.
static void FadeTo(AlphaTweener& tween, bool isShown) {
    if (const auto group = tween.Node()->Get<CanvasGroup>()) group->BlocksRaycasts = isShown;
    tween.Play(isShown ? 0.0f : 1.0f, isShown ? 1.0f : 0.0f);
}

// The button that points to the player's base.

void UUIGlobalMapGoHomeButton::WhenCreated() { MainSceneView::Modules.SetGoHomeButton(this); }
void UUIGlobalMapGoHomeButton::WhenStarted() {
    if (!_isVisible) Fade(false);
}
/// Hides the button at once when the player leaves the map. Leaving the map stops the timer and the animation that
/// would hide it otherwise.
void UUIGlobalMapGoHomeButton::WhenDisabled() {
    _isVisible = false;
    if (Tween) Fade(false);
}
void UUIGlobalMapGoHomeButton::Fade(bool isShown) { FadeTo(*Tween, isShown); }

/// Also shows the button, and hides it again after a while.
void UUIGlobalMapGoHomeButton::UpdateStaticButton(Vector2 direction, const String& text, float cameraRotation) {
    if (!IsActive()) return;
    Show();
    StartRoutine(_hiding = HideLater());
    Arrow->SetLocalAngles({0, 0, std::atan2(direction.y, direction.x) * 57.29578f + cameraRotation});
    Label->SetText(text);
}

void UUIGlobalMapGoHomeButton::Show() {
    StopRoutine(_hiding);
    const bool wasVisible = std::exchange(_isVisible, true);
    if (!wasVisible) Fade(true);
}

void UUIGlobalMapGoHomeButton::Hide() {
    StopRoutine(_hiding);
    const bool wasVisible = std::exchange(_isVisible, false);
    if (wasVisible) Fade(false);
}

Routine UUIGlobalMapGoHomeButton::HideLater() {
    co_yield New<WaitForSeconds>(HideDelay);
    Hide();
}

// The button with the compass.

void UUIResetRotationButton::WhenEnabled() {
    const auto& map = MainSceneView::Modules.Map();
    if (!map) return;
    _camera = map->Controller->ViewCamera;
    _camera->OnCameraRotate.Subscribe(_onRotate);
}
void UUIResetRotationButton::WhenDisabled() {
    if (_camera) _camera->OnCameraRotate.Unsubscribe(_onRotate);
    if (Tween) Fade(_isRotated);  // this completes an animation that was running
}
void UUIResetRotationButton::WhenStarted() {
    if (!_isRotated) Fade(false);
}
void UUIResetRotationButton::Fade(bool isShown) { FadeTo(*Tween, isShown); }

void UUIResetRotationButton::OnRotate() {
    const float yaw = _camera->RotationPoint->LocalAngles().y;
    RotationTarget->SetLocalAngles({0, 0, yaw});
    const bool wasRotated = std::exchange(_isRotated, true);
    if (!wasRotated) Fade(true);
}

/// Turns the camera back to the north, and then hides the button.
void UUIResetRotationButton::OnClick() {
    // Both 0 and 360 degrees are north. Turn to the nearer one.
    const auto now = _camera->RotationPoint->LocalAngles();
    _camera->RotateCameraWithTweener({now.x, now.y > 180 ? 360.0f : 0.0f, now.z},
                                     [self = Link<UUIResetRotationButton>(this)] {
                                         if (!self) return;
                                         self->Fade(false);
                                         self->_isRotated = false;
                                     });
}

}
