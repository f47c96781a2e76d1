#pragma once

#include "view/fx/UniversalCamera3D.h"

namespace vantrel {

class AlfaTweener;
class CanvasGroup;
class SceneNode;
class Text;

/// Points to the player's base while he looks elsewhere, and tells how far it is. It goes a moment after he has
/// stopped.
class UUIGlobalMapGoHomeButton : public Component {
    VANTREL_OBJECT(UUIGlobalMapGoHomeButton)
public:
    Link<Transform> Arrow;
    Link<Text> Label;
    Link<AlfaTweener> Tween;
    /// Seconds.
    float HideDelay = 2;

    /// `direction`: on the ground; `cameraRotation`: about the upright axis, in degrees.
    void UpdateStaticButton(Vector2 direction, const String& text, float cameraRotation);
    void Show();
    void Hide();

private:
    void WhenCreated() override;
    void WhenStarted() override;
    Routine HideLater();
    void Fade(bool isShown);

    Routine _hiding;
    bool _isVisible = false;
};

/// Is there while the map's camera is turned, and turns it back.
class UUIResetRotationButton : public Component {
    VANTREL_OBJECT(UUIResetRotationButton)
public:
    /// The needle.
    Link<Transform> RotationTarget;
    Link<AlfaTweener> Tween;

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
