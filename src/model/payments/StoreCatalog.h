#pragma once

#include <mutex>

#include "base/Dictionary.h"
#include "base/List.h"

namespace vantrel {

class IapProduct;
class Product;
class Purchase;
class SubscriptionDto;
class UserReadGuard;

/// The products for sale. The list comes from the game server, the prices come from the store. Products can be used
/// only on the main thread. The functions for subscriptions are thread-safe.
class StoreCatalog {
public:
    /// Replaces the products and subscriptions by those that the game server sells. Both parameters can be null.
    void Set(const List<Ref<IapProduct>>& products, const Dictionary<int32_t, Ref<SubscriptionDto>>& subscriptions);
    /// Sets the prices and removes products that the store doesn't have. A subscription that the store doesn't have
    /// keeps its old price.
    void SetPrices(const List<Ref<Product>>& storeProducts);

    /// Returns the products for sale, or null before the sign-in.
    const List<Ref<IapProduct>>& Products() const noexcept { return _products; }
    /// Returns the products that this player can see. On some types of devices, small packs are hidden from players who
    /// have recently bought several of them. Returns null before the sign-in.
    List<Ref<IapProduct>> GetVisibleProducts(const UserReadGuard& user) const;
    /// Returns the subscriptions, sorted by type and duration. Returns null if there are none.
    List<Ref<SubscriptionDto>> Subscriptions() const;
    Ref<SubscriptionDto> GetSubscription(int32_t id) const;
    bool IsSubscription(const Purchase& purchase) const;
    List<String> StoreIds() const;

private:
    List<Ref<IapProduct>> _products;
    mutable std::mutex _lock;
    List<Ref<SubscriptionDto>> _subscriptions;
};

}
