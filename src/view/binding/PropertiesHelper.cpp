#include "view/binding/PropertiesHelper.h"

#include <algorithm>
#include <cmath>

#include "engine/nodes/Component.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

namespace {

enum class Kind { None, Whole, Real };

/// Returns whether the property contains a whole number, a real number or something else.
Kind KindOf(const FoundProperty& property) {
    const auto* type = property ? property->GetNestedType() : nullptr;
    if (!type) return Kind::None;
    if (type->kind == TypeKind::Float || type->kind == TypeKind::Double) return Kind::Real;
    // All types up to `UInt64` are whole numbers, except for `Char`. A `bool` counts as 0 or 1.
    const bool isWholeNumber = type->kind <= TypeKind::UInt64 && type->kind != TypeKind::Char;
    return isWholeNumber || type->kind == TypeKind::Enum ? Kind::Whole : Kind::None;
}

/// Cuts off the fraction. If the type can't hold the value, returns the nearest one that it can hold.
int64_t ToNearest(double value, const TypeInfo& type) {
    const bool isSmall = type.kind == TypeKind::Int32 || type.kind == TypeKind::Enum;
    // The largest `int32_t`, or a number just below the largest `int64_t`. The largest `int64_t` itself isn't a
    // `double`. It would be rounded up to a number that an `int64_t` can't hold.
    const double limit = isSmall ? 2147483647.0 : 9.2e18;
    return static_cast<int64_t>(std::clamp(value, -limit, limit));
}

/// Returns the node of a property that contains a node or a component. Returns null for other properties.
Link<SceneNode> NodeOf(const FoundProperty& property) {
    const auto* type = property ? property->GetNestedType() : nullptr;
    if (!type || !type->IsReference()) return nullptr;
    const auto object = property->GetRawValue().ToObject();
    if (const auto component = object.As<Component>()) return component->Node();
    return object.As<SceneNode>();
}

}

bool PropertiesHelper::IsNumeric(const FoundProperty& property) { return KindOf(property) != Kind::None; }
bool PropertiesHelper::IsWhole(const FoundProperty& property) { return KindOf(property) == Kind::Whole; }
bool PropertiesHelper::IsText(const FoundProperty& property) {
    return property && property->GetNestedType() == &StringType;
}

double PropertiesHelper::GetNumber(const FoundProperty& property) {
    switch (KindOf(property)) {
    case Kind::Whole: return static_cast<double>(property->GetRawValue().To<int64_t>());
    case Kind::Real: return property->GetRawValue().To<double>();
    default: return 0;
    }
}

void PropertiesHelper::SetNumber(const FoundProperty& property, double value) {
    const auto kind = KindOf(property);
    if (kind == Kind::Real)
        property->SetRawValue(Value::Of(value));
    else if (kind == Kind::Whole && std::isfinite(value))
        property->SetRawValue(Value::Of(ToNearest(value, *property->GetNestedType())));
}

String PropertiesHelper::GetText(const FoundProperty& property) {
    if (!property) return nullptr;
    const auto value = property->GetRawValue();
    return value.IsNull() ? String() : value.ToString();
}

Vector3 PropertiesHelper::GetVector(const FoundProperty& property) {
    if (const auto point = TryGet<Vector3>(property)) return *point;
    if (const auto point = TryGet<Vector2>(property)) return {point->x, point->y, 0};
    const auto node = NodeOf(property);
    return node ? node->Transform()->Position() : Vector3();
}

/// Sets a property that contains a vector. If it contains a node instead, moves the node.
void PropertiesHelper::SetVector(const FoundProperty& property, const Vector3& value) {
    if (auto* property3D = property.As<Property<Vector3>>())
        property3D->Set(value);
    else if (auto* property2D = property.As<Property<Vector2>>())
        property2D->Set({value.x, value.y});
    else if (const auto node = NodeOf(property))
        node->Transform()->SetPosition(value);
}

std::optional<int32_t> PropertiesHelper::TryGetIndex(const FoundProperty& property) {
    if (const auto index = TryGet<int32_t>(property)) return index;
    if (const auto flag = TryGet<bool>(property)) return *flag;
    return {};
}

int32_t PropertiesHelper::Compare(const FoundProperty& first, const FoundProperty& second) {
    const auto order = [](const auto& a, const auto& b) { return a < b ? -1 : a > b ? 1 : 0; };
    if (IsWhole(first) && IsWhole(second))
        return order(first->GetRawValue().To<int64_t>(), second->GetRawValue().To<int64_t>());
    return order(GetNumber(first), GetNumber(second));
}

}
