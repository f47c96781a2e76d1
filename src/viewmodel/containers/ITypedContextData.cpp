/*
 * Creates the context that a data object asks for and fills it, or throws if no `Set` fits.
 */
#include "viewmodel/containers/ITypedContextData.h"

#include "base/text/Format.h"

namespace vantrel {

void ThrowNoSet(const TypeInfo& context, const TypeInfo& data) {
    throw InvalidOperationException(Format("Set method not found for {0} in {1}", data.Name(), context.Name()));
}

Ref<Context> ITypedContextData::MakeContext(const UserReadGuard* user) {
    const auto& type = RelatedContextType();
    const auto context = Ref<Object>::Adopt(type.create()).Cast<Context>();
    // If this throws, no context is returned, so `Refill` leaves out only this row.
    SetTo(*context, user);
    return context;
}

}
