#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/math/Color.h"
#include "extras/widgets/StateController.h"
#include "view/layout/ClickHandler.h"

namespace vantrel {

class ImageWithHSL;
class Text;

/// The base class of components that change something while the pointer is over their node or while the node is
/// pressed.
class UUIMouseStateBinding
    : public Implements<Component, IHandlesPointerEnter, IHandlesPointerExit, IHandlesPointerDown, IHandlesPointerUp> {
    VANTREL_OBJECT(UUIMouseStateBinding)
    bool IsPressed() const noexcept { return _isPressed; }
    bool IsOver() const noexcept { return _isOver; }

    void OnPointerEnter(PointerEvent&) override {
        _isOver = true;
        Show(Look::Hover);
    }
    void OnPointerExit(PointerEvent&) override {
        _isOver = false;
        Show(Look::Normal);
    }
    void OnPointerDown(PointerEvent&) override {
        _isPressed = true;
        Show(Look::Pressed);
    }
    void OnPointerUp(PointerEvent&) override {
        _isPressed = false;
        Show(_isOver ? Look::Hover : Look::Normal);
    }

protected:
    enum class Look { Normal, Hover, Pressed };
    virtual void Show(Look look) = 0;

private:
    bool _isPressed = false;
    bool _isOver = false;
};

class UUIMouseStateTextColorBinding : public UUIMouseStateBinding {
    VANTREL_OBJECT(UUIMouseStateTextColorBinding)
    Color HoverColor = Color::White();
    Color PressedColor = Color::White();

protected:
    void WhenCreated() override;
    void Show(Look look) override;

private:
    Link<Text> _text;
    Color _normalColor;
};
class UUITextColorMouseStateBinding : public UUIMouseStateTextColorBinding {
    VANTREL_OBJECT(UUITextColorMouseStateBinding)
};

/// Changes the lightness of an image while the pointer is over it or presses it. The lightness goes from -100 to 100,
/// and 0 is the original one.
class UUIMouseStateLightnessBinding : public UUIMouseStateBinding {
    VANTREL_OBJECT(UUIMouseStateLightnessBinding)
    float HoverLightness = 0;
    float PressedLightness = 0;

protected:
    void WhenCreated() override;
    void Show(Look look) override;

private:
    Link<ImageWithHSL> _image;
    float _normalLightness = 0;
};

/// Activates the node `Target` when the pointer moves over the node of this component.
class UUIEnterActivityBinding : public Implements<Component, IHandlesPointerEnter> {
    VANTREL_OBJECT(UUIEnterActivityBinding)
    Link<SceneNode> Target;
    void OnPointerEnter(PointerEvent&) override;
};

/// Deactivates the node `Target`, for example a menu, when the pointer leaves the node of this component. `Target`
/// stays active if the pointer moves to one of its children, so that the player can use the menu. It also stays active
/// if the pointer moves to a node without a parent.
class UUIExitActivityBinding : public Implements<Component, IHandlesPointerExit> {
    VANTREL_OBJECT(UUIExitActivityBinding)
    Link<SceneNode> Target;
    void OnPointerExit(PointerEvent& event) override;
};

class UUIHoverActivityBinding : public Implements<Component, IHandlesPointerEnter, IHandlesPointerExit> {
    VANTREL_OBJECT(UUIHoverActivityBinding)
    Link<SceneNode> Target;
    void OnPointerEnter(PointerEvent&) override;
    void OnPointerExit(PointerEvent&) override;
};

/// Changes the colours of an image while the pointer is over it.
class UUIElementHoverHsv : public Implements<Component, IHandlesPointerEnter, IHandlesPointerExit> {
    VANTREL_OBJECT(UUIElementHoverHsv)
    Link<ImageWithHSL> TargetGraphic;
    Vector3 HSL{10, 10, 10};
    /// If true, also changes the images of the children.
    bool Recursively = false;
    /// If true, the image gets its original colours back when this component is disabled. Otherwise it keeps the
    /// current ones.
    bool IgnoreDisabled = false;

    void OnPointerEnter(PointerEvent&) override { Change(true); }
    void OnPointerExit(PointerEvent&) override { Change(false); }

protected:
    void WhenCreated() override;
    void WhenDisabled() override { Change(false); }

private:
    void Change(bool isOver);
};

/// Shows that a node is pressed: switches its `StateController` to the state `Active`, which usually makes the node
/// brighter. Works for buttons of the user interface and for objects on the map.
class ButtonPressHsv : public Implements<Component, IClickHandler, IHandlesPointerDown, IHandlesPointerUp> {
    VANTREL_OBJECT(ButtonPressHsv)
    Link<StateController> Target;
    bool Recursively = false;

    void OnPointerDown(PointerEvent&) override { Show(ChangeableState::Active); }
    void OnPointerUp(PointerEvent&) override { Show(ChangeableState::Normal); }

protected:
    void WhenCreated() override;

private:
    void Show(ChangeableState state);
};
class UUIButtonPressHsv : public ButtonPressHsv {
    VANTREL_OBJECT(UUIButtonPressHsv)
};

}
