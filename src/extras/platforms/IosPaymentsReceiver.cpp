/*
 * Translates the messages of the store plugin into calls to `Processor`. Lists of products and
 * purchases go through `ParseAndReport`, JSON errors go through `ToError`, and the other messages
 * are forwarded directly. `Processor` is a weak reference, so this object doesn't keep the
 * processor alive; it is locked anew for each message.
 */
#include "extras/platforms/IosPaymentsReceiver.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/LogManager.h"
#include "json/JsonMain.h"
#include "model/payments/StoreRecords.h"

namespace vantrel {

VANTREL_TYPE(IosPaymentsReceiver, Object,
    METHOD(OnInitCompleteSuccess),
    METHOD(OnProductsLoadSuccess),
    METHOD(OnPurchasesLoadSuccess),
    METHOD(OnInventoryLoadFailed),
    METHOD(OnPurchaseSuccess),
    METHOD(OnPurchaseFailed),
    METHOD(OnUserCancelPurchase),
    METHOD(OnConsumeSuccess),
    METHOD(OnErrorOccurred))

namespace {

constinit Logger Log("PaymentsIosReceiver");

class ProductsResponse : public Object {
    VANTREL_OBJECT(ProductsResponse)
    List<Ref<Product>> Products;
};
VANTREL_TYPE(ProductsResponse, Object,
    FIELD(Products, "pd"))

class PurchasesResponse : public Object {
    VANTREL_OBJECT(PurchasesResponse)
    List<Ref<Purchase>> Purchases;
};
VANTREL_TYPE(PurchasesResponse, Object,
    FIELD(Purchases, "pr"))

class IosErrorResponse : public Object {
    VANTREL_OBJECT(IosErrorResponse)
    int32_t Code = 0;
    int32_t InternalCode = 0;
    String Message;
};
// The keys are easy to mix up: `Code` has the key "i" and `InternalCode` has "c". `Code` selects
// the case in `ToError`, while `InternalCode` only appears in the text for the log and the
// exception.
VANTREL_TYPE(IosErrorResponse, Object,
    FIELD(Code, "i"),
    FIELD(InternalCode, "c"),
    FIELD(Message, "m"))

/// Parses the store's answer, a JSON object of type T. Its member `items` is a list of products or purchases. Passes
/// the list to `onSuccess`. If the answer can't be parsed, calls `onFailed` with `code`, because the shop would wait
/// forever otherwise.
template <class T, class Items>
void ParseAndReport(const Ref<IPaymentEventsProcessor>& processor, const String& json, Items T::*items,
                    void (IPaymentEventsProcessor::*onSuccess)(const Items&),
                    void (IPaymentEventsProcessor::*onFailed)(const PaymentError&), EPaymentErrorCode code) {
    // Declared before the `try` so that `onSuccess` can run outside it. An exception thrown by the
    // processor is therefore not reported as an unreadable answer. If parsing gives null,
    // `onSuccess` still runs, with a null list.
    Ref<T> response;
    try {
        response = JsonMain::FromJsonStr<T>(json);
    } catch (...) {
        const auto e = ExceptionRef::Current();
        Log.Error("An answer of the store can't be read", e);
        return (processor.Get()->*onFailed)({code, e->Message(), e});
    }
    (processor.Get()->*onSuccess)(response ? response.Get()->*items : nullptr);
}

/// Converts an error of Apple's store into one that the game can show to the player. Unexpected errors are logged.
PaymentError ToError(const String& json) {
    using enum EPaymentErrorCode;
    if (String::IsNullOrEmpty(json)) {
        Log.Error("PaymentsIosReceiver: empty responce");
        return {InAppPurchaseError, "", nullptr};
    }
    Ref<IosErrorResponse> response;
    try {
        response = JsonMain::FromJsonStr<IosErrorResponse>(json);
    } catch (...) {
        Log.Error("The store's error can't be read", ExceptionRef::Current());
    }
    // An unreadable error becomes one with code 0, which matches no case below and so ends as a
    // general `InAppPurchaseError`.
    if (!response) response = New<IosErrorResponse>();
    const auto& message = response->Message;
    constexpr int32_t EmptyProducts = 1, AlreadyOwned = 2, Cancelled = 3;  // error codes of the plugin
    switch (response->Code) {
    case EmptyProducts: return {InAppEmptyProducts, message, nullptr};
    case AlreadyOwned: return {InAppItemAlreadyOwned, message, nullptr};
    case Cancelled: return {InAppUserCancelled, message, nullptr};
    default: break;
    }
    // For the internal code 42 and the message "x", the text has the lines "Code = 42" and
    // "Message = x". A null message is replaced only in this text; the returned error is given the
    // original message.
    const auto text = Format("Code = {0}\nMessage = {1}", response->InternalCode,
                             message.IsNull() ? String("empty message") : message);
    Log.Error("PaymentsIosReceiver: " + text);
    return {InAppPurchaseError, message, ExceptionRef::Of(Exception(text))};
}

}

void IosPaymentsReceiver::OnInitCompleteSuccess() { Processor.Lock()->OnInitCompleteSuccess(); }

void IosPaymentsReceiver::OnProductsLoadSuccess(const String& json) {
    ParseAndReport(Processor.Lock(), json, &ProductsResponse::Products,
                   &IPaymentEventsProcessor::OnStoreProductsLoadSuccess, &IPaymentEventsProcessor::OnStoreLoadFailed,
                   EPaymentErrorCode::InAppInventoryLoadFailed);
}

void IosPaymentsReceiver::OnPurchasesLoadSuccess(const String& json) {
    ParseAndReport(Processor.Lock(), json, &PurchasesResponse::Purchases,
                   &IPaymentEventsProcessor::OnStorePurchasesLoadSuccess, &IPaymentEventsProcessor::OnStoreLoadFailed,
                   EPaymentErrorCode::InAppInventoryLoadFailed);
}

void IosPaymentsReceiver::OnInventoryLoadFailed(const String& message) {
    // This message is passed on as it is, without parsing, unlike the JSON that the other failure
    // methods receive.
    Processor.Lock()->OnStoreLoadFailed({EPaymentErrorCode::InAppInventoryLoadFailed, message, nullptr});
}

void IosPaymentsReceiver::OnPurchaseSuccess(const String& json) {
    // A new purchase arrives in the same form as loaded purchases, but an unreadable answer here
    // concerns the purchase and not the loading of the store, so it goes to `OnPurchaseFailed`
    // instead of `OnStoreLoadFailed`.
    ParseAndReport(Processor.Lock(), json, &PurchasesResponse::Purchases, &IPaymentEventsProcessor::OnPurchasesSuccess,
                   &IPaymentEventsProcessor::OnPurchaseFailed, EPaymentErrorCode::InAppPurchaseError);
}

void IosPaymentsReceiver::OnPurchaseFailed(const String& json) { Processor.Lock()->OnPurchaseFailed(ToError(json)); }

void IosPaymentsReceiver::OnUserCancelPurchase() {
    // `ToError` gives the same `InAppUserCancelled` for the plugin's error code 3, so the
    // processor can recognize a cancelled purchase by one code, whichever message the plugin
    // sends.
    Processor.Lock()->OnPurchaseFailed({EPaymentErrorCode::InAppUserCancelled, "", nullptr});
}

void IosPaymentsReceiver::OnConsumeSuccess() { Processor.Lock()->OnConsumeSuccess(); }
void IosPaymentsReceiver::OnErrorOccurred(const String& json) { Processor.Lock()->OnErrorOccurred(ToError(json)); }

}
