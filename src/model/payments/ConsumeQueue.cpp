#include "model/payments/ConsumeQueue.h"

#include "core/MainThread.h"
#include "model/payments/StoreRecords.h"

namespace vantrel {

/// Adds a purchase that the store should consume. Returns false if it was added before.
bool ConsumeQueue::Add(const Ref<Purchase>& purchase) {
    {
        const std::lock_guard lock(_lock);
        if (!String::IsNullOrEmpty(purchase->OrderId) && !_orders.Add(purchase->OrderKey())) return false;
        _waiting.Add(purchase);
    }
    GoOn();
    return true;
}

bool ConsumeQueue::Has(const Purchase& purchase) const {
    const std::lock_guard lock(_lock);
    return _orders.Contains(purchase.OrderKey());
}

void ConsumeQueue::GoOn() { MainThread::DispatchOrEnqueue("ConsumeQueue.Next", {this, &ConsumeQueue::Next}); }

/// Asks the store to consume the next purchase, after the player has received it. The store handles only one at a time.
void ConsumeQueue::Next() {
    if (_isBusy) return;
    {
        const std::lock_guard lock(_lock);
        if (_waiting.Count() == 0) return;
        _current = _waiting.First();
        _waiting.RemoveAt(0);
    }
    _isBusy = true;
    _consume(Ref(_current));
}

void ConsumeQueue::OnConsumed() {
    _current = nullptr;
    _isBusy = false;
    GoOn();
}

/// Continues with the next purchase after the store has failed to consume one. Returns the failed purchase, which can
/// be added again.
Ref<Purchase> ConsumeQueue::OnFailed() {
    const auto purchase = _current;
    _current = nullptr;
    _isBusy = false;
    if (purchase) {
        const std::lock_guard lock(_lock);
        _orders.Remove(purchase->OrderKey());
    }
    GoOn();
    return purchase;
}

}
