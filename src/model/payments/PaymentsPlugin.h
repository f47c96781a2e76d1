#pragma once

#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class Product;
class Purchase;
struct PaymentError;

/// Receives the answers of the store, on the main thread. An empty list can be passed as null.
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
    /// Connects to the store. Call this once. The caller must keep a reference to the processor, because the plugin
    /// doesn't keep it alive.
    virtual void Initialize(const Ref<IPaymentEventsProcessor>& processor) = 0;
    virtual bool CanMakePurchases() = 0;
    virtual void LoadStore(const List<String>& productIdentifiers) = 0;
    virtual void PurchaseItem(const String& productId, const String& payload, const String& hash) = 0;
    virtual void PurchaseSubscription(const String& productId, const String& payload, const String& hash) = 0;
    virtual void UpdateSubscription(const String& productId, const String& oldProductId, const String& payload,
                                    const String& hash) = 0;
    virtual void ConsumeItem(const String& productId) = 0;
    /// Returns Apple's receipt, which proves all purchases of the player. Returns null on Android, where each purchase
    /// has its own signature instead.
    virtual String GetReceipt() = 0;
    virtual void UpdateReceipt() = 0;
};

class PaymentsPlugin {
public:
    /// Creates the plugin for the store of this machine. Returns null if the machine has no store.
    static Ref<IPaymentsPlugin> Create();
};

}
