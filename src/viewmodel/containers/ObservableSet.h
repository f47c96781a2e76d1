#pragma once

#include "base/Dictionary.h"
#include "model/map/MapId.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// The part of `ObservableSet` that doesn't depend on the type of the contexts.
class ObservableSetBase : public Context {
    VANTREL_OBJECT(ObservableSetBase)
    using Batch = const List<Ref<Context>>&;

    /// Raised after `Set` with the added and the removed contexts. If a new thing takes over the context of a removed
    /// one, this context isn't passed, because its view stays.
    Notice<Batch, Batch> Changed;

    int32_t Count() const noexcept { return _items.Count(); }
    List<Ref<Context>> GetContexts() const;
    void Clear() { Reconcile({}, nullptr, nullptr); }

protected:
    /// Makes the set contain one context for each key. `make` creates a context, and `set(context, index)` fills it
    /// with the data of the key at this index. Ignores repeated keys.
    void Reconcile(const std::vector<MapId>& keys, const Func<Ref<Context>()>& make,
                   const Action<Context&, size_t>& set);
    void EnableChildren() override;
    void DisableChildren() override;

private:
    Dictionary<MapId, Ref<Context>> _items = Dictionary<MapId, Ref<Context>>::New();
    List<Ref<Context>> _cache = List<Ref<Context>>::New();  // disabled contexts that can be used again
};

/// Contexts for many things that appear and disappear, such as the objects on the map. Each thing has a key and keeps
/// its context as long as it exists. New things reuse the contexts of things that have disappeared.
///
///     Child<ObservableSet<GlobalMapSectorContext, UserNote>> Sectors;    // has Set(const Ref<const UserNote>&)
template <class TContext, class TValue>
class ObservableSet : public ObservableSetBase {
public:
    static constexpr TypeInfo ThisType = Holding<TContext>("ObservableSet", ObservableSetBase::ThisType);

    template <class Values>
    void Set(const Values& values) {
        std::vector<MapId> keys;
        if (!values.IsNull())
            for (const auto& value : values) keys.push_back(value->GetMapId());
        Reconcile(keys, [] { return Ref<Context>(New<TContext>()); }, [&values](Context& context, size_t place) {
            static_cast<TContext&>(context).Set(values[static_cast<int32_t>(place)]);
        });
    }
    /// Returns a context for which `isWanted` returns true. Returns null if there is none.
    template <class Predicate>
    Ref<TContext> Find(const Predicate& isWanted) const {
        for (const auto& context : GetContexts())
            if (isWanted(static_cast<TContext&>(*context))) return Ref<TContext>(static_cast<TContext*>(context.Get()));
        return nullptr;
    }
};

}
