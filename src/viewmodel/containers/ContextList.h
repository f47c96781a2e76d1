#pragma once

#include "base/Dictionary.h"
#include "viewmodel/containers/IContextCollection.h"
#include "viewmodel/containers/ITypedContextData.h"

namespace vantrel {

/// See `ContextList`.
class ContextListBase : public Implements<Context, IContextCollection> {
    VANTREL_OBJECT(ContextListBase)
    using Batch = const List<Ref<Context>>&;

    IntProperty CountProperty;
    // Of each change first what was added, then what stayed and was filled anew, then what was removed.
    Notice<Batch> Added, Updated, Removed;

    int32_t Count() const override { return _list.Count(); }
    Ref<Context> Item(int32_t index) const override;
    Notice<>& OnItemsChanged() override { return _onItemsChanged; }
    Ref<VariableContextBase> GetItemPlaceholder(int32_t index) override;
    /// As the screen shows them.
    const List<Ref<Context>>& GetContexts() const noexcept { return _list; }
    void Clear();

protected:
    using Comparison = Func<int32_t(const Ref<Context>&, const Ref<Context>&)>;

    /// One filling of the list, from its first item on. What isn't finished, because something threw, takes back what it
    /// added.
    class Filling {
    public:
        explicit Filling(ContextListBase& list, bool append = false);
        ~Filling();
        Filling(const Filling&) = delete;
        Filling& operator=(const Filling&) = delete;

        /// False while another filling of the same list runs, which this one would disturb.
        explicit operator bool() const noexcept { return _runs; }
        /// What stands at the next place, or a spare one, or nothing.
        Ref<Context> Next(const TypeInfo& type);
        /// Of exactly this type, or nothing.
        Ref<Context> TakeSpare(const TypeInfo& type);
        /// Puts it at the next place.
        void Place(Ref<Context> context);
        void Finish(bool countFirst = false);

    private:
        ContextListBase& _list;
        const bool _runs;
        int32_t _next;
        const int32_t _had;
        List<Ref<Context>> _added, _updated;
    };

    /// With a way of its own to fill a context, `update(item, data)`, and to make one.
    template <class TItem, class Datas, class Update, class Make = Ref<TItem> (*)()>
    void Fill(const Datas& datas, bool append, Update update, Make make = &New<TItem>) {
        Filling filling(*this, append);
        if (!filling) return;
        if constexpr (requires { datas.IsNull(); }) {
            if (datas.IsNull()) return append ? void() : filling.Finish();
        }
        for (const auto& data : datas) {
            auto context = filling.Next(TItem::ThisType);
            auto item = context.template As<TItem>();
            if (!item) {
                if (context) WarnOfKinds();
                item = make();
            }
            update(*item, data);
            filling.Place(std::move(item));
        }
        filling.Finish();
    }

    void SetOrder(Comparison comparison) noexcept { _comparison = std::move(comparison); }
    void Refill(const List<Ref<ITypedContextData>>& datas, const UserReadGuard* user);
    /// These contexts themselves, from the first place on. What goes isn't used again.
    void Replace(const List<Ref<Context>>& contexts);
    static void WarnOfKinds();

    void EnableChildren() override;
    void DisableChildren() override;

private:
    void Tell(const Notice<Batch>& notice, Batch contexts);
    void Remove(const List<Ref<Context>>& contexts);
    void ShowPlaces();

    List<Ref<Context>> _list = List<Ref<Context>>::New();
    List<Ref<Context>> _cache = List<Ref<Context>>::New();  // removed ones, disabled, the next to come back last
    Dictionary<int32_t, Ref<VariableContextBase>> _placeholders;
    Notice<> _onItemsChanged;
    Comparison _comparison;
    bool _running = false;
};

/// The rows of a screen: one context for each item of a sequence, filled anew with every refresh. Contexts are kept and
/// used again, by their places.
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
