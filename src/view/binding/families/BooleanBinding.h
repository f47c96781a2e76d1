#pragma once

#include "view/binding/common/ChoiceBindings.h"

namespace vantrel {

/// A question to a property or list, answered by yes or no.
class BooleanQuestion {
public:
    VANTREL_NESTED_ENUM(CheckTypes, int32_t, Boolean = 0, EqualToReference = 1, GreaterThanReference = 2,
                        LessThanReference = 3, Empty = 4, EmptyList = 5, FlagsContainsReferenceStrict = 6,
                        FlagsContainsReferencePartly = 7)

    CheckTypes CheckType = CheckTypes::Boolean;
    /// What numbers are compared with. All whole numbers but the long ones are compared with its whole part.
    double Reference = 0;
    /// The answer when there is nothing to ask.
    bool DefaultValue = false;

    bool Ask(const FoundProperty& property, const Ref<IContextCollection>& list) const;

private:
    bool AskNumber(const FoundProperty& property) const;
};

/// Does one thing or the other: base of all that show, hide, enable or choose by a condition.
class BooleanBinding : public Binding, public BooleanQuestion {
    VANTREL_OBJECT(BooleanBinding)
    bool Invert = false;

    /// What the player switched in the view, for a flag of the context.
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

/// For components that ask for the answer themselves.
class BooleanValueProviderBinding : public BooleanBinding {
    VANTREL_OBJECT(BooleanValueProviderBinding)
    bool Value() const noexcept { return _value; }

protected:
    void ApplyNewValue(bool newValue) override { _value = newValue; }

private:
    bool _value = false;
};

/// Combines several questions. The first node is the root.
class TreeBooleanBaseBinding : public BaseBinding {
    VANTREL_OBJECT(TreeBooleanBaseBinding)
    class Question : public Object, public BooleanQuestion {
        VANTREL_OBJECT(Question)
        /// It combines others, by their places in the list; otherwise it asks itself.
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
    bool Answer(int32_t node, int32_t depth) const;
};

}
