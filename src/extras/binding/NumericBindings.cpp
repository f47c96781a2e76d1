#include "extras/binding/NumericBindings.h"

#include "base/Register.h"
#include "base/ScopedFlag.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_TYPE(PollingNumericBinding, NumericBinding, FIELD(Direction), FIELD(InitialValue))
VANTREL_TYPE(NumericValueProviderBinding, NumericBinding)
VANTREL_TYPE(PlacementValueBinding, NumericBinding, FIELD(Target))
VANTREL_TYPE(PlacementVariantBinding, BooleanBinding, FIELD(Target), FIELD(FalseValue), FIELD(TrueValue))
VANTREL_TYPE(PollingVector3Binding, PropertyBinding, FIELD(Direction), FIELD(InitialValue))
VANTREL_TYPE(LocalPositionBinding, PollingVector3Binding, FIELD(Mul), FIELD(Add))
VANTREL_TYPE(LocalScaleBinding, PollingVector3Binding, FIELD(Mul), FIELD(Add))
VANTREL_TYPE(LocalEulerAnglesBinding, PollingVector3Binding)
VANTREL_TYPE(MultiPositionsDictionaryBinding, PropertyBinding, FIELD(Keys), FIELD(Values), FIELD(OutOfRangeCaseIndex))

void PollingNumericBinding::ApplyNewValue(double value) {
    // Remember the value. `EachFrame` compares it with the view to notice changes by the player.
    if (ShouldUpdateView()) SetValue(_shown = value);
}
void PollingNumericBinding::WhenStarted() {
    if (BeginWithViewValue()) _shown = GetValue();
    NumericBinding::WhenStarted();
    // If the first value comes from the view, copy it to the property.
    if (InitialValue == BindingInitialValue::TakeFromView) SetNumericValue(_shown);
}
void PollingNumericBinding::EachFrame() {
    if (!NeedsViewTracking(Direction)) return;
    // If the view has another value, the player has changed it, so copy it to the property.
    if (const double value = GetValue(); value != _shown) SetNumericValue(_shown = value);
}

void NumericValueProviderBinding::ApplyNewValue(double value) {
    _value = value;
    OnDoubleValueChanged.Raise(value);
    OnIntValueChanged.Raise(IntValue());
}

/// Sets one coordinate of the position, the rotation or the scale.
static void SetCoordinate(Transform& place, PlacementTarget target, float value) {
    auto position = place.LocalPosition(), angles = place.LocalAngles(), scale = place.LocalScale();
    switch (target) {
    case PlacementTarget::Px: position.x = value; return place.SetLocalPosition(position);
    case PlacementTarget::Py: position.y = value; return place.SetLocalPosition(position);
    case PlacementTarget::Pz: position.z = value; return place.SetLocalPosition(position);
    case PlacementTarget::Rx: angles.x = value; return place.SetLocalAngles(angles);
    case PlacementTarget::Ry: angles.y = value; return place.SetLocalAngles(angles);
    case PlacementTarget::Rz: angles.z = value; return place.SetLocalAngles(angles);
    case PlacementTarget::Sx: scale.x = value; return place.SetLocalScale(scale);
    case PlacementTarget::Sy: scale.y = value; return place.SetLocalScale(scale);
    case PlacementTarget::Sz: scale.z = value; return place.SetLocalScale(scale);
    }
}

void PlacementValueBinding::ApplyNewValue(double value) {
    SetCoordinate(*Node()->Transform(), Target, static_cast<float>(value));
}
void PlacementVariantBinding::ApplyNewValue(bool newValue) {
    SetCoordinate(*Node()->Transform(), Target, newValue ? TrueValue : FalseValue);
}

void PollingVector3Binding::OnChange() {
    if (_ignoreChanges) return;
    if (ShouldUpdateView()) SetValue(_shown = PropertiesHelper::GetVector(Found()));
    PropertyBinding::OnChange();
}
void PollingVector3Binding::WhenStarted() {
    if (BeginWithViewValue()) _shown = GetValue();
    PropertyBinding::WhenStarted();
    if (InitialValue == BindingInitialValue::TakeFromView) PropertiesHelper::SetVector(Found(), _shown);
}
/// If the value in the view has changed since the last frame, writes it to the property.
void PollingVector3Binding::EachFrame() {
    if (!NeedsViewTracking(Direction)) return;
    const auto value = GetValue();
    const auto change = value - _shown;
    // Ignore rounding errors.
    const float squaredDistance = Vector3::Dot(change, change);
    if (squaredDistance < 1e-10f) return;
    _shown = value;
    // The view already shows this value, so `OnChange` needn't show it again.
    const ScopedFlag ignoring(_ignoreChanges);
    PropertiesHelper::SetVector(Found(), value);
}

/// Converts a value of the property to the value that the view shows.
static Vector3 ToView(const Vector3& value, const Vector3& mul, const Vector3& add) {
    return {value.x * mul.x + add.x, value.y * mul.y + add.y, value.z * mul.z + add.z};
}
/// Reverses ToView(): converts a value of the view to a value of the property. If a factor in `mul` is 0, only
/// subtracts the offset, because a division by 0 is impossible.
static Vector3 FromView(const Vector3& value, const Vector3& mul, const Vector3& add) {
    const auto convert = [](float shown, float factor, float offset) {
        return factor == 0 ? shown - offset : (shown - offset) / factor;
    };
    return {convert(value.x, mul.x, add.x), convert(value.y, mul.y, add.y), convert(value.z, mul.z, add.z)};
}

Vector3 LocalPositionBinding::GetValue() const { return FromView(Node()->Transform()->LocalPosition(), Mul, Add); }
void LocalPositionBinding::SetValue(const Vector3& value) {
    Node()->Transform()->SetLocalPosition(ToView(value, Mul, Add));
}
Vector3 LocalScaleBinding::GetValue() const { return FromView(Node()->Transform()->LocalScale(), Mul, Add); }
void LocalScaleBinding::SetValue(const Vector3& value) { Node()->Transform()->SetLocalScale(ToView(value, Mul, Add)); }
Vector3 LocalEulerAnglesBinding::GetValue() const { return Node()->Transform()->LocalAngles(); }
void LocalEulerAnglesBinding::SetValue(const Vector3& value) { Node()->Transform()->SetLocalAngles(value); }

void MultiPositionsDictionaryBinding::SetNewValue(const Vector2& position) {
    Node()->Transform()->SetLocalPosition({position.x, position.y, 0});
}

}
