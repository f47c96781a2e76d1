#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

/// The part of `VariableContext` that doesn't depend on the type of the context.
class VariableContextBase : public Context {
    VANTREL_OBJECT(VariableContextBase)
    Notice<> OnChange;

    const Ref<Context>& BaseValue() const noexcept { return _value; }
    /// Sets the context to null without calling bindings or subscribers, so the screen keeps showing the old values. If
    /// `disableContext` is true, also disables the old context.
    void Reset(bool disableContext);

    void AddCrossBinding(const Link<IBinding>& binding) { _crossBindings.Add(binding); }
    void RemoveBindingCrossBinding(const Link<IBinding>& binding) { _crossBindings.Remove(binding); }
    void ClearBindingCrossBindings() noexcept { _crossBindings.Clear(); }

protected:
    VariableContextBase() = default;
    explicit VariableContextBase(Ref<Context> value) : _value(std::move(value)) {}
    void SetBaseValue(Ref<Context> value);
    void EnableChildren() override;
    void DisableChildren() override;

private:
    Ref<Context> _value;
    CrossBindings _crossBindings;
};

/// Holds a context that can be replaced: `Child<VariableContext<GeneralContext>> Selected;`. Paths of bindings lead
/// through this object as if it were the context itself. Both are enabled and disabled together.
template <class T>
class VariableContext : public VariableContextBase {
public:
    static constexpr TypeInfo ThisType = Holding<T>("VariableContext", VariableContextBase::ThisType);

    VariableContext() = default;
    explicit VariableContext(Ref<T> value) : VariableContextBase(std::move(value)) {}

    Ref<T> Value() const { return Ref<T>(static_cast<T*>(BaseValue().Get())); }
    void SetValue(const Ref<T>& value) { SetBaseValue(value); }
};

}
