/*
 * Shows a data object through the context it makes itself; null gives no context.
 */
#include "extras/core/DynamicContext.h"

namespace vantrel {

void DynamicContextBase::SetValue(const UserReadGuard& user, const Ref<ITypedContextData>& value) {
    SetBaseValue(value ? value->MakeContext(&user) : nullptr);
}

}
