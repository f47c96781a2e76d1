#include "model/payments/ProcessPayCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/BillingSettings.h"
#include "model/payments/BillingWrapper.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/StoreRecords.h"
#include "model/payments/ValidatePurchasesCmd.h"
#include "model/player/UserReadGuard.h"
#include "services/settings/DeviceData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

static constinit Logger Log("ProcessPayCmd");

namespace {

class ApplePurchaseDto : public Object {
    VANTREL_OBJECT(ApplePurchaseDto)
    String ProductId;
    String TransactionId;
    String DeveloperPayload;
    int64_t PurchaseDate = 0;
    String PriceAmount;
    String PriceCurrencyCode;
};
VANTREL_TYPE(ApplePurchaseDto, Object,
    FIELD(ProductId, "p"),
    FIELD(TransactionId, "t"),
    FIELD(DeveloperPayload, "dp"),
    FIELD(PurchaseDate, "pd"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"))

class InputApple : public ValidationInput {
    VANTREL_OBJECT(InputApple)
    String ReceiptData;
    List<Ref<ApplePurchaseDto>> Purchases;
};
VANTREL_TYPE(InputApple, ValidationInput,
    FIELD(ReceiptData, "d"),
    FIELD(Purchases, "p"))

/// Creates the request that asks the billing service to check purchases from Apple's store. One receipt proves all
/// purchases of the player, so it is sent only once.
Ref<ValidationInput> MakeAppleInput(const List<Ref<Purchase>>& purchases, const String& receipt) {
    if (String::IsNullOrEmpty(receipt)) Log.Error("receipt is null or empty");
    auto input = New<InputApple>();
    input->ReceiptData = receipt;
    input->Purchases = purchases.Select([](const auto& purchase) {
        auto dto = New<ApplePurchaseDto>();
        dto->ProductId = purchase->ProductId;
        dto->TransactionId = purchase->OrderId;
        dto->DeveloperPayload = purchase->DeveloperPayload;
        dto->PurchaseDate = purchase->PurchaseTime;
        dto->PriceAmount = purchase->PriceAmount;
        dto->PriceCurrencyCode = purchase->PriceCurrencyCode;
        return dto;
    });
    return input;
}

class ProcessPaymentCmd : public ValidatePurchasesCmd {
public:
    using ValidatePurchasesCmd::ValidatePurchasesCmd;

protected:
    /// Returns true if no request is needed, because the player has already received the items of all purchases.
    bool OnStarting() override {
        CloseCredited(AppModel::ReadUser());
        return _purchases.Count() == 0;
    }

    /// Handles the results of the check. Stores the accepted purchases in the `PaymentsManager`, where they wait until
    /// the game server has given the player their items.
    bool HandleAll(const ValidationOutput& output) override {
        // `user` locks the player's state until the accepted purchases are stored. Without the lock, the game server
        // could report their items before that. The report would then find no waiting purchase, and the purchase would
        // stay open in the store.
        const auto user = AppModel::ReadUser();
        CloseCredited(user);
        const bool isOk = ValidatePurchasesCmd::HandleAll(output);
        AppModel::Payments().AddPurchases(_accepted);
        return isOk;
    }

    void OnAccepted(const Ref<Purchase>& purchase) override { _accepted.Add(purchase); }
    /// Called if the billing service has already accepted this purchase in an earlier request. This is normal while the
    /// purchase waits for the game server, so the function returns true. Otherwise the store must forget the purchase,
    /// because the client would send it again at each start. The function then returns false, so that the player sees
    /// an error.
    bool OnDuplicate(const Ref<Purchase>& purchase) override {
        // Keep the purchase in the store until the game server has given the player the items.
        if (AppModel::Payments().IsWaiting(*purchase)) return true;
        AppModel::Payments().Consume(purchase);  // tells the store to forget the purchase
        return false;
    }

private:
    /// Removes purchases from `_purchases` if the game server has already given the player their items. They need no
    /// check any more, so the store is told to forget them.
    void CloseCredited(const UserReadGuard& user) {
        _purchases = AppModel::Payments().TryClosePurchases(_purchases, user.Billing().TransactionsToClose());
    }

    List<Ref<Purchase>> _accepted = List<Ref<Purchase>>::New();
};

}

/// Creates the request that asks the billing service to check purchases. Google signs each purchase, and Apple signs
/// one receipt for all of them, so the two stores need different requests.
ProcessPayCmd::ProcessPayCmd(const List<Ref<Purchase>>& purchases, const String& receipt) : StoreCmd("ProcessPayCmd") {
    const auto device = BillingHelper::DeviceType();
    if (device != DeviceOSId::Android && device != DeviceOSId::iOs)
        throw InvalidOperationException("INVALID DEVICE TYPE!");
    const auto input = device == DeviceOSId::Android ? Ref<ValidationInput>(New<GoogleValidationInput>(purchases))
                                                     : MakeAppleInput(purchases, receipt);
    input->AppBundleName = AppModel::Settings().AppBundleName;
    input->UserSocialId = BillingHelper::UserSocialId();
    input->AppKey = BillingHelper::AppKey();
    _processCmd = New<ProcessPaymentCmd>(BillingHelper::StoreSettings(device)->ProcessUrl, input, purchases);
}
ProcessPayCmd::~ProcessPayCmd() = default;

Ref<ProcessPayCmd> ProcessPayCmd::DisableErrorPopup() {
    _processCmd->DisableErrorPopup();
    return this;
}

void ProcessPayCmd::Execute() { ExecuteAsOwn(std::move(_processCmd)); }

}
