/*
 * Registers the types of the click bindings and implements the one that both invokes its command
 * and dispatches `Callback` on a click, either at once or at the end of the frame.
 */
#include "view/binding/toolkit/ClickBindings.h"

#include "base/Register.h"
#include "engine/nodes/Waits.h"

namespace vantrel {

VANTREL_TYPE(UUIOnClickBinding, OnClickBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIOnClickBinding")
VANTREL_TYPE(UUIOnClickEventBinding, UUIOnClickBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIOnClickEventBinding",
    FIELD(BindingFirst), FIELD(WaitEndOfFrame), FIELD(Callback))
VANTREL_TYPE(UUIOnClickBindingWithIntArgument, IntArgOnClickBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIOnClickBindingWithIntArgument")
VANTREL_TYPE(UUIPropertyArgOnClickBinding, PropertyArgOnClickBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIPropertyArgOnClickBinding")
VANTREL_TYPE(UUIOnDoubleClickBinding, OnDoubleClickBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUIOnDoubleClickBinding")
VANTREL_TYPE(UUIOnLongPressBinding, OnLongPressBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUIOnLongPressBinding")

void UUIOnClickEventBinding::OnClick() {
    if (WaitEndOfFrame)
        StartRoutine(InvokeLater());
    else
        Invoke();
}

void UUIOnClickEventBinding::Invoke() {
    // A subscriber of `Callback` can destroy this binding. Keep it alive until the end of the function.
    const Ref held(this);
    // Only the command depends on `IsEnabled`. `Callback` is dispatched even if the binding is
    // disabled.
    if (BindingFirst && IsEnabled()) InvokeCommand();
    Callback.Dispatch();
    // Checked after the dispatch, because a subscriber may have disabled the binding. The command
    // is then skipped.
    if (!BindingFirst && IsEnabled()) InvokeCommand();
}

Routine UUIOnClickEventBinding::InvokeLater() {
    // `Invoke` checks `IsEnabled` after this wait, so the state at the click doesn't count.
    co_yield New<WaitForFrameEnd>();
    Invoke();
}

}
