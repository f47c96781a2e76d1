#pragma once

#include "view/fx/UniversalCamera3D.h"

namespace vantrel {

class AlphaTweener;
class CanvasGroup;
class SceneNode;
class Text;

/// A button that points to the player's base and shows the distance. It disappears shortly after the camera has
/// stopped.
class UUIGlobalMapGoHomeButton : public Component {
    VANTREL_OBJECT(UUIGlobalMapGoHomeButton)
public:
    Link<Transform> Arrow;
    Link<Text> Label;
    Link<AlphaTweener> Tween;
    /// The number of seconds after which the button disappears.
    float HideDelay = 2;

    /// Updates the arrow and the text. `direction` is a direction on the ground. `cameraRotation` is the rotation about
    /// the vertical axis in degrees.
    void UpdateStaticButton(Vector2 direction, const String& text, float cameraRotation);
    void Show();
    void Hide();

private:
    void WhenCreated() override;
    void WhenStarted() override;
    void WhenDisabled() override;
    Routine HideLater();
    void Fade(bool isShown);

    Routine _hiding;
    bool _isVisible = false;
};

/// A button with a compass, which turns the camera back to the north. It is visible only while the camera is rotated.
class UUIResetRotationButton : public Component {
    VANTREL_OBJECT(UUIResetRotationButton)
public:
    /// The needle of the compass.
    Link<Transform> RotationTarget;
    Link<AlphaTweener> Tween;

    void OnClick();

private:
    void WhenEnabled() override;
    void WhenDisabled() override;
    void WhenStarted() override;
    void OnRotate();
    void Fade(bool isShown);

    Link<UniversalCamera3D> _camera;
    bool _isRotated = false;
    const Action<> _onRotate{this, &UUIResetRotationButton::OnRotate};
};

}
