#include "viewmodel/containers/ObservableSet.h"

#include "base/Register.h"
#include "core/Guarded.h"

namespace vantrel {

static constinit Logger Log("ObservableSet");

VANTREL_TYPE(ObservableSetBase, Context)

List<Ref<Context>> ObservableSetBase::GetContexts() const {
    auto contexts = List<Ref<Context>>::New();
    for (const auto& [key, context] : _items) contexts.Add(context);
    return contexts;
}

/// Makes the set contain one context for each key. Contexts whose keys still exist stay, so that their views don't
/// change. New keys take over the contexts of removed ones, because creating a context and its view takes long.
void ObservableSetBase::Reconcile(const std::vector<MapId>& keys, const Func<Ref<Context>()>& make,
                                  const Action<Context&, size_t>& set) {
    auto oldItems = _items;  // the old contexts whose keys haven't appeared yet
    auto items = Dictionary<MapId, Ref<Context>>::New();
    auto added = List<Ref<Context>>::New(), removed = List<Ref<Context>>::New();
    // Makes a context show the item at index `i`. If `set` throws, the item is left out and the function returns false.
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
    std::vector<size_t> newIndices;
    for (size_t i = 0; i < keys.size(); ++i) {
        // Ignore a key that has appeared before.
        if (items.ContainsKey(keys[i])) continue;
        const auto context = oldItems.GetValueOrDefault(keys[i]);
        // For a new key, `context` is null. The second loop below finds or creates a context for it.
        items.Set(keys[i], context);
        if (context) {
            if (fill(context, i)) oldItems.Remove(keys[i]);
        } else {
            newIndices.push_back(i);
        }
    }
    for (const auto& [key, context] : oldItems) removed.Add(context);
    for (const size_t index : newIndices) {
        const bool reusesRemoved = removed.Count() > 0;
        // Prefer a context whose key was removed by this call. Its view is still on the screen and only needs to show
        // the new item. Otherwise use a context from `_cache`, whose view is already hidden.
        auto& reusable = reusesRemoved ? removed : _cache;
        Ref<Context> context;
        if (reusable.Count() > 0) {
            context = reusable.Last();
            reusable.RemoveAt(reusable.Count() - 1);
        } else {
            context = make();
        }
        // If `fill` fails, another item can use the context. If it succeeds, `Changed` must report the context as
        // added, so that it gets a view. A context that was removed by this call still has one.
        if (!fill(context, index))
            reusable.Add(context);
        else if (!reusesRemoved)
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
