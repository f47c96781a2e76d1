#pragma once

#include <unordered_map>
#include <vector>

#include "base/Dictionary.h"
#include "viewmodel/containers/IContextCollection.h"
#include "viewmodel/containers/ITypedContextData.h"
#include "viewmodel/containers/RowKey.h"

namespace vantrel {

/// The part of `ContextList` that doesn't depend on the type of the contexts.
class ContextListBase : public Implements<Context, IContextCollection> {
    VANTREL_OBJECT(ContextListBase)
    using Batch = const List<Ref<Context>>&;

    IntProperty CountProperty;
    // Raised in this order after each change. Each index has its own view, which stays when the item at this index is
    // replaced. So a new item at an existing index counts as updated. For example, if five items replace three,
    // `Updated` passes the first three and `Added` passes the last two. If two items replace three, `Updated` passes
    // these two and `Removed` passes the old third item.
    Notice<Batch> Added, Updated, Removed;

    int32_t Count() const override { return _list.Count(); }
    Ref<Context> Item(int32_t index) const override;
    Notice<>& OnItemsChanged() override { return _onItemsChanged; }
    Ref<VariableContextBase> GetItemPlaceholder(int32_t index) override;
    /// The contexts in the order in which the screen shows them.
    const List<Ref<Context>>& GetContexts() const noexcept { return _list; }
    void Clear() { Show({}, List<Ref<Context>>::New(), std::vector(_rows)); }

protected:
    using Comparison = Func<int32_t(const Ref<Context>&, const Ref<Context>&)>;

    struct Row {
        Ref<vantrel::Context> Context;
        RowKey Key;
    };

    /// Collects the new rows of the list. The list changes only when `Finish` is called.
    class Filling {
    public:
        explicit Filling(ContextListBase& list, bool append = false);
        ~Filling();
        Filling(const Filling&) = delete;
        Filling& operator=(const Filling&) = delete;

        /// False if the list is already being filled, for example because the `Set` of a row tries to fill the list
        /// again. Then the caller must return without changing the list.
        explicit operator bool() const noexcept { return _canFill; }
        /// Returns the context that already shows the item with this key, so that the item can keep it. For an item
        /// without a key, returns the context at the same index. Returns null if there is none, or if `fits` returns
        /// false because the context has the wrong type.
        Ref<Context> FindOldContext(const RowKey& key, const Func<bool(const Context&)>& fits);
        void Add(Ref<Context> context, RowKey key);
        void Finish();

    private:
        /// Returns the old context at this index, so that a new row can use it. Returns null if another new row already
        /// uses this context, if its key is different, or if `fits` returns false.
        Ref<Context> TakeOldContextAt(size_t index, const RowKey& key, const Func<bool(const Context&)>& fits);

        ContextListBase& _list;
        const bool _canFill;
        std::vector<Row> _rows, _oldRows;
        /// Finds the index of an old row by its key. Filled only when an item is no longer at its old index.
        std::unordered_multimap<RowKey, size_t, RowKey::Hash> _oldIndices;
    };

    /// Fills the list with one context for each item. `make` creates a context, and `update(item, data)` makes it show
    /// its data. If one of them throws for an item, only this item is left out.
    template <class TItem, class Values, class Update, class Make = Ref<TItem> (*)()>
    void Fill(const Values& values, Update update, Make make = &New<TItem>) {
        Filling filling(*this);
        AddRows<TItem>(filling, values, update, make);
    }
    /// Like `Fill`, but keeps the existing rows and adds the new ones at the end.
    template <class TItem, class Values, class Update>
    void Append(const Values& values, Update update) {
        if (!values) return;
        Filling filling(*this, /*append=*/true);
        AddRows<TItem>(filling, values, update, &New<TItem>);
    }

    void SetOrder(Comparison comparison) noexcept { _comparison = std::move(comparison); }
    void Refill(const List<Ref<ITypedContextData>>& values, const UserReadGuard* user);
    /// Puts these contexts into the list instead of creating new ones.
    void Replace(const List<Ref<Context>>& contexts);
    void FillRow(const Action<>& fill);

    void EnableChildren() override;
    void DisableChildren() override;

private:
    template <class TItem, class Values, class Update, class Make>
    void AddRows(Filling& filling, const Values& values, Update update, Make make) {
        if (!filling) return;
        if constexpr (requires { values.IsNull(); }) {
            if (values.IsNull()) return filling.Finish();  // there are no items, so the list becomes empty
        }
        for (const auto& data : values) {
            FillRow([&] {
                auto key = RowKey::Of<TItem>(data);
                auto item =
                    filling.FindOldContext(key, [](const Context& row) { return row.GetType().Is(TItem::ThisType); })
                        .template As<TItem>();
                if (!item) item = make();
                update(*item, data);
                filling.Add(std::move(item), std::move(key));
            });
        }
        filling.Finish();
    }
    void Show(std::vector<Row> rows, List<Ref<Context>> contexts, const std::vector<Row>& removedRows);
    void UpdatePlaceholders();

    List<Ref<Context>> _list = List<Ref<Context>>::New();
    std::vector<Row> _rows;  // the contexts in the order in which they were added, before sorting
    Dictionary<int32_t, Ref<VariableContextBase>> _placeholders;
    Notice<> _onItemsChanged;
    Comparison _comparison;
    bool _isFilling = false;
    String _failure;  // the error of the last row that was left out
};

/// The rows of a screen. The list creates one context for each item and fills all contexts again at each refresh. An
/// item keeps its context as long as it is in the list. Items are recognized by their `Id` or by `static KeyOf(data)`
/// of the row. Items that have neither are recognized by their index.
///
///     Child<ContextList<QuestRowContext>> Rows;      // QuestRowContext has Set(const Ref<Quest>& quest)
///     Rows->Set(user.Quests().GetActive());
///
/// `Rows->Set(user, quests)` calls `Set(user, quest)` of each row instead, so that the rows can read the player's
/// state. A null sequence empties the list. While the list is being filled, further calls of `Set` do nothing, for
/// example a call by one of its rows.
template <class TContext>
class ContextList : public ContextListBase {
public:
    static constexpr TypeInfo ThisType = Holding<TContext>("ContextList", ContextListBase::ThisType);

    using ContextListBase::Fill;

    Ref<TContext> operator[](int32_t index) const { return Ref<TContext>(static_cast<TContext*>(Item(index).Get())); }

    template <class TItem = TContext, class Values>
    void Set(const Values& values) {
        Fill<TItem>(values, [](TItem& item, const auto& data) { item.Set(data); });
    }
    template <class TItem = TContext, class Values>
    void Set(const UserReadGuard& user, const Values& values) {
        Fill<TItem>(values, [&](TItem& item, const auto& data) { item.Set(user, data); });
    }
    /// Adds rows at the end. The existing rows don't change.
    template <class TItem = TContext, class Values>
    void Add(const Values& values) {
        Append<TItem>(values, [](TItem& item, const auto& data) { item.Set(data); });
    }
    template <class TItem = TContext, class Values>
    void Add(const UserReadGuard& user, const Values& values) {
        Append<TItem>(values, [&](TItem& item, const auto& data) { item.Set(user, data); });
    }
    /// Sets the order in which the next `Set` sorts the rows. `comparison(a, b)` returns a negative number if `a` comes
    /// first, a positive number if `b` comes first, or 0. If `comparison` is null, the rows have the order of the
    /// items.
    void SetComparer(Func<int32_t(const TContext&, const TContext&)> comparison) {
        if (!comparison) return ResetComparer();
        SetOrder([comparison = std::move(comparison)](const Ref<Context>& a, const Ref<Context>& b) {
            return comparison(static_cast<TContext&>(*a), static_cast<TContext&>(*b));
        });
    }
    void ResetComparer() noexcept { SetOrder(nullptr); }
};

/// A list with rows of different types. Each data object decides which context shows it, see `ITypedContextData`.
template <class TContext>
class DynamicContextList : public ContextListBase {
public:
    static constexpr TypeInfo ThisType = Holding<TContext>("DynamicContextList", ContextListBase::ThisType);

    Ref<TContext> operator[](int32_t index) const { return Ref<TContext>(static_cast<TContext*>(Item(index).Get())); }

    template <class Values>
    void Set(const Values& values) {
        Refill(Typed(values), nullptr);
    }
    template <class Values>
    void Set(const UserReadGuard& user, const Values& values) {
        Refill(Typed(values), &user);
    }

private:
    /// Converts `values` to a list of `ITypedContextData`, because `Refill` accepts only this type. Returns null if
    /// `values` is null.
    template <class Values>
    static List<Ref<ITypedContextData>> Typed(const Values& values) {
        if constexpr (requires { values.IsNull(); }) {
            if (values.IsNull()) return nullptr;
        }
        auto typed = List<Ref<ITypedContextData>>::New();
        for (const auto& data : values) typed.Add(data);
        return typed;
    }
};

}
