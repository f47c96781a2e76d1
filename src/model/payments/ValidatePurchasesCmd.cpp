#include "model/payments/ValidatePurchasesCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/StoreRecords.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ValidationInput, Object,
    FIELD(AppBundleName, "a"),
    FIELD(UserSocialId, "us"),
    FIELD(AppKey, "ak"))

VANTREL_TYPE(GooglePurchaseDto, Object,
    FIELD(PurchaseData, "d"),
    FIELD(PurchaseDataSignature, "s"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"),
    FIELD(OrderId, "orderId"))

VANTREL_TYPE(GoogleValidationInput, ValidationInput,
    FIELD(Purchases, "p"))

VANTREL_TYPE(PurchaseInfo, Object,
    FIELD(OrderId, "i"),
    FIELD(PurchaseResult, "r"))

VANTREL_TYPE(ValidationOutput, Object,
    FIELD(Results, "p"),
    FIELD(Description, "d"))

/// Creates the request that asks the billing service to check purchases from Google's store.
GoogleValidationInput::GoogleValidationInput(const List<Ref<Purchase>>& purchases)
    : Purchases(purchases.Select([](const auto& purchase) {
          auto dto = New<GooglePurchaseDto>();
          dto->PurchaseData = purchase->OriginalJson;
          dto->PurchaseDataSignature = purchase->Signature;
          dto->PriceAmount = purchase->PriceAmount;
          dto->PriceCurrencyCode = purchase->PriceCurrencyCode;
          dto->OrderId = purchase->OrderId;
          return dto;
      })) {}

ValidatePurchasesCmd::ValidatePurchasesCmd(const String& url, const Ref<ValidationInput>& input,
                                           const List<Ref<Purchase>>& purchases)
    : BillingCmd(url, input), _purchases(purchases) {}
ValidatePurchasesCmd::~ValidatePurchasesCmd() = default;

/// Handles the results after the billing service has checked the purchases. If the service has rejected a purchase,
/// shows an error to the player.
void ValidatePurchasesCmd::OnOk(const Ref<ValidationOutput>& output) {
    if (!output) return;  // no request was sent, because there was nothing to check
    const auto& payments = AppModel::Payments();
    if (!HandleAll(*output)) {
        if (_errorPopupEnabled) HandleError(New<FaultDto>(static_cast<int32_t>(ErrorCode::InAppValidationFailed)));
        payments.OnPurchasesFailed.Enqueue();
    }
    payments.OnProductsChange.Enqueue();
}

bool ValidatePurchasesCmd::HandleAll(const ValidationOutput& output) {
    if (!output.Results) return true;
    bool isOk = true;
    for (const auto& purchase : _purchases) {
        const auto info = output.Results.FirstOrDefault(
            [&](const auto& each) { return String::EqualsIgnoreCase(each->OrderId, purchase->OrderId); });
        if (info) isOk &= Handle(purchase, info->PurchaseResult);
    }
    return isOk;
}

/// Handles the result of one purchase. Returns false if the billing service has rejected it. If the billing service
/// will never accept the purchase, tells the store to forget it (`Consume`). Otherwise the client would send it again
/// at each start.
bool ValidatePurchasesCmd::Handle(const Ref<Purchase>& purchase, PurchaseResult result) {
    switch (result) {
    case PurchaseResult::SuccessSendToGs: OnAccepted(purchase); return true;
    case PurchaseResult::Duplicate: return OnDuplicate(purchase);
    // The billing service will never accept the purchase, so the store can forget it.
    case PurchaseResult::InvalidSignature:
    case PurchaseResult::InvalidProduct:
    case PurchaseResult::PurchaseExpired:
    case PurchaseResult::InvalidTransactionId:
    case PurchaseResult::InvalidReceipt: AppModel::Payments().Consume(purchase); return false;
    // The next attempt may succeed, so the store keeps the purchase.
    case PurchaseResult::Unknown:
    case PurchaseResult::InvalidApp:
    case PurchaseResult::PurchaseNotFound:
    case PurchaseResult::InvalidPaymentData: return false;
    }
    return true;
}

void ValidatePurchasesCmd::HandleError(const Ref<vantrel::FaultDto>& fault) { BillingHelper::ShowError(*fault); }

}
