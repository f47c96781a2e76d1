#include "model/payments/StoreRecords.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Product, Object,
    FIELD(Sku, "i"),
    FIELD(Type, "tp"),
    FIELD(Price, "p"),
    FIELD(FormattedPrice, "fp"),
    FIELD(Title, "t"),
    FIELD(Description, "d"),
    FIELD(PriceAmount, "pa"),
    FIELD(PriceCurrencyCode, "pc"))

VANTREL_TYPE(Purchase, Object,
    FIELD(ProductId, "productId"),
    FIELD(OrderId, "orderId"),
    FIELD(DeveloperPayload, "developerPayload"),
    FIELD(PurchaseTime, "purchaseTime"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"),
    FIELD(PackageName, "packageName"),
    FIELD(PurchaseState, "purchaseState"),
    FIELD(Token, "token"),
    FIELD(OriginalJson, "originalJson"),
    FIELD(Signature, "signature"))

VANTREL_TYPE(DeveloperPayload, Object,
    FIELD(BillingTxId, "t"),
    FIELD(UserSocialId, "i"),
    FIELD(IsChange, "u"))

}
