#include "view/binding/BooleanBinding.h"

#include <cmath>

#include "base/Register.h"
#include "base/ScopedFlag.h"
#include "view/binding/PropertiesHelper.h"
#include "viewmodel/containers/IContextCollection.h"

namespace vantrel {

VANTREL_TYPE(BooleanBinding, Binding,
    FIELD(CheckType), FIELD(Reference), FIELD(DefaultValue), FIELD(Invert), METHOD(ApplyInputValue))
VANTREL_TYPE(TreeBooleanBaseBinding::Question, Object,
    FIELD(IsComplexNode), FIELD(OrOperation), FIELD(ChildNodes), FIELD(CheckType), FIELD(Path), FIELD(Reference),
    FIELD(DefaultValue), FIELD(Invert))
VANTREL_TYPE(TreeBooleanBaseBinding, BaseBinding, FIELD(Nodes))

/// Checks the condition for a property or a list, for example whether a number is greater than `Reference`. Returns
/// `DefaultValue` if the property has the wrong type.
bool BooleanQuestion::Evaluate(const FoundProperty& property, const Ref<IContextCollection>& list) const {
    if (CheckType == CheckTypes::EmptyList) return list ? list->Count() == 0 : DefaultValue;
    if (!property) return DefaultValue;
    if (CheckType == CheckTypes::Boolean) return PropertiesHelper::TryGet<bool>(property).value_or(DefaultValue);
    if (CheckType == CheckTypes::Empty)
        return PropertiesHelper::IsText(property) ? String::IsNullOrEmpty(PropertiesHelper::GetText(property))
                                                  : DefaultValue;
    return PropertiesHelper::IsNumeric(property) ? EvaluateNumber(property) : DefaultValue;
}

/// Compares a number with `Reference`, or checks its bits.
bool BooleanQuestion::EvaluateNumber(const FoundProperty& property) const {
    const double value = PropertiesHelper::GetNumber(property);
    const bool isWhole = PropertiesHelper::IsWhole(property);
    const bool isLong = property->GetNestedType()->kind == TypeKind::Int64;
    // An `int32_t` or an enumeration is compared with the whole part of `Reference`, for example with 2 instead of 2.5.
    // An `int64_t` or a real number is compared with 2.5.
    const double reference = isWhole && !isLong ? std::trunc(Reference) : Reference;
    const auto bits = ToInt64(value), referenceBits = ToInt64(reference);
    switch (CheckType) {
    // Allow for rounding errors.
    case CheckTypes::EqualToReference: return std::abs(value - reference) < 0.0001;
    case CheckTypes::GreaterThanReference: return value > reference;
    case CheckTypes::LessThanReference: return value < reference;
    case CheckTypes::FlagsContainsReferenceStrict:
        return isWhole ? (bits & referenceBits) == referenceBits : DefaultValue;
    case CheckTypes::FlagsContainsReferencePartly: return isWhole ? (bits & referenceBits) != 0 : DefaultValue;
    default: return DefaultValue;
    }
}

void BooleanBinding::Bind() {
    if (CheckType == CheckTypes::EmptyList)
        _collection = FollowList(Path);
    else
        _property = Follow(Path);
}

void BooleanBinding::Unbind() {
    _property = {};
    _collection = nullptr;
}

void BooleanBinding::OnChange() {
    if (_ignoreValueChange) return;
    ApplyNewValue(Evaluate(_property, _collection) != Invert);
    Binding::OnChange();
}

void BooleanBinding::ApplyInputValue(bool inputValue) {
    auto* flag = CheckType == CheckTypes::Boolean ? _property.As<BoolProperty>() : nullptr;
    if (!flag) return;
    // The view already shows this value, so ignore the change of the property.
    const ScopedFlag ignoring(_ignoreValueChange);
    flag->Set(inputValue != Invert);
}

void TreeBooleanBaseBinding::RegisterPaths() {
    for (const auto& node : Nodes)
        if (!node->IsComplexNode) RegisterPath(node->Path);
}

/// Finds the properties and lists that the conditions check.
void TreeBooleanBaseBinding::Bind() {
    for (const auto& node : Nodes) {
        // A complex node only combines the results of other nodes, so it has no path.
        if (node->IsComplexNode) continue;
        if (node->CheckType != BooleanQuestion::CheckTypes::EmptyList)
            node->property = Follow(node->Path);
        else
            node->collection = FollowList(node->Path);
    }
}

void TreeBooleanBaseBinding::Unbind() {
    if (!Nodes) return;
    for (const auto& node : Nodes) {
        node->property = {};
        node->collection = nullptr;
    }
}

/// Evaluates the node with this index. A complex node combines the results of its children with "and" or "or".
bool TreeBooleanBaseBinding::EvaluateNode(int32_t index, int32_t depth) const {
    if (depth > Nodes.Count()) throw InvalidOperationException("The questions go in circles");
    const auto& node = *Nodes[index];
    if (!node.IsComplexNode) return node.Evaluate(node.property, node.collection) != node.Invert;
    const auto isTrue = [&](int32_t child) { return EvaluateNode(child, depth + 1); };
    const auto children = node.ChildNodes ? node.ChildNodes : List<int32_t>::New();
    return (node.OrOperation ? children.Any(isTrue) : children.All(isTrue)) != node.Invert;
}

void TreeBooleanBaseBinding::OnChange() {
    if (!Nodes || Nodes.Count() == 0) return;
    ApplyNewValue(EvaluateNode(0, 0));
    BaseBinding::OnChange();
}

}
