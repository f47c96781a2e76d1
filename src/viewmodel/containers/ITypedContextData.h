#pragma once

#include "viewmodel/Context.h"

namespace vantrel {

class UserReadGuard;

/// Data that knows which type of context shows it. One list can therefore show different types of data. Name the
/// context in the source file of the data:
///
///     class GoldRewardData : public Implements<Object, ITypedContextData> { VANTREL_SHOWN ... };
///     VANTREL_SHOWN_BY(GoldRewardData, GoldRewardContext)
///
/// The context needs `void Set(const Ref<GoldRewardData>& data)` or `void Set(const UserReadGuard& user, const
/// Ref<GoldRewardData>& data)`, or both.
class ITypedContextData : public Interface {
public:
    virtual const TypeInfo& RelatedContextType() const = 0;
    /// Makes the context show this data. `user` gives access to the player's state. It is null if the screen has called
    /// `Set(values)` of the list instead of `Set(user, values)`.
    virtual void SetTo(Context& context, const UserReadGuard* user) = 0;

    Ref<Context> MakeContext(const UserReadGuard* user);
};

/// Declares the functions of `ITypedContextData`. Put this into the body of the data's class. `VANTREL_SHOWN_BY` in the
/// source file defines these functions.
#define VANTREL_SHOWN                                             \
public:                                                           \
    const ::vantrel::TypeInfo& RelatedContextType() const override; \
    void SetTo(::vantrel::Context& context, const ::vantrel::UserReadGuard* user) override;

#define VANTREL_SHOWN_BY(Data, TheContext)                                                              \
    const ::vantrel::TypeInfo& Data::RelatedContextType() const { return TheContext::ThisType; }        \
    void Data::SetTo(::vantrel::Context& context, const ::vantrel::UserReadGuard* user) {               \
        ::vantrel::SetContextTo(static_cast<TheContext&>(context), ::vantrel::Ref(this), user);         \
    }

[[noreturn]] void ThrowNoSet(const TypeInfo& context, const TypeInfo& data);
/// Makes a context show the data. Calls `context.Set(*user, data)` if the context has this function and `user` isn't
/// null. Otherwise calls `context.Set(data)`, or throws if the context has no such function.
template <class TContext, class TData>
void SetContextTo(TContext& context, const Ref<TData>& data, const UserReadGuard* user) {
    if constexpr (requires { context.Set(*user, data); }) {
        if (user) return context.Set(*user, data);
    }
    if constexpr (requires { context.Set(data); })
        context.Set(data);
    else
        ThrowNoSet(TContext::ThisType, data->GetType());
}

}
