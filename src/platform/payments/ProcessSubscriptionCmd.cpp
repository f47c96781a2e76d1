/*
 * Sends a batch of store purchases to the billing service and settles each purchase by the answer.
 * The constructor turns the purchases into a Google or an Apple input, depending on the device,
 * and wraps it in an inner command; Execute() hands that command over to run. The inner command
 * keeps the original purchases, because the answer names them only by id. When the answer arrives,
 * OnOk() looks up the result of each purchase, closes, consumes or leaves the purchase, and then
 * raises the payment events once for the whole batch.
 */
#include "platform/payments/ProcessSubscriptionCmd.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "json/JsonMain.h"
#include "net/side/BillingCmd.h"
#include "platform/payments/BillingHelper.h"
#include "platform/payments/BillingSettings.h"
#include "platform/payments/PaymentsManager.h"
#include "platform/payments/PurchaseResult.h"
#include "platform/payments/StoreRecords.h"
#include "services/errors/ErrorCode.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

static constinit Logger Log("ProcessSubscriptionAppleCmd");

// The part of the request that both stores share. It lets one command type carry either input.
class ProcessSubscriptionInput : public Object {
    VANTREL_OBJECT(ProcessSubscriptionInput)
    String AppBundleName;
};
// Derived inputs add their keys beside "a", so a new field there needs a different key. Keys have
// to be unique only within one object: "a" is also the price inside a purchase.
VANTREL_TYPE(ProcessSubscriptionInput, Object, nullptr,
    FIELD(AppBundleName, "a"))

namespace {

// A Google purchase carries its own proof, the JSON text and its signature. On Apple one receipt
// covers the whole list.
class GoogleSubscriptionDto : public Object {
    VANTREL_OBJECT(GoogleSubscriptionDto)
    String PurchaseDataJson;
    String PurchaseDataSignature;
    String PriceAmount;
    String PriceCurrencyCode;
    String OrderId;
};
VANTREL_TYPE(GoogleSubscriptionDto, Object, nullptr,
    FIELD(PurchaseDataJson, "d"),
    FIELD(PurchaseDataSignature, "s"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"),
    FIELD(OrderId, "orderId"))

class GoogleSubscriptionInput : public ProcessSubscriptionInput {
    VANTREL_OBJECT(GoogleSubscriptionInput)
    List<Ref<GoogleSubscriptionDto>> Purchases;
};
VANTREL_TYPE(GoogleSubscriptionInput, ProcessSubscriptionInput, nullptr,
    FIELD(Purchases, "p"))

class AppleSubscriptionDto : public Object {
    VANTREL_OBJECT(AppleSubscriptionDto)
    String ProductId;
    String TransactionId;
    DateTime PurchaseDate;
    String PriceAmount;
    String PriceCurrencyCode;
    // Comes from the developer payload and not from the store, so it can be empty.
    String BillingTxId;
};
VANTREL_TYPE(AppleSubscriptionDto, Object, nullptr,
    FIELD(ProductId, "p"),
    FIELD(TransactionId, "t"),
    FIELD(PurchaseDate, "pd"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"),
    FIELD(BillingTxId, "tx"))

class AppleSubscriptionInput : public ProcessSubscriptionInput {
    VANTREL_OBJECT(AppleSubscriptionInput)
    String ReceiptData;
    List<Ref<AppleSubscriptionDto>> Purchases;
    String UserSocialId;
    String AppKey;
};
VANTREL_TYPE(AppleSubscriptionInput, ProcessSubscriptionInput, nullptr,
    FIELD(ReceiptData, "d"),
    FIELD(Purchases, "p"),
    FIELD(UserSocialId, "us"),
    FIELD(AppKey, "ak"))

Ref<ProcessSubscriptionInput> MakeGoogleInput(const List<Ref<Purchase>>& purchases) {
    auto input = New<GoogleSubscriptionInput>();
    input->Purchases = purchases.Select([](const auto& purchase) {
        auto dto = New<GoogleSubscriptionDto>();
        // Passed on as the original text, because the signature covers exactly these characters.
        // Parsing the JSON and writing it again could make the signature invalid.
        dto->PurchaseDataJson = purchase->OriginalJson;
        dto->PurchaseDataSignature = purchase->Signature;
        dto->PriceAmount = purchase->PriceAmount;
        dto->PriceCurrencyCode = purchase->PriceCurrencyCode;
        dto->OrderId = purchase->OrderId;
        return dto;
    });
    return input;
}

/// "" for a purchase that this client didn't begin, or whose payload got lost.
String ReadTransactionId(const Purchase& purchase) {
    // The payload is read while the input is being built. Without the catch, one malformed payload
    // would leave the constructor as an exception and keep all other purchases of the batch from
    // being sent.
    try {
        const auto payload = JsonMain::FromJsonStr<DeveloperPayload>(purchase.DeveloperPayload);
        return payload ? payload->BillingTxId : "";
    } catch (const std::exception&) {
        Log.Error("The payload of a purchase can't be read", ExceptionRef::Current());
        return "";
    }
}

Ref<ProcessSubscriptionInput> MakeAppleInput(const List<Ref<Purchase>>& purchases, const String& receipt) {
    // An empty receipt is only logged. The input is still built and carries it as it is.
    if (String::IsNullOrEmpty(receipt)) Log.Error("Receipt is `null` or empty!");
    auto input = New<AppleSubscriptionInput>();
    input->ReceiptData = receipt;
    input->Purchases = purchases.Select([](const auto& purchase) {
        auto dto = New<AppleSubscriptionDto>();
        dto->ProductId = purchase->ProductId;
        // The order id travels as the transaction id. OnOk() later compares the ids in the answer
        // with the same OrderId.
        dto->TransactionId = purchase->OrderId;
        dto->PurchaseDate = DateTime(purchase->PurchaseTime);
        dto->PriceAmount = purchase->PriceAmount;
        dto->PriceCurrencyCode = purchase->PriceCurrencyCode;
        dto->BillingTxId = ReadTransactionId(*purchase);
        return dto;
    });
    input->UserSocialId = BillingHelper::UserSocialId();
    input->AppKey = BillingHelper::AppKey();
    return input;
}

}

// One line of the answer. ExternalId is matched with Purchase::OrderId, so the results may come in
// a different order than the purchases.
class ResultPurchaseDto : public Object {
    VANTREL_OBJECT(ResultPurchaseDto)
    String ExternalId;
    // The type needs its namespace because the member has the same name and hides it. The initial
    // value is 0, `Unknown`, which Handle() counts as failed without consuming the purchase.
    vantrel::PurchaseResult PurchaseResult{};
};
VANTREL_TYPE(ResultPurchaseDto, Object, nullptr,
    FIELD(ExternalId, "i"),
    FIELD(PurchaseResult, "r"))

class ProcessSubscriptionOutput : public Object {
    VANTREL_OBJECT(ProcessSubscriptionOutput)
    List<Ref<ResultPurchaseDto>> Results;
    String Description;
};
VANTREL_TYPE(ProcessSubscriptionOutput, Object, nullptr,
    FIELD(Results, "p"),
    FIELD(Description, "d"))

class ProcessSubscriptionBaseCmd
    : public BillingCmd<ProcessSubscriptionBaseCmd, ProcessSubscriptionInput, ProcessSubscriptionOutput> {
public:
    ProcessSubscriptionBaseCmd(const String& url, const Ref<ProcessSubscriptionInput>& input,
                               const List<Ref<Purchase>>& purchases)
        : BillingCmd(url, input), _purchases(purchases) {}

protected:
    void OnOk(const Ref<ProcessSubscriptionOutput>& output) override {
        // Without an output no purchase is settled, and neither of the events below is raised.
        if (!output) return;
        bool isFailed = false;
        for (const auto& purchase : _purchases) {
            const auto isOfPurchase = [&](const auto& each) {
                return String::EqualsIgnoreCase(each->ExternalId, purchase->OrderId);
            };
            // The list of results can be null. If an id occurs twice, the first result counts.
            const auto result = output->Results ? output->Results.FirstOrDefault(isOfPurchase) : nullptr;
            // A purchase without a result is left as it is and doesn't count as failed. `|=` calls
            // Handle() even after a failure, which a short-circuiting `||` would not. For example,
            // with the results Duplicate, InvalidReceipt and SuccessSendToGs, isFailed becomes
            // true at the second purchase, and the third is still closed.
            if (result) isFailed |= !Handle(purchase, result->PurchaseResult);
        }
        const auto& payments = AppModel::Payments();
        // However many purchases failed, there is at most one popup and one failure event.
        if (isFailed) {
            if (_errorPopupEnabled)
                HandleError(New<FaultDto>(static_cast<int32_t>(ErrorCode::InAppValidationFailed)));
            payments.OnPurchasesFailed.Enqueue();
        }
        // Raised after both success and failure, since the loop may have closed or consumed
        // purchases in either case.
        payments.OnProductsChange.Enqueue();
    }

    // Also called by OnOk(), with a fault made on the client, so that rejected purchases are shown
    // in the same way as other faults.
    void HandleError(const Ref<vantrel::FaultDto>& fault) override { BillingHelper::ShowError(*fault); }

private:
    /// False when the purchase counts as failed. One that is known already doesn't: subscriptions stay in the store and
    /// are sent with each start.
    static bool Handle(const Ref<Purchase>& purchase, PurchaseResult result) {
        auto& payments = AppModel::Payments();
        switch (result) {
        // The comma operator runs the call first and then returns the value after it.
        case PurchaseResult::SuccessSendToGs: return payments.CloseSubscription(purchase), true;
        case PurchaseResult::Duplicate: return payments.Consume(purchase), true;
        // These results count as failed, yet the purchase is consumed. The group below also counts
        // as failed but leaves the purchase untouched.
        case PurchaseResult::InvalidSignature:
        case PurchaseResult::InvalidProduct:
        case PurchaseResult::PurchaseExpired:
        case PurchaseResult::InvalidTransactionId:
        case PurchaseResult::InvalidReceipt: return payments.Consume(purchase), false;
        case PurchaseResult::Unknown:
        case PurchaseResult::InvalidApp:
        case PurchaseResult::PurchaseNotFound:
        case PurchaseResult::InvalidPaymentData: return false;
        }
        // Reached by a number that has no case, such as 3. It doesn't count as failed, and the
        // purchase is left alone.
        return true;
    }

    const List<Ref<Purchase>> _purchases;
};

ProcessSubscriptionCmd::ProcessSubscriptionCmd(const List<Ref<Purchase>>& purchases, const String& receipt)
    : StoreCmd("ProcessSubscriptionCmd") {
    const auto device = BillingHelper::DeviceType();
    // Only these two systems have an input below. The check comes first, so no command is created
    // for another device.
    if (device != DeviceOSId::Android && device != DeviceOSId::iOs)
        throw InvalidOperationException(Format("Invalid device type. ({0})", device));
    // The receipt is used only for Apple. Both functions return the base type, which lets the
    // conditional have a single type.
    const auto input =
        device == DeviceOSId::Android ? MakeGoogleInput(purchases) : MakeAppleInput(purchases, receipt);
    // Set here for both stores, before the command receives the input.
    input->AppBundleName = AppModel::Settings().AppBundleName;
    _cmd = New<ProcessSubscriptionBaseCmd>(BillingHelper::StoreSettings(device)->ProcessSubscriptionUrl, input,
                                           purchases);
}
// Defined here, where ProcessSubscriptionBaseCmd is a complete type.
ProcessSubscriptionCmd::~ProcessSubscriptionCmd() = default;

// Gives the inner command away, so execute each instance only once.
void ProcessSubscriptionCmd::Execute() { ExecuteAsOwn(std::move(_cmd)); }

}
