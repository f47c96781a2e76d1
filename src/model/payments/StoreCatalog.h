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

/// What is sold for real money: as the game server lists it, with the names and prices of the store. Products are for
/// the main thread, subscriptions for any.
class StoreCatalog {
public:
    /// Either may be absent.
    void Set(const List<Ref<IapProduct>>& products, const Dictionary<int32_t, Ref<SubscriptionDto>>& subscriptions);
    /// Drops the products that the store doesn't know.
    void TakePrices(const List<Ref<Product>>& ofStore);

    /// Absent before the sign-in.
    const List<Ref<IapProduct>>& Products() const noexcept { return _products; }
    /// What the player gets to see of them: who bought small packs lately may not be offered those any more.
    List<Ref<IapProduct>> GetVisibleProducts(const UserReadGuard& user) const;
    /// Best last; absent when there are none.
    List<Ref<SubscriptionDto>> Subscriptions() const;
    Ref<SubscriptionDto> GetSubscription(int32_t id) const;
    bool IsSubscription(const Purchase& purchase) const;
    /// Of both, as the store names them.
    List<String> StoreIds() const;

private:
    List<Ref<IapProduct>> _products;
    mutable std::mutex _lock;
    List<Ref<SubscriptionDto>> _subscriptions;
};

}
