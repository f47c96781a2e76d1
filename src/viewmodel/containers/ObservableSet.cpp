#include "viewmodel/containers/ObservableSet.h"

#include "base/Register.h"
#include "core/Guarded.h"

namespace vantrel {

static constinit Logger Log("ObservableSet");

VANTREL_TYPE(ObservableSetBase, Context, "Assets.Core.ViewModel.Containers.ObservableSetBase")

List<Ref<Context>> ObservableSetBase::GetContexts() const {
    auto contexts = List<Ref<Context>>::New();
    for (const auto& [key, context] : _items) contexts.Add(context);
    return contexts;
}

void ObservableSetBase::Reconcile(const std::vector<MapId>& keys, const Func<Ref<Context>()>& make,
                                  const Action<Context&, size_t>& set) {
    auto left = _items;  // the old contexts whose keys haven't appeared yet
    auto items = Dictionary<MapId, Ref<Context>>::New();
    auto added = List<Ref<Context>>::New(), removed = List<Ref<Context>>::New();
    // If `set` throws, the item is left out.
    const auto fill = [&](const Ref<Context>& context, size_t i) {
        bool isFilled = false;
        Guarded(Log, "An item was left out", [&] {
            set(*context, i);
            isFilled = true;
        });
        if (isFilled)
            items.Set(keys[i], context);
        else
            items.Remove(keys[i]);
        return isFilled;
    };
    std::vector<size_t> fresh;
    for (size_t i = 0; i < keys.size(); ++i) {
        if (items.ContainsKey(keys[i])) continue;
        const auto context = left.GetValueOrDefault(keys[i]);
        items.Set(keys[i], context);
        if (context) {
            if (fill(context, i)) left.Remove(keys[i]);
        } else {
            fresh.push_back(i);
        }
    }
    for (const auto& [key, context] : left) removed.Add(context);
    for (const size_t place : fresh) {
        const bool takesOver = removed.Count() > 0;
        auto& from = takesOver ? removed : _cache;
        Ref<Context> context;
        if (from.Count() > 0) {
            context = from.Last();
            from.RemoveAt(from.Count() - 1);
        } else {
            context = make();
        }
        if (!fill(context, place))
            from.Add(context);
        else if (!takesOver)
            added.Add(context);
    }
    _items = items;
    if (Enabled())
        for (const auto& context : added) context->Enable();
    if (added.Count() > 0 || removed.Count() > 0) Changed.Raise(added, removed);
    for (const auto& context : removed) {
        context->Disable();
        _cache.Add(context);
    }
}

void ObservableSetBase::EnableChildren() {
    for (const auto& context : GetContexts()) context->Enable();
}

void ObservableSetBase::DisableChildren() {
    for (const auto& context : GetContexts()) context->Disable();
}

}
