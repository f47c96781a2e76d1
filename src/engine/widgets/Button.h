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

}
