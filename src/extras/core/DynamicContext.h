#pragma once

#include "viewmodel/Context.h"
#include "viewmodel/VariableContext.h"
#include "viewmodel/containers/ITypedContextData.h"

namespace vantrel {

class UserReadGuard;

/// Holds the context for a data object, for example for the selected reward. `SetValue` creates a new context for
/// another data object. The class of the data object decides which class of context shows it, see `ITypedContextData`.
class DynamicContextBase : public VariableContextBase {
public:
    void SetValue(const UserReadGuard& user, const Ref<ITypedContextData>& value);
};

template <class T>
class DynamicContext : public DynamicContextBase {
public:
    static constexpr TypeInfo ThisType = Holding<T>("DynamicContext", VariableContextBase::ThisType);

    Ref<T> Value() const { return Ref<T>(static_cast<T*>(BaseValue().Get())); }
};

}
