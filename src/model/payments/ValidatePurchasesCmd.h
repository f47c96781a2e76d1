#pragma once

#include "base/Enum.h"
#include "base/List.h"
#include "services/side/BillingCmd.h"

namespace vantrel {

class Purchase;

/// Says whether the billing service has accepted a purchase, or why not.
VANTREL_ENUM(PurchaseResult, int32_t, Unknown = 0, SuccessSendToGs = 1, InvalidSignature = 2, Duplicate = 4,
             InvalidProduct = 5, PurchaseExpired = 8, InvalidApp = 9, InvalidTransactionId = 10, InvalidReceipt = 11,
             PurchaseNotFound = 13, InvalidPaymentData = 14)

class ValidationInput : public Object {
    VANTREL_OBJECT(ValidationInput)
    String AppBundleName;
    String UserSocialId;
    String AppKey;
};

class GooglePurchaseDto : public Object {
    VANTREL_OBJECT(GooglePurchaseDto)
    String PurchaseData;
    String PurchaseDataSignature;
    String PriceAmount;
    String PriceCurrencyCode;
    String OrderId;
};

class GoogleValidationInput : public ValidationInput {
    VANTREL_OBJECT(GoogleValidationInput)
    List<Ref<GooglePurchaseDto>> Purchases;

    GoogleValidationInput() noexcept = default;
    explicit GoogleValidationInput(const List<Ref<Purchase>>& purchases);
};

class PurchaseInfo : public Object {
    VANTREL_OBJECT(PurchaseInfo)
    String OrderId;
    vantrel::PurchaseResult PurchaseResult{};
};

class ValidationOutput : public Object {
    VANTREL_OBJECT(ValidationOutput)
    List<Ref<PurchaseInfo>> Results;
    String Description;
};

/// Asks the billing service to check purchases. If the service will never accept a purchase, tells the store to forget
/// it.
class ValidatePurchasesCmd : public BillingCmd<ValidatePurchasesCmd, ValidationInput, ValidationOutput> {
public:
    ValidatePurchasesCmd(const String& url, const Ref<ValidationInput>& input, const List<Ref<Purchase>>& purchases);
    ~ValidatePurchasesCmd() override;

protected:
    virtual void OnAccepted(const Ref<Purchase>& purchase) = 0;
    /// Called if the billing service has already accepted this purchase before. Return false to handle this as an
    /// error.
    virtual bool OnDuplicate(const Ref<Purchase>& purchase) = 0;
    /// Handles the result for each purchase. Returns false if at least one was rejected.
    virtual bool HandleAll(const ValidationOutput& output);

    void OnOk(const Ref<ValidationOutput>& output) override;
    void HandleError(const Ref<vantrel::FaultDto>& fault) override;

    List<Ref<Purchase>> _purchases;

private:
    bool Handle(const Ref<Purchase>& purchase, PurchaseResult result);
};

}
