#include "model/payments/ConsumeQueue.h"

#include "core/MainThread.h"
#include "model/payments/StoreRecords.h"

namespace vantrel {

/// "Consume" means that the store forgets the purchase, so that the player can buy the product again. Purchases without
/// an order id can't be compared, so they are always added.
bool ConsumeQueue::Add(const Ref<Purchase>& purchase) {
    {  // release the lock before other code is called
        const std::lock_guard lock(_lock);
        if (!String::IsNullOrEmpty(purchase->OrderId) && !_orders.Add(purchase->OrderKey())) return false;
        _waiting.Add(purchase);
    }
    NextOnMainThread();
    return true;
}

bool ConsumeQueue::Has(const Purchase& purchase) const {
    const std::lock_guard lock(_lock);
    return _orders.Contains(purchase.OrderKey());
}

void ConsumeQueue::NextOnMainThread() {
    MainThread::DispatchOrEnqueue("ConsumeQueue.Next", {this, &ConsumeQueue::Next});
}

/// Asks the store to consume the next purchase in the queue. NextOnMainThread() calls this function on the main thread.
/// The store handles only one purchase at a time, so this function does nothing until the store has answered.
void ConsumeQueue::Next() {
    if (_isBusy) return;
    {  // release the lock before other code is called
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
    NextOnMainThread();
}

/// Continues with the next purchase in the queue.
Ref<Purchase> ConsumeQueue::OnFailed() {
    const auto failedPurchase = _current;
    _current = nullptr;
    _isBusy = false;
    if (failedPurchase) {  // without this, Add() would refuse the purchase when the caller tries again
        const std::lock_guard lock(_lock);
        _orders.Remove(failedPurchase->OrderKey());
    }
    NextOnMainThread();
    return failedPurchase;
}

}
