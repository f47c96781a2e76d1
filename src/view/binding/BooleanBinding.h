#pragma once

#include "view/binding/BaseBinding.h"

namespace vantrel {

/// A condition that checks a property or a list.
class BooleanQuestion {
public:
    VANTREL_NESTED_ENUM(CheckTypes, int32_t, Boolean = 0, EqualToReference = 1, GreaterThanReference = 2,
                        LessThanReference = 3, Empty = 4, EmptyList = 5, FlagsContainsReferenceStrict = 6,
                        FlagsContainsReferencePartly = 7)

    CheckTypes CheckType = CheckTypes::Boolean;
    /// The number that the property is compared with. If the property is an `int32_t` or an enumeration, the fraction
    /// of `Reference` is ignored.
    double Reference = 0;
    /// The result if the property or the list doesn't exist or has the wrong type.
    bool DefaultValue = false;

    bool Evaluate(const FoundProperty& property, const Ref<IContextCollection>& list) const;

private:
    bool EvaluateNumber(const FoundProperty& property) const;
};

/// The base class of bindings that depend on a condition, for example to show or hide something.
class BooleanBinding : public Binding, public BooleanQuestion {
    VANTREL_OBJECT(BooleanBinding)
    bool Invert = false;

    /// Call this when the player has switched a toggle in the view. Copies the new value to the property if that is a
    /// `bool`.
    void ApplyInputValue(bool inputValue);

protected:
    virtual void ApplyNewValue(bool newValue) = 0;

    void Bind() override;
    void Unbind() override;
    void OnChange() override;

private:

    FoundProperty _property;
    Ref<IContextCollection> _collection;
    bool _ignoreValueChange = false;
};

/// Combines several conditions with "and" or "or". The first item of `Nodes` is the root.
class TreeBooleanBaseBinding : public BaseBinding {
    VANTREL_OBJECT(TreeBooleanBaseBinding)
    class Question : public Object, public BooleanQuestion {
        VANTREL_OBJECT(Question)
        /// If true, this item combines the items in `ChildNodes`, which are indices. Otherwise it checks the property
        /// at `Path`.
        bool IsComplexNode = true;
        bool OrOperation = false;
        List<int32_t> ChildNodes;
        BindingPath Path;
        bool Invert = false;

        FoundProperty property;
        Ref<IContextCollection> collection;
    };
    List<Ref<Question>> Nodes;

protected:
    virtual void ApplyNewValue(bool newValue) = 0;

    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void OnChange() override;

private:
    bool EvaluateNode(int32_t node, int32_t depth) const;
};

}
