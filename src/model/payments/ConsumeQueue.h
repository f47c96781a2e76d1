#pragma once

#include <atomic>
#include <mutex>

#include "base/Action.h"
#include "base/HashSet.h"
#include "base/List.h"

namespace vantrel {

class Purchase;

/// Tells the store of purchases that are over, one after the other and each only once: the store consumes by product,
/// so a second time it would take the next purchase of the same one.
class ConsumeQueue : public Object {
public:
    /// `consume` asks the store, on the main thread. One answer of the store follows, below.
    explicit ConsumeQueue(Action<const Ref<Purchase>&> consume) : _consume(std::move(consume)) {}

    /// False for one that it had before. From any thread.
    bool Add(const Ref<Purchase>& purchase);
    /// Whether the store has let it go, or soon will.
    bool Has(const Purchase& purchase) const;
    bool IsBusy() const noexcept { return _isBusy; }

    // The store's answers.

    void OnConsumed();
    /// Gives the one that the store still has; null for none. It can be added again.
    Ref<Purchase> OnFailed();

private:
    void GoOn();
    void Next();

    const Action<const Ref<Purchase>&> _consume;
    Ref<Purchase> _current;
    std::atomic<bool> _isBusy = false;
    mutable std::mutex _lock;  // over what follows; nothing is called under it
    List<Ref<Purchase>> _waiting = List<Ref<Purchase>>::New();
    HashSet<String> _orders = HashSet<String>::New();
};

}
