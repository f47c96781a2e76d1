#pragma once

#include <atomic>
#include <mutex>

#include "base/Action.h"
#include "base/HashSet.h"
#include "base/List.h"

namespace vantrel {

class Purchase;

/// Asks the store to consume completed purchases, one after the other. "Consume" means that the store forgets the
/// purchase, so that the player can buy the product again. The request to the store names only the product. If a
/// purchase were consumed twice, the second request could therefore consume the player's next purchase of this product.
/// So the queue accepts each purchase only once.
class ConsumeQueue : public Object {
public:
    /// `consume` sends a purchase to the store, on the main thread. After each call, either OnConsumed() or OnFailed()
    /// must be called once.
    explicit ConsumeQueue(Action<const Ref<Purchase>&> consume) : _consume(std::move(consume)) {}

    /// Adds a purchase that the store should consume. Returns false if it was added before. Thread-safe.
    bool Add(const Ref<Purchase>& purchase);
    /// Returns true if the purchase was consumed or is in the queue.
    bool Has(const Purchase& purchase) const;
    bool IsBusy() const noexcept { return _isBusy; }

    // Call these when the store has answered.

    void OnConsumed();
    /// Call this if the store has failed to consume the current purchase. Returns the purchase, which can be added
    /// again, or null if there was none.
    Ref<Purchase> OnFailed();

private:
    void NextOnMainThread();
    void Next();

    const Action<const Ref<Purchase>&> _consume;
    Ref<Purchase> _current;
    std::atomic<bool> _isBusy = false;
    mutable std::mutex _lock;  // protects the fields below; don't call other code while it is held
    List<Ref<Purchase>> _waiting = List<Ref<Purchase>>::New();
    HashSet<String> _orders = HashSet<String>::New();
};

}
