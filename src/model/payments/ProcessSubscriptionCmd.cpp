#include "model/payments/ProcessSubscriptionCmd.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "json/JsonMain.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/BillingSettings.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/StoreRecords.h"
#include "model/payments/ValidatePurchasesCmd.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

static constinit Logger Log("ProcessSubscriptionAppleCmd");

namespace {

class AppleSubscriptionDto : public Object {
    VANTREL_OBJECT(AppleSubscriptionDto)
    String ProductId;
    String TransactionId;
    DateTime PurchaseDate;
    String PriceAmount;
    String PriceCurrencyCode;
    String BillingTxId;
};
VANTREL_TYPE(AppleSubscriptionDto, Object,
    FIELD(ProductId, "p"),
    FIELD(TransactionId, "t"),
    FIELD(PurchaseDate, "pd"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"),
    FIELD(BillingTxId, "tx"))

class AppleSubscriptionInput : public ValidationInput {
    VANTREL_OBJECT(AppleSubscriptionInput)
    String ReceiptData;
    List<Ref<AppleSubscriptionDto>> Purchases;
};
VANTREL_TYPE(AppleSubscriptionInput, ValidationInput,
    FIELD(ReceiptData, "d"),
    FIELD(Purchases, "p"))

/// Returns the id of the billing service's transaction for this purchase. The game gave this id to the store when the
/// purchase began, and the store returns it in `DeveloperPayload`. Returns an empty text if `DeveloperPayload` is empty
/// or can't be read.
String ReadTransactionId(const Purchase& purchase) {
    try {
        const auto payload = JsonMain::FromJsonStr<DeveloperPayload>(purchase.DeveloperPayload);
        return payload ? payload->BillingTxId : "";
    } catch (const std::exception&) {
        Log.Error("The payload of a purchase can't be read", ExceptionRef::Current());
        return "";
    }
}

/// Creates the request that asks the billing service to check subscriptions from Apple's store. One receipt proves all
/// of them, so it is sent only once.
Ref<ValidationInput> MakeAppleInput(const List<Ref<Purchase>>& purchases, const String& receipt) {
    if (String::IsNullOrEmpty(receipt)) Log.Error("Receipt is `null` or empty!");
    auto input = New<AppleSubscriptionInput>();
    input->ReceiptData = receipt;
    input->Purchases = purchases.Select([](const auto& purchase) {
        auto dto = New<AppleSubscriptionDto>();
        dto->ProductId = purchase->ProductId;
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

class ProcessSubscriptionBaseCmd : public ValidatePurchasesCmd {
public:
    using ValidatePurchasesCmd::ValidatePurchasesCmd;

protected:
    void OnAccepted(const Ref<Purchase>& purchase) override { AppModel::Payments().CloseSubscription(purchase); }
    /// Called if the billing service has already accepted this subscription in an earlier request. This is normal,
    /// because the store reports an active subscription at each start of the game. So the function returns true, and
    /// the player sees no error.
    bool OnDuplicate(const Ref<Purchase>& purchase) override {
        AppModel::Payments().Consume(purchase);
        return true;
    }
};

}

/// Creates the request that asks the billing service to check subscriptions. Google signs each purchase, and Apple
/// signs one receipt for all of them, so the two stores need different requests.
ProcessSubscriptionCmd::ProcessSubscriptionCmd(const List<Ref<Purchase>>& purchases, const String& receipt)
    : StoreCmd("ProcessSubscriptionCmd") {
    const auto device = BillingHelper::DeviceType();
    if (device != DeviceOSId::Android && device != DeviceOSId::iOs)
        throw InvalidOperationException(Format("Invalid device type. ({0})", device));
    const auto input = device == DeviceOSId::Android ? Ref<ValidationInput>(New<GoogleValidationInput>(purchases))
                                                     : MakeAppleInput(purchases, receipt);
    input->AppBundleName = AppModel::Settings().AppBundleName;
    _cmd = New<ProcessSubscriptionBaseCmd>(BillingHelper::StoreSettings(device)->ProcessSubscriptionUrl, input,
                                           purchases);
}
ProcessSubscriptionCmd::~ProcessSubscriptionCmd() = default;

void ProcessSubscriptionCmd::Execute() { ExecuteAsOwn(std::move(_cmd)); }

}
