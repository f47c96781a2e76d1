#include "extras/binding/ActivityBindings.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "engine/input/Colliders.h"
#include "engine/nodes/SceneNode.h"
#include "view/binding/ActivityBindings.h"

namespace vantrel {

VANTREL_TYPE(ComponentActivityBinding, BooleanBinding, FIELD(Target))
VANTREL_TYPE(ActivityManagerDictionaryBinding, PropertyBinding, FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex))
VANTREL_TYPE(FirstSiblingBinding, PropertyBinding, FIELD(Targets))
VANTREL_TYPE(ActivityExternalEqualBinding, MultiPropertiesBinding, FIELD(Target), FIELD(Invert))
VANTREL_TYPE(ActivityExternalCompareBinding, NumericPropertyCompareBaseBinding, FIELD(Target))
VANTREL_TYPE(ContextActivityBinding, Binding, FIELD(SignalPath))

void ComponentActivityBinding::WhenCreated() {
    // If the template has set no target, use the collider of the node. The binding then decides whether the node can be
    // tapped.
    if (!Target) Target = Node()->Get<BoxCollider>();
    if (!Target) Target = Node()->Get<Collider2D>();
    if (!Target) throw InvalidOperationException("ComponentActivityBinding: Cannot find Target!");
}
void ComponentActivityBinding::ApplyNewValue(bool newValue) { Target->SetEnabled(newValue); }

void ActivityManagerDictionaryBinding::SetNewValue(const Link<SceneNode>& chosen) {
    for (const auto& node : Values)
        if (node) node->SetActive(node == chosen);
}

void FirstSiblingBinding::OnChange() {
    const int32_t chosen = PropertiesHelper::TryGetIndex(Found()).value_or(0);
    if (!Targets || chosen < 0 || chosen >= Targets.Count()) return;
    if (Targets[chosen]) Targets[chosen]->SetFirstSibling();
    PropertyBinding::OnChange();
}

/// Activates the target if all properties are equal or, with `Invert`, if they aren't.
void ActivityExternalEqualBinding::OnChange() {
    if (Found().empty()) return;
    const bool areEqual = std::all_of(Found().begin(), Found().end(), [this](const FoundProperty& property) {
        return PropertiesHelper::Compare(property, Found().front()) == 0;
    });
    SwitchNode(*this, Target, areEqual != Invert);
    MultiPropertiesBinding::OnChange();
}

void ActivityExternalCompareBinding::OnCompareResultChange(bool result) { SwitchNode(*this, Target, result); }

void ContextActivityBinding::RegisterPaths() {
    RegisterPath(Path);
    RegisterPath(SignalPath);
}
void ContextActivityBinding::Bind() {
    if (const auto context = GetContext(Path)) _target = context->FindInnerContext(Path.Steps(), this);
    Follow(SignalPath);
}
void ContextActivityBinding::OnChange() {
    // The property at `SignalPath` has changed. If the node is inactive, remember this change, because WhenEnabled()
    // must then leave the context disabled.
    if (!IsActive()) _signalled = true;
    Binding::OnChange();
}
void ContextActivityBinding::WhenDisabled() {
    if (!_target || !_target->Enabled()) return;
    _hasDisabledContext = true;
    _target->Disable();
}
void ContextActivityBinding::WhenEnabled() {
    Binding::WhenEnabled();
    // Enable the context only if this binding has disabled it. If the property at `SignalPath` has changed since then,
    // leave the context disabled.
    const bool hasDisabledContext = std::exchange(_hasDisabledContext, false);
    if (hasDisabledContext && !_signalled && _target) _target->Enable();
    _signalled = false;
}

}
