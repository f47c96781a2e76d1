/*
 * Sends store purchases to the billing server for validation and acts on the results.
 * `ProcessPayCmd` builds the input for Google or Apple and gives it, together with the purchases,
 * to an inner `ProcessPaymentCmd`, which makes the request. Both before sending and when the
 * answer arrives, the inner command first closes purchases that the player's data lists as closed.
 * Validated purchases then go to the payments manager, some rejected ones are consumed, and events
 * report failures and changed products.
 */
#include "platform/payments/ProcessPayCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/player/UserReadGuard.h"
#include "net/side/BillingCmd.h"
#include "platform/payments/BillingHelper.h"
#include "platform/payments/BillingSettings.h"
#include "platform/payments/BillingWrapper.h"
#include "platform/payments/PaymentsManager.h"
#include "platform/payments/PurchaseResult.h"
#include "platform/payments/StoreRecords.h"
#include "services/errors/ErrorCode.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

static constinit Logger Log("ProcessPayCmd");

// The part of the input that both stores share. The constructor of `ProcessPayCmd` fills it after
// the part for the store has been built.
class ProcessPaymentInput : public Object {
    VANTREL_OBJECT(ProcessPaymentInput)
    String AppBundleName;
    String UserSocialId;
    String AppKey;
};
VANTREL_TYPE(ProcessPaymentInput, Object, nullptr,
    FIELD(AppBundleName, "a"),
    FIELD(UserSocialId, "us"),
    FIELD(AppKey, "ak"))

namespace {

class GooglePurchaseDto : public Object {
    VANTREL_OBJECT(GooglePurchaseDto)
    String PurchaseData;
    // Google signs the exact text of the purchase data, so that text must be sent unchanged.
    String PurchaseDataSignature;
    String PriceAmount;
    String PriceCurrencyCode;
    String OrderId;
};
VANTREL_TYPE(GooglePurchaseDto, Object, nullptr,
    FIELD(PurchaseData, "d"),
    FIELD(PurchaseDataSignature, "s"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"),
    FIELD(OrderId, "orderId"))

class InputGoogle : public ProcessPaymentInput {
    VANTREL_OBJECT(InputGoogle)
    List<Ref<GooglePurchaseDto>> Purchases;
};
VANTREL_TYPE(InputGoogle, ProcessPaymentInput, nullptr,
    FIELD(Purchases, "p"))

class ApplePurchaseDto : public Object {
    VANTREL_OBJECT(ApplePurchaseDto)
    String ProductId;
    String TransactionId;
    String DeveloperPayload;
    int64_t PurchaseDate = 0;
    String PriceAmount;
    String PriceCurrencyCode;
};
VANTREL_TYPE(ApplePurchaseDto, Object, nullptr,
    FIELD(ProductId, "p"),
    FIELD(TransactionId, "t"),
    FIELD(DeveloperPayload, "dp"),
    FIELD(PurchaseDate, "pd"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"))

class InputApple : public ProcessPaymentInput {
    VANTREL_OBJECT(InputApple)
    String ReceiptData;
    List<Ref<ApplePurchaseDto>> Purchases;
};
VANTREL_TYPE(InputApple, ProcessPaymentInput, nullptr,
    FIELD(ReceiptData, "d"),
    FIELD(Purchases, "p"))

Ref<ProcessPaymentInput> MakeGoogleInput(const List<Ref<Purchase>>& purchases) {
    auto input = New<InputGoogle>();
    input->Purchases = purchases.Select([](const auto& purchase) {
        auto dto = New<GooglePurchaseDto>();
        dto->PurchaseData = purchase->OriginalJson;
        dto->PurchaseDataSignature = purchase->Signature;
        dto->PriceAmount = purchase->PriceAmount;
        dto->PriceCurrencyCode = purchase->PriceCurrencyCode;
        dto->OrderId = purchase->OrderId;
        return dto;
    });
    return input;
}

Ref<ProcessPaymentInput> MakeAppleInput(const List<Ref<Purchase>>& purchases, const String& receipt) {
    // One receipt covers the whole list, whereas Google has a signature for each purchase. An
    // empty receipt is only logged, and the input is still built.
    if (String::IsNullOrEmpty(receipt)) Log.Error("receipt is null or empty");
    auto input = New<InputApple>();
    input->ReceiptData = receipt;
    input->Purchases = purchases.Select([](const auto& purchase) {
        auto dto = New<ApplePurchaseDto>();
        dto->ProductId = purchase->ProductId;
        // For Apple, `OrderId` holds the transaction id. `OnOk` compares the same field with the
        // ids in the answer.
        dto->TransactionId = purchase->OrderId;
        dto->DeveloperPayload = purchase->DeveloperPayload;
        dto->PurchaseDate = purchase->PurchaseTime;
        dto->PriceAmount = purchase->PriceAmount;
        dto->PriceCurrencyCode = purchase->PriceCurrencyCode;
        return dto;
    });
    return input;
}

}

class PurchaseInfo : public Object {
    VANTREL_OBJECT(PurchaseInfo)
    String OrderId;
    // The type needs its namespace here, because the member has the same name and would otherwise
    // change the meaning of that name within the class.
    vantrel::PurchaseResult PurchaseResult{};
};
VANTREL_TYPE(PurchaseInfo, Object, nullptr,
    FIELD(OrderId, "i"),
    FIELD(PurchaseResult, "r"))

class ProcessPaymentOutput : public Object {
    VANTREL_OBJECT(ProcessPaymentOutput)
    List<Ref<PurchaseInfo>> Results;
    String Description;
};
VANTREL_TYPE(ProcessPaymentOutput, Object, nullptr,
    FIELD(Results, "p"),
    FIELD(Description, "d"))

class ProcessPaymentCmd : public BillingCmd<ProcessPaymentCmd, ProcessPaymentInput, ProcessPaymentOutput> {
public:
    ProcessPaymentCmd(const String& url, const Ref<ProcessPaymentInput>& input, const List<Ref<Purchase>>& purchases)
        : BillingCmd(url, input), _processingPurchases(purchases) {}

protected:
    bool OnStarting() override {
        // The input was built in the constructor, so it still contains purchases that are closed
        // here. Their results find no partner in `OnOk` and are ignored.
        CloseCredited(AppModel::ReadUserOrUseCurrent());
        return _processingPurchases.Count() == 0;
    }

    void OnOk(const Ref<ProcessPaymentOutput>& output) override {
        if (!output) return;  // nothing was sent
        bool isFailed = false;
        {
            // Under one guard: a refresh that credits a purchase finds it waiting, or was here before.
            const auto user = AppModel::ReadUserOrUseCurrent();
            // A purchase may have been credited while the request was running. If it stayed in the
            // list, a `Duplicate` result could count it as failed, although the player has
            // received it.
            CloseCredited(user);
            auto validated = List<Ref<Purchase>>::New();
            for (const auto& purchase : _processingPurchases) {
                const auto isOfPurchase = [&](const auto& each) {
                    return String::EqualsIgnoreCase(each->OrderId, purchase->OrderId);
                };
                // A purchase without a result in the answer is left as it is. It is neither added
                // nor counted as failed.
                const auto info = output->Results ? output->Results.FirstOrDefault(isOfPurchase) : nullptr;
                // `|=` calls `Handle` for every result, which `||` would stop doing after the
                // first failure. For the results SuccessSendToGs, InvalidReceipt and
                // SuccessSendToGs, `isFailed` ends as true, and `validated` holds the first and
                // third purchase.
                if (info) isFailed |= !Handle(purchase, info->PurchaseResult, validated);
            }
            if (validated.Count()) AppModel::Payments().AddPurchases(validated);
        }
        // The guard has ended, so the popup doesn't open under it. Several failed purchases still
        // cause only one popup and one event.
        const auto& payments = AppModel::Payments();
        if (isFailed) {
            if (_errorPopupEnabled)
                HandleError(New<FaultDto>(static_cast<int32_t>(ErrorCode::InAppValidationFailed)));
            // Disabling the popup doesn't disable this event.
            payments.OnPurchasesFailed.Enqueue();
        }
        payments.OnProductsChange.Enqueue();
    }

    void HandleError(const Ref<vantrel::FaultDto>& fault) override { BillingHelper::ShowError(*fault); }

private:
    void CloseCredited(const UserReadGuard& user) {
        // Keeps only the purchases that still have to be processed.
        _processingPurchases =
            AppModel::Payments().TryClosePurchases(_processingPurchases, user.Billing().TransactionsToClose());
    }

    /// False when the purchase counts as failed.
    static bool Handle(const Ref<Purchase>& purchase, PurchaseResult result, List<Ref<Purchase>>& validated) {
        auto& payments = AppModel::Payments();
        switch (result) {
        case PurchaseResult::SuccessSendToGs: return validated.Add(purchase), true;
        case PurchaseResult::Duplicate:
            // Sent once more while the game server hasn't credited it yet. It must stay in the store until then.
            if (payments.IsWaiting(*purchase)) return true;
            // A duplicate that isn't waiting is treated like a rejected purchase: it is consumed
            // and counts as failed.
            [[fallthrough]];
        case PurchaseResult::InvalidSignature:
        case PurchaseResult::InvalidProduct:
        case PurchaseResult::PurchaseExpired:
        case PurchaseResult::InvalidTransactionId:
        case PurchaseResult::InvalidReceipt: return payments.Consume(purchase), false;
        // These results count as failed too, but the purchase isn't consumed here.
        case PurchaseResult::Unknown:
        case PurchaseResult::InvalidApp:
        case PurchaseResult::PurchaseNotFound:
        case PurchaseResult::InvalidPaymentData: return false;
        }
        // Reached by a value that has no case above. The purchase is left alone and doesn't count
        // as failed.
        return true;
    }

    List<Ref<Purchase>> _processingPurchases;
};

ProcessPayCmd::ProcessPayCmd(const List<Ref<Purchase>>& purchases, const String& receipt) : StoreCmd("ProcessPayCmd") {
    const auto device = BillingHelper::DeviceType();
    if (device != DeviceOSId::Android && device != DeviceOSId::iOs)
        throw InvalidOperationException("INVALID DEVICE TYPE!");
    // Only Apple's input uses `receipt`. For Google, the argument has no effect.
    const auto input =
        device == DeviceOSId::Android ? MakeGoogleInput(purchases) : MakeAppleInput(purchases, receipt);
    input->AppBundleName = AppModel::Settings().AppBundleName;
    input->UserSocialId = BillingHelper::UserSocialId();
    input->AppKey = BillingHelper::AppKey();
    // The inner command also gets the original purchases, because it has to close, consume or add
    // those objects later, and the input only holds copies of their values.
    _processCmd = New<ProcessPaymentCmd>(BillingHelper::StoreSettings(device)->ProcessUrl, input, purchases);
}
// Defined here because `ProcessPaymentCmd` is a complete type only in this file.
ProcessPayCmd::~ProcessPayCmd() = default;

Ref<ProcessPayCmd> ProcessPayCmd::DisableErrorPopup() {
    // Must be called before `Execute`, which gives the inner command away.
    _processCmd->DisableErrorPopup();
    return this;
}

// Moves the inner command out, so this object can be executed only once.
void ProcessPayCmd::Execute() { ExecuteAsOwn(std::move(_processCmd)); }

}
