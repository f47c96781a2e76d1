#pragma once

#include <unordered_map>
#include <vector>

#include "base/Dictionary.h"
#include "viewmodel/containers/IContextCollection.h"
#include "viewmodel/containers/ITypedContextData.h"
#include "viewmodel/containers/RowKey.h"

namespace vantrel {

/// See `ContextList`.
class ContextListBase : public Implements<Context, IContextCollection> {
    VANTREL_OBJECT(ContextListBase)
    using Batch = const List<Ref<Context>>&;

    IntProperty CountProperty;
    // Of each change first what stands at new places, then at those that were there, then what stood at places that
    // have gone.
    Notice<Batch> Added, Updated, Removed;

    int32_t Count() const override { return _list.Count(); }
    Ref<Context> Item(int32_t index) const override;
    Notice<>& OnItemsChanged() override { return _onItemsChanged; }
    Ref<VariableContextBase> GetItemPlaceholder(int32_t index) override;
    /// As the screen shows them.
    const List<Ref<Context>>& GetContexts() const noexcept { return _list; }
    void Clear() { Show({}, List<Ref<Context>>::New(), std::vector(_rows)); }

protected:
    using Comparison = Func<int32_t(const Ref<Context>&, const Ref<Context>&)>;

    struct Row {
        Ref<vantrel::Context> Context;
        RowKey Key;
    };

    /// One filling of the list. Until it is finished the list stays as it was.
    class Filling {
    public:
        explicit Filling(ContextListBase& list, bool append = false);
        ~Filling();
        Filling(const Filling&) = delete;
        Filling& operator=(const Filling&) = delete;

        /// False while another filling of the same list runs, which this one would disturb.
        explicit operator bool() const noexcept { return _runs; }
        /// The context that showed this item before, or, for an item without a key, what stood at its place; else
        /// nothing.
        Ref<Context> Take(const RowKey& key, const Func<bool(const Context&)>& fits);
        void Place(Ref<Context> context, RowKey key);
        void Finish();

    private:
        /// Not taken yet and fitting.
        Ref<Context> TakeAt(size_t index, const RowKey& key, const Func<bool(const Context&)>& fits);

        ContextListBase& _list;
        const bool _runs;
        std::vector<Row> _rows, _before;
        std::unordered_multimap<RowKey, size_t, RowKey::Hash> _places;  // of those before, once they have moved
    };

    /// With a way of its own to fill a context, `update(item, data)`, and to make one. An item that fails is left out.
    template <class TItem, class Datas, class Update, class Make = Ref<TItem> (*)()>
    void Fill(const Datas& datas, bool append, Update update, Make make = &New<TItem>) {
        Filling filling(*this, append);
        if (!filling) return;
        if constexpr (requires { datas.IsNull(); }) {
            if (datas.IsNull()) return append ? void() : filling.Finish();
        }
        for (const auto& data : datas) {
            GuardRow([&] {
                auto key = RowKey::Of<TItem>(data);
                auto item = filling.Take(key, [](const Context& row) { return row.GetType().Is(TItem::ThisType); })
                                .template As<TItem>();
                if (!item) item = make();
                update(*item, data);
                filling.Place(std::move(item), std::move(key));
            });
        }
        filling.Finish();
    }

    void SetOrder(Comparison comparison) noexcept { _comparison = std::move(comparison); }
    void Refill(const List<Ref<ITypedContextData>>& datas, const UserReadGuard* user);
    /// These contexts themselves.
    void Replace(const List<Ref<Context>>& contexts);
    void GuardRow(const Action<>& fill);

    void EnableChildren() override;
    void DisableChildren() override;

private:
    void Show(std::vector<Row> rows, List<Ref<Context>> contexts, const std::vector<Row>& gone);
    void ShowPlaces();

    List<Ref<Context>> _list = List<Ref<Context>>::New();
    std::vector<Row> _rows;  // the same in the order in which they were filled
    Dictionary<int32_t, Ref<VariableContextBase>> _placeholders;
    Notice<> _onItemsChanged;
    Comparison _comparison;
    bool _running = false;
    String _failure;  // of the last row that was left out
};

/// The rows of a screen: one context for each item of a sequence, filled anew with every refresh. A context stays with
/// its item, which it knows by its `Id`, or as the row's `static KeyOf(data)` tells; another item gets a new one. Items
/// without either are known by their places.
///
///     Child<ContextList<QuestRowContext>> Rows;      // QuestRowContext has Set(const Ref<Quest>& quest)
///     Rows->Set(user.Quests().GetActive());
///
/// With the player's state, `Rows->Set(user, quests)` calls `Set(user, quest)` of each. A null sequence empties the
/// list. What is filled from within its own filling stays as it is.
template <class TContext>
class ContextList : public ContextListBase {
public:
    static constexpr TypeInfo ThisType = Holding<TContext>("ContextList", ContextListBase::ThisType);

    using ContextListBase::Fill;

    Ref<TContext> operator[](int32_t index) const { return Ref<TContext>(static_cast<TContext*>(Item(index).Get())); }

    template <class TItem = TContext, class Datas>
    void Set(const Datas& datas) {
        Fill<TItem>(datas, false, [](TItem& item, const auto& data) { item.Set(data); });
    }
    template <class TItem = TContext, class Datas>
    void Set(const UserReadGuard& user, const Datas& datas) {
        Fill<TItem>(datas, false, [&](TItem& item, const auto& data) { item.Set(user, data); });
    }
    /// Behind those that are there, which stay as they are.
    template <class TItem = TContext, class Datas>
    void Add(const Datas& datas) {
        Fill<TItem>(datas, true, [](TItem& item, const auto& data) { item.Set(data); });
    }
    template <class TItem = TContext, class Datas>
    void Add(const UserReadGuard& user, const Datas& datas) {
        Fill<TItem>(datas, true, [&](TItem& item, const auto& data) { item.Set(user, data); });
    }
    /// The order in which the screen shows them: `before(a, b)` as `Compare` gives it. Null: that of the sequence.
    void SetComparer(Func<int32_t(const TContext&, const TContext&)> comparison) {
        if (!comparison) return ResetComparer();
        SetOrder([comparison = std::move(comparison)](const Ref<Context>& a, const Ref<Context>& b) {
            return comparison(static_cast<TContext&>(*a), static_cast<TContext&>(*b));
        });
    }
    void ResetComparer() noexcept { SetOrder(nullptr); }
};

/// Rows of many kinds: each record names the context that shows it, see `ITypedContextData`.
template <class TContext>
class DynamicContextList : public ContextListBase {
public:
    static constexpr TypeInfo ThisType = Holding<TContext>("DynamicContextList", ContextListBase::ThisType);

    Ref<TContext> operator[](int32_t index) const { return Ref<TContext>(static_cast<TContext*>(Item(index).Get())); }

    template <class Datas>
    void Set(const Datas& datas) {
        Refill(Typed(datas), nullptr);
    }
    template <class Datas>
    void Set(const UserReadGuard& user, const Datas& datas) {
        Refill(Typed(datas), &user);
    }

private:
    template <class Datas>
    static List<Ref<ITypedContextData>> Typed(const Datas& datas) {
        if constexpr (requires { datas.IsNull(); }) {
            if (datas.IsNull()) return nullptr;
        }
        auto typed = List<Ref<ITypedContextData>>::New();
        for (const auto& data : datas) typed.Add(data);
        return typed;
    }
};

}
