#pragma once

#include "viewmodel/VariableContext.h"

namespace vantrel {

/// Any list of contexts, as bindings see it.
class IContextCollection : public Interface {
public:
    virtual int32_t Count() const = 0;
    /// Absent outside of the list.
    virtual Ref<Context> Item(int32_t index) const = 0;
    /// After any change.
    virtual Notice<>& OnItemsChanged() = 0;
    /// For paths that name an item by its place: always has what stands there at present.
    virtual Ref<VariableContextBase> GetItemPlaceholder(int32_t index) = 0;
};

}
