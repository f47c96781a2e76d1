#include "model/payments/StoreCatalog.h"

#include <tuple>

#include "base/Number.h"
#include "model/market/SubscriptionSettings.h"
#include "model/market/UserSubscriptionData.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/Products.h"
#include "model/payments/StoreRecords.h"
#include "model/player/Deposit.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

static void SetProposedPrice(SubscriptionDto& subscription) {
    if (subscription.Amounts.IsNullOrEmpty()) return;
    const auto& proposed = subscription.Amounts.First();
    subscription.Amount = proposed->Amount;
    subscription.Currency = proposed->Currency;
}

/// Replaces the products and subscriptions by those that the game server sells. Subscriptions are sorted by type and by
/// duration. Until the store has sent its prices, subscriptions have the prices that the server proposes.
void StoreCatalog::Set(const List<Ref<IapProduct>>& products,
                       const Dictionary<int32_t, Ref<SubscriptionDto>>& subscriptions) {
    _products = products ? products.Clone() : nullptr;
    List<Ref<SubscriptionDto>> sortedSubscriptions;
    if (subscriptions)
        sortedSubscriptions = subscriptions.Values().OrderBy(
            [](const auto& each) { return std::tuple(each->Type, each->PeriodInMonths); });
    if (sortedSubscriptions)
        for (const auto& each : sortedSubscriptions) SetProposedPrice(*each);
    const std::lock_guard lock(_lock);  // only protects `_subscriptions`
    _subscriptions = sortedSubscriptions;
}

void StoreCatalog::SetPrices(const List<Ref<Product>>& storeProducts) {
    const auto findInStore = [&](const String& id) {
        return storeProducts.FirstOrDefault([&](const auto& each) { return each->Sku == id; });
    };
    if (_products) {
        _products.RemoveAll([&](const auto& each) { return !findInStore(each->ProductId); });
        for (const auto& each : _products) {
            const auto product = findInStore(each->ProductId);
            each->ReferenceName = product->Title;
            each->Price = product->Price;
            each->PriceCurrencyCode = product->PriceCurrencyCode;
        }
    }
    const auto subscriptions = Subscriptions();
    if (!subscriptions) return;
    for (const auto& each : subscriptions) {
        const auto product = findInStore(each->BundleId);
        double millionths;
        if (!product || !TryParse(product->PriceAmount.ViewOrEmpty(), millionths)) continue;
        each->Amount = millionths / 1'000'000;
        each->Currency = product->PriceCurrencyCode;
        each->Price = product->Price;
    }
}

/// `ProductsVisibleSettings` says when cheap products are hidden: after at least `Count` products below `Value` US
/// dollars during the last `Period`. It also lists the types of devices.
List<Ref<IapProduct>> StoreCatalog::GetVisibleProducts(const UserReadGuard& user) const {
    if (!_products) return nullptr;
    const auto settings = Features()->ProductsVisible;
    bool areSmallPacksVisible = true;
    if (settings->DeviceTypes && settings->DeviceTypes.Contains(BillingHelper::DeviceType())) {
        const auto periodStart = user.RawGameData()->NormalizationTime - settings->Period;
        const auto& purchases = user.Stats().Deposits();
        const auto isRecentAndSmall = [&](const auto& each) {
            return each->Time > periodStart && each->Amount < settings->Value;
        };
        areSmallPacksVisible = (purchases ? purchases.Count(isRecentAndSmall) : 0) < settings->Count;
    }
    return _products.Where(
        [&](const auto& each) { return !each->IsHidden && (areSmallPacksVisible || each->Amount >= settings->Value); });
}

List<Ref<SubscriptionDto>> StoreCatalog::Subscriptions() const {
    const std::lock_guard lock(_lock);
    return _subscriptions;
}

Ref<SubscriptionDto> StoreCatalog::GetSubscription(int32_t id) const {
    const auto all = Subscriptions();
    return all ? all.FirstOrDefault([&](const auto& each) { return each->Id == id; }) : nullptr;
}

bool StoreCatalog::IsSubscription(const Purchase& purchase) const {
    const auto all = Subscriptions();
    return all && all.Any([&](const auto& each) { return each->BundleId == purchase.ProductId; });
}

List<String> StoreCatalog::StoreIds() const {
    auto ids = List<String>::New();
    if (_products) ids.AddRange(_products.Select(&IapProduct::ProductId));
    if (const auto all = Subscriptions()) ids.AddRange(all.Select(&SubscriptionDto::BundleId));
    return ids;
}

}
