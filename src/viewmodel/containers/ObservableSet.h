#pragma once

#include "base/Dictionary.h"
#include "model/map/MapId.h"
#include "viewmodel/Context.h"

namespace vantrel {

/// See `ObservableSet`.
class ObservableSetBase : public Context {
    VANTREL_OBJECT(ObservableSetBase)
    using Batch = const List<Ref<Context>>&;

    /// What has come, and what has gone.
    Notice<Batch, Batch> Changed;

    int32_t Count() const noexcept { return _items.Count(); }
    List<Ref<Context>> GetContexts() const;
    void Clear() { Reconcile({}, nullptr, nullptr); }

protected:
    /// For each key in turn `set` fills the context that it gets, with the key's place. A key that comes twice counts
    /// once.
    void Reconcile(const std::vector<MapId>& keys, const Func<Ref<Context>()>& make,
                   const Action<Context&, size_t>& set);
    void EnableChildren() override;
    void DisableChildren() override;

private:
    Dictionary<MapId, Ref<Context>> _items = Dictionary<MapId, Ref<Context>>::New();
    List<Ref<Context>> _cache = List<Ref<Context>>::New();  // disabled, to be used again
};

/// A context for each of a crowd that comes and goes, known by its key. Those that stay keep theirs; what is new takes
/// over the context of something that has gone, if there is one.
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
    /// Null when there is none.
    template <class Predicate>
    Ref<TContext> Find(const Predicate& isWanted) const {
        for (const auto& context : GetContexts())
            if (isWanted(static_cast<TContext&>(*context))) return Ref<TContext>(static_cast<TContext*>(context.Get()));
        return nullptr;
    }
};

}
