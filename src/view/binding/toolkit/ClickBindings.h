#pragma once

// The game doesn't use these classes.

#include "engine/nodes/NodeEvent.h"
#include "view/binding/families/CommandBindings.h"

namespace vantrel {

class UUIOnClickBinding : public OnClickBinding {
    VANTREL_OBJECT(UUIOnClickBinding)
};

/// Calls a method of the context and raises `Callback`, to which templates can connect further actions.
class UUIOnClickEventBinding : public UUIOnClickBinding {
    VANTREL_OBJECT(UUIOnClickEventBinding)
    /// If true, the method is called before `Callback` is raised. Otherwise it is called afterwards.
    bool BindingFirst = false;
    /// If true, the method and `Callback` wait until the end of the frame. Other components that react to the same tap
    /// then come first.
    bool WaitEndOfFrame = false;
    NodeEvent<> Callback{"UUIOnClickEventBinding.Callback"};

    void OnClick() override;

private:
    void Invoke();
    Routine InvokeLater();
};

class UUIOnClickBindingWithIntArgument : public IntArgOnClickBinding {
    VANTREL_OBJECT(UUIOnClickBindingWithIntArgument)
};
class UUIPropertyArgOnClickBinding : public PropertyArgOnClickBinding {
    VANTREL_OBJECT(UUIPropertyArgOnClickBinding)
};
class UUIOnDoubleClickBinding : public OnDoubleClickBinding {
    VANTREL_OBJECT(UUIOnDoubleClickBinding)
};
class UUIOnLongPressBinding : public OnLongPressBinding {
    VANTREL_OBJECT(UUIOnLongPressBinding)
};

}
