#pragma once

#include "extras/core/Properties.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// The part of `Collection` that doesn't depend on the type of the contexts.
class CollectionBase : public ContextListBase {
    VANTREL_OBJECT(CollectionBase)
    ReadonlyProperty<bool> HasItemsProperty;
    ReadonlyProperty<bool> HasSelectionProperty;
    ReadonlyProperty<bool> FirstItemSelectedProperty;
    ReadonlyProperty<bool> LastItemSelectedProperty;
    /// -1 if no item is selected.
    ReadonlyProperty<int32_t> SelectedIndexProperty;
    /// The selected item, for screens that also show it outside the list. The list never changes this member, so the
    /// screen must set it.
    Child<VariableContext<Context>> SelectedItem;

    int32_t SelectedIndex() const { return SelectedIndexProperty; }
    void SetSelectedIndex(int32_t index);

protected:
    void SetUp() override;
    void InsertItem(int32_t position, Ref<Context> item);
    void RemoveItem(int32_t position);

private:
    void UpdateDerivedProperties();
};

/// A list with a selected item. Unlike in a `ContextList`, a screen can insert and remove single contexts.
template <class TContext>
class Collection : public CollectionBase {
public:
    static constexpr TypeInfo ThisType = Holding<TContext>("Collection", CollectionBase::ThisType);

    Ref<TContext> operator[](int32_t index) const { return Ref<TContext>(static_cast<TContext*>(Item(index).Get())); }

    /// Fills the list with one context for each value, and calls `Set(value)` of each context. Contexts that are
    /// already in the list are used again.
    template <class Values>
    void Set(const Values& values) {
        this->template Fill<TContext>(values, [](TContext& item, const auto& data) { item.Set(data); });
    }
    template <class Values>
    void Set(const UserReadGuard& user, const Values& values) {
        this->template Fill<TContext>(values, [&](TContext& item, const auto& data) { item.Set(user, data); });
    }
    void Add(const Ref<TContext>& item) { InsertItem(Count(), item); }
    /// Inserts the item at this position. If the position is invalid, adds the item at the end.
    void Insert(int32_t position, const Ref<TContext>& item) { InsertItem(position, item); }
    void Remove(int32_t position) { RemoveItem(position); }
    /// Sorts the items. `comparison(a, b)` returns a negative number, 0 or a positive number, as `Compare` does.
    template <class Comparison>
    void Sort(const Comparison& comparison) {
        auto items = GetContexts().ToList();
        items.Sort([&](const Ref<Context>& a, const Ref<Context>& b) {
            return comparison(static_cast<TContext&>(*a), static_cast<TContext&>(*b));
        });
        Replace(items);
    }
    template <class Predicate>
    int32_t FindIndex(const Predicate& isWanted) const {
        for (int32_t i = 0; i < Count(); ++i)
            if (isWanted(*(*this)[i])) return i;
        return -1;
    }
};

}
