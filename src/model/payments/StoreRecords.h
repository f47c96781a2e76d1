#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/Exception.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

// What the device's store tells of products and purchases.

class Product : public Object {
    VANTREL_OBJECT(Product)
    String Sku;
    String Type;
    String Price;  // as it is shown
    String FormatedPrice;
    String Title;
    String Description;
    String PriceAmount;  // in millionths
    String PriceCurrencyCode;
};

class Purchase : public Object {
    VANTREL_OBJECT(Purchase)
    String ProductId;
    /// Names the purchase everywhere, in any letter case.
    String OrderId;
    String DeveloperPayload;
    int64_t PurchaseTime = 0;
    String PriceAmount;  // in millionths
    String PriceCurrencyCode;
    String PackageName;
    int32_t PurchaseState = 0;
    String Token;
    String OriginalJson;
    String Signature;  // of the original JSON, by the store

    /// The same for all that name this purchase.
    String OrderKey() const { return String(OrderId.ViewOrEmpty()).ToLower(); }
};

/// Travels with a purchase through the store, as JSON, and tells the billing service what it is for.
class DeveloperPayload : public Object {
    VANTREL_OBJECT(DeveloperPayload)
    String BillingTxId;
    String UserSocialId;
    /// Of a subscription: whether it takes the place of the current one.
    std::optional<bool> IsChange;

    DeveloperPayload() noexcept = default;
    DeveloperPayload(String billingTxId, String userSocialId)
        : BillingTxId(std::move(billingTxId)), UserSocialId(std::move(userSocialId)) {}
    DeveloperPayload(String billingTxId, bool isChange) : BillingTxId(std::move(billingTxId)), IsChange(isChange) {}
};

/// The same numbers as in `ErrorCode`.
VANTREL_ENUM(EPaymentErrorCode, int32_t, InAppPurchaseError = -1000, InAppUserCanceled = -1001,
             InAppItemAlreadyOwned = -1002, InAppHasNotMyPayments = -1003, InAppInitFailed = -1004,
             InAppBillingUnavailable = -1005, InAppInventoryLoadFailed = -1006, InAppConsumeFailed = -1007,
             InAppEmptyProducts = -1008, InAppValidationFailed = -1009)

struct PaymentError {
    EPaymentErrorCode Code = EPaymentErrorCode::InAppPurchaseError;
    String Message;
    ExceptionRef Exception;
};

}
