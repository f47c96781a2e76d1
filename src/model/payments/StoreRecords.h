#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/Exception.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

// Data that the device's store sends about products and purchases.

class Product : public Object {
    VANTREL_OBJECT(Product)
    String Sku;
    String Type;
    String Price;  // formatted for display
    String FormattedPrice;
    String Title;
    String Description;
    String PriceAmount;  // in millionths of the currency unit
    String PriceCurrencyCode;
};

class Purchase : public Object {
    VANTREL_OBJECT(Purchase)
    String ProductId;
    /// Identifies the purchase. Compare it without regard to upper and lower case, for example with OrderKey().
    String OrderId;
    String DeveloperPayload;
    int64_t PurchaseTime = 0;
    String PriceAmount;  // in millionths of the currency unit
    String PriceCurrencyCode;
    String PackageName;
    int32_t PurchaseState = 0;
    String Token;
    String OriginalJson;
    String Signature;  // the store's signature of `OriginalJson`

    /// Returns the order id in lower case.
    String OrderKey() const { return String(OrderId.ViewOrEmpty()).ToLower(); }
};

/// Data that the store keeps with a purchase, as JSON. It tells the billing service what the purchase is for.
class DeveloperPayload : public Object {
    VANTREL_OBJECT(DeveloperPayload)
    String BillingTxId;
    String UserSocialId;
    /// For subscriptions: true if the purchase replaces the current subscription by another one.
    std::optional<bool> IsChange;

    DeveloperPayload() noexcept = default;
    DeveloperPayload(String billingTxId, String userSocialId)
        : BillingTxId(std::move(billingTxId)), UserSocialId(std::move(userSocialId)) {}
    DeveloperPayload(String billingTxId, bool isChange) : BillingTxId(std::move(billingTxId)), IsChange(isChange) {}
};

/// Errors of the device's store. The values are the same as in `ErrorCode`.
VANTREL_ENUM(EPaymentErrorCode, int32_t, InAppPurchaseError = -1000, InAppUserCancelled = -1001,
             InAppItemAlreadyOwned = -1002, InAppHasNotMyPayments = -1003, InAppInitFailed = -1004,
             InAppBillingUnavailable = -1005, InAppInventoryLoadFailed = -1006, InAppConsumeFailed = -1007,
             InAppEmptyProducts = -1008, InAppValidationFailed = -1009)

struct PaymentError {
    EPaymentErrorCode Code = EPaymentErrorCode::InAppPurchaseError;
    String Message;
    ExceptionRef Exception;
};

}
