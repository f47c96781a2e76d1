#pragma once

#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class Product;
class Purchase;
struct PaymentError;

/// Receives the answers of the store, on the main thread. Lists can be null.
class IPaymentEventsProcessor : public Interface {
public:
    virtual void OnInitCompleteSuccess() = 0;
    virtual void OnInitFailed(const PaymentError& error) = 0;
    virtual void OnStoreProductsLoadSuccess(const List<Ref<Product>>& products) = 0;
    virtual void OnStorePurchasesLoadSuccess(const List<Ref<Purchase>>& purchases) = 0;
    virtual void OnStoreLoadFailed(const PaymentError& error) = 0;
    virtual void OnPurchasesSuccess(const List<Ref<Purchase>>& purchases) = 0;
    virtual void OnPurchaseFailed(const PaymentError& error) = 0;
    virtual void OnConsumeSuccess() = 0;
    virtual void OnConsumeFailed(const PaymentError& error) = 0;
    virtual void OnErrorOccurred(const PaymentError& error) = 0;
};

/// The device's store. `CanMakePurchases` and `GetReceipt` return their result at once. The results of the other
/// functions go to the `IPaymentEventsProcessor` later. All functions throw if a call to the device fails.
class IPaymentsPlugin : public Interface {
public:
    /// Call this once. The plugin holds only a weak reference to the processor.
    virtual void Initialize(const Ref<IPaymentEventsProcessor>& processor) = 0;
    virtual bool CanMakePurchases() = 0;
    virtual void LoadStore(const List<String>& productIdentifiers) = 0;
    virtual void PurchaseItem(const String& productId, const String& payload, const String& hash) = 0;
    virtual void PurchaseSubscription(const String& productId, const String& payload, const String& hash) = 0;
    virtual void UpdateSubscription(const String& productId, const String& oldProductId, const String& payload,
                                    const String& hash) = 0;
    virtual void ConsumeItem(const String& productId) = 0;
    /// Returns the common receipt of all purchases, or null if each purchase has its own receipt.
    virtual String GetReceipt() = 0;
    virtual void UpdateReceipt() = 0;
};

class PaymentsPlugin {
public:
    /// Creates the plugin for the store of this machine. Returns null if the machine has no store.
    static Ref<IPaymentsPlugin> Create();
};

}
