/*
 * Adds edits of single items and a selection to a list of contexts. The base class works with
 * plain `Context` references and holds the properties for the selection, while the template adds
 * the typed access and the selected item itself.
 */
#pragma once

#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// See `Collection`.
class CollectionBase : public ContextListBase {
    VANTREL_OBJECT(CollectionBase)
    ReadonlyProperty<bool> HasItemsProperty;
    ReadonlyProperty<bool> HasSelectionProperty;
    ReadonlyProperty<bool> FirstItemSelectedProperty;
    ReadonlyProperty<bool> LastItemSelectedProperty;
    /// -1 for none.
    ReadonlyProperty<int32_t> SelectedIndexProperty;

    int32_t SelectedIndex() const { return SelectedIndexProperty; }
    void SetSelectedIndex(int32_t index);

protected:
    void SetUp() override;
    void InsertItem(int32_t position, Ref<Context> item);
    void RemoveItem(int32_t position);

private:
    void Derive();
};

/// A list that a screen also edits item by item, with a selected one.
template <class TContext>
class Collection : public CollectionBase {
public:
    static constexpr TypeInfo ThisType = Holding<TContext>("Collection", CollectionBase::ThisType);

    Child<VariableContext<TContext>> SelectedItem;

    // The cast isn't checked. It relies on `Set`, `Add` and `Insert` putting only `TContext` items
    // into the list.
    Ref<TContext> operator[](int32_t index) const { return Ref<TContext>(static_cast<TContext*>(Item(index).Get())); }

    /// A context for each value, filled by its `Set`; those that are there are used again.
    template <class Datas>
    void Set(const Datas& datas) {
        this->template Fill<TContext>(datas, false, [](TContext& item, const auto& data) { item.Set(data); });
    }
    // For items whose `Set` also needs the user's data. `TContext` must have only the form of
    // `Set` that is really called, because unused templates aren't instantiated.
    template <class Datas>
    void Set(const UserReadGuard& user, const Datas& datas) {
        this->template Fill<TContext>(datas, false, [&](TContext& item, const auto& data) { item.Set(user, data); });
    }
    // The position after the last item appends: with three items, the new one gets index 3.
    void Add(const Ref<TContext>& item) { InsertItem(Count(), item); }
    void Insert(int32_t position, const Ref<TContext>& item) { InsertItem(position, item); }
    void Remove(int32_t position) { RemoveItem(position); }
    // Returns the first match, or -1. The predicate gets a reference, so the items it visits
    // mustn't be null.
    template <class Predicate>
    int32_t FindIndex(const Predicate& isWanted) const {
        for (int32_t i = 0; i < Count(); ++i)
            if (isWanted(*(*this)[i])) return i;
        return -1;
    }
};

}
