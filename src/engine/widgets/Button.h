#pragma once

#include "core/EventNoExcept.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/widgets/Selectable.h"

namespace vantrel {

/// Whether buttons give way under the finger. They do where no upper layer says otherwise.
[[gnu::weak]] bool ButtonsGiveWay();

class Button : public Implements<Selectable, ITakesPointerClick, ITakesSubmit> {
    VANTREL_OBJECT(Button)
public:
    NodeEvent<> OnClick{"Button.OnClick"};
    /// Any button was.
    static const EventNoExcept<const Button&>& Clicked();

    /// A press that has become a drag is no click.
    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit() override;

protected:
    void ShowState(WidgetState state, bool atOnce) override;
    void WhenDisabled() override;

private:
    Routine GoTo(float size);
    void SetSize(float size);

    float _size = 1;  // in parts of its own
    bool _isPressed = false;
    Routine _going;
};

class Toggle;

/// Of its toggles one is on at a time.
class ToggleGroup final : public Component {
    VANTREL_OBJECT(ToggleGroup)
public:
    /// Whether the one that is on can be switched off.
    bool CanBeOff = false;

    bool IsAnyOn() const;

private:
    friend class Toggle;

    void SwitchOffOthers(const Toggle& on);

    std::vector<Link<Toggle>> _toggles;
};

class Toggle : public Implements<Selectable, ITakesPointerClick, ITakesSubmit> {
    VANTREL_OBJECT(Toggle)
public:
    /// Shown while it is on.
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
    /// Through which every change passes.
    virtual void Set(bool on, bool tellsIt);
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
