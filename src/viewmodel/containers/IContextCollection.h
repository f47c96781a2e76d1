#pragma once

#include "viewmodel/VariableContext.h"

namespace vantrel {

/// A list of contexts, for example of the rows of a screen. Bindings use this interface, so they work with each class
/// of lists.
class IContextCollection : public Interface {
public:
    virtual int32_t Count() const = 0;
    /// Returns the item with this index. Returns null if the index is invalid.
    virtual Ref<Context> Item(int32_t index) const = 0;
    /// Raised after every change.
    virtual Notice<>& OnItemsChanged() = 0;
    /// Returns an object that always holds the current item at this index. If the path of a binding contains an index,
    /// such as "Rows.[3].Name", this object updates the binding when another item gets this index.
    virtual Ref<VariableContextBase> GetItemPlaceholder(int32_t index) = 0;
};

}
