#pragma once

#include "base/Hook.h"
#include "core/EventNoExcept.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/widgets/Selectable.h"

namespace vantrel {

/// Returns true if buttons become smaller while they are pressed. The player can turn off animations in the settings.
/// In a program that doesn't define this function, buttons always become smaller.
struct AreButtonsAnimated : Hook<bool()> {};

class Button : public Implements<Selectable, IHandlesPointerClick, IHandlesSubmit> {
    VANTREL_OBJECT(Button)
public:
    NodeEvent<> OnClick{"Button.OnClick"};
    /// Raised when any button was clicked.
    static const EventNoExcept<const Button&>& Clicked();

    /// Ignores clicks at the end of a drag.
    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit() override;

protected:
    void ShowState(WidgetState state, bool atOnce) override;
    void WhenDisabled() override;

private:
    Routine ChangeSize(float size);
    void SetSize(float size);

    float _size = 1;  // relative to the normal size
    bool _isPressed = false;
    Routine _resizing;
};

class Toggle;

/// A group of toggles. Only one of them can be on.
class ToggleGroup final : public Component {
    VANTREL_OBJECT(ToggleGroup)
public:
    /// If true, all toggles can be off.
    bool CanBeOff = false;

    bool IsAnyOn() const;

private:
    friend class Toggle;

    void SwitchOffOthers(const Toggle& on);

    std::vector<Link<Toggle>> _toggles;
};

class Toggle : public Implements<Selectable, IHandlesPointerClick, IHandlesSubmit> {
    VANTREL_OBJECT(Toggle)
public:
    /// Visible while the toggle is on.
    Link<Graphic> Mark;
    NodeEvent<bool> OnValueChanged{"Toggle.OnValueChanged"};

    bool IsOn() const noexcept { return _isOn; }
    void SetOn(bool on) { Set(on, true); }
    const Link<ToggleGroup>& Group() const noexcept { return _group; }
    void SetGroup(const Link<ToggleGroup>& group);

    void Refresh() override;

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit() override;

protected:
    /// Switches the toggle on or off. All changes go through this function, so subclasses can override it.
    virtual void Set(bool on, bool raisesEvent);
    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    friend class ToggleGroup;

    void ShowMark() const;
    void Join();
    void Leave();

    Link<ToggleGroup> _group;
    bool _isOn = false;
};

}
