#pragma once

#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class Product;
class Purchase;
struct PaymentError;

/// Hears what the store tells, on the main thread. A list is absent when nothing in it could be read.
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

/// The device's store. All but `CanMakePurchases` and `GetReceipt` is answered later, to the processor. Calls throw
/// when the device's side fails.
class IPaymentsPlugin : public Interface {
public:
    /// Once; the processor isn't kept.
    virtual void Initialize(const Ref<IPaymentEventsProcessor>& processor) = 0;
    virtual bool CanMakePurchases() = 0;
    virtual void LoadStore(const List<String>& productIdentifiers) = 0;
    virtual void PurchaseItem(const String& productId, const String& payload, const String& hash) = 0;
    virtual void PurchaseSubscription(const String& productId, const String& payload, const String& hash) = 0;
    virtual void UpdateSubscription(const String& productId, const String& oldProductId, const String& payload,
                                    const String& hash) = 0;
    virtual void ConsumeItem(const String& productId) = 0;
    /// Absent where purchases have receipts of their own.
    virtual String GetReceipt() = 0;
    virtual void UpdateReceipt() = 0;
};

class PaymentsPlugin {
public:
    /// Absent on a machine without a store.
    static Ref<IPaymentsPlugin> Create();
};

}
