#include "viewmodel/VariableContext.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(VariableContextBase, Context)

/// Replaces the context that this object holds.
void VariableContextBase::SetBaseValue(Ref<Context> value) {
    if (value == _value) return;
    const auto old = std::exchange(_value, std::move(value));
    if (Enabled()) {
        if (old) old->Disable();
        EnableChildren();
    }
    OnChange.Raise();
    // The paths of some bindings lead through this object. These bindings must now find their members in the new
    // context.
    _crossBindings.Update();
}

void VariableContextBase::Reset(bool disableContext) {
    const auto old = std::exchange(_value, nullptr);
    if (disableContext && Enabled() && old) old->Disable();
}

void VariableContextBase::EnableChildren() {
    if (const auto value = _value) value->Enable();
}

void VariableContextBase::DisableChildren() {
    if (const auto value = _value) value->Disable();
}

}
