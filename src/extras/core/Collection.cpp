/*
 * Keeps the selection flags of a list in step with its items and edits single items. The flags are
 * computed again when the items change and when an index is set. Insertions and removals change a
 * copy of the list and hand it to `Replace`; they leave the selected index as it is.
 */
#include "extras/core/Collection.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(CollectionBase, ContextListBase,
    FIELD(HasItemsProperty), FIELD(HasSelectionProperty), FIELD(FirstItemSelectedProperty),
    FIELD(LastItemSelectedProperty), FIELD(SelectedIndexProperty), FIELD(SelectedItem))

void CollectionBase::SetUp() { OnItemsChanged().Subscribe({this, &CollectionBase::UpdateDerivedProperties}); }

void CollectionBase::SetSelectedIndex(int32_t index) {
    SelectedIndexProperty.InternalSetValue(index);
    UpdateDerivedProperties();
}

/// Updates the properties that depend on the number of items and on the selected one.
void CollectionBase::UpdateDerivedProperties() {
    const int32_t index = SelectedIndex();
    // The index can lie outside the list, for example 3 with only 3 items. Then all three
    // selection flags are false.
    const bool isSelected = index >= 0 && index < Count();
    HasItemsProperty.InternalSetValue(Count() > 0);
    HasSelectionProperty.InternalSetValue(isSelected);
    FirstItemSelectedProperty.InternalSetValue(isSelected && index == 0);
    LastItemSelectedProperty.InternalSetValue(isSelected && index == Count() - 1);
}

void CollectionBase::InsertItem(int32_t position, Ref<Context> item) {
    auto items = GetContexts().ToList();
    // An invalid position means the end of the list.
    items.Insert(position < 0 || position > items.Count() ? items.Count() : position, std::move(item));
    Replace(items);
}

void CollectionBase::RemoveItem(int32_t position) {
    auto items = GetContexts().ToList();
    // Unlike in InsertItem(), an invalid position changes nothing.
    if (position < 0 || position >= items.Count()) return;
    items.RemoveAt(position);
    Replace(items);
}

}
