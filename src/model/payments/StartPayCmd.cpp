#include "model/payments/StartPayCmd.h"

#include "base/Guid.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "json/JsonMain.h"
#include "model/market/UserPromotionOffer.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/BillingSettings.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/payments/StoreRecords.h"
#include "net/ClientLogicException.h"
#include "net/HttpFailover.h"
#include "platform/social/FacebookTrackingManager.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/side/BillingCmd.h"

namespace vantrel {

static constinit Logger Log("StartPaymentCmdBase");

class PaymentDataDto : public Object {
    VANTREL_OBJECT(PaymentDataDto)
    std::optional<int32_t> PriceId;
    double Amount = 0;
    int32_t PaymentMethodId = BillingHelper::PaymentMethodId;
    String Currency;
    String AdditionalData;
};
VANTREL_TYPE(PaymentDataDto, Object,
    FIELD(PriceId, "p"),
    FIELD(Amount, "a"),
    FIELD(PaymentMethodId, "m"),
    FIELD(Currency, "c"),
    FIELD(AdditionalData, "w"))

class GameDataDto : public Object {
    VANTREL_OBJECT(GameDataDto)
    String UserSocialId;
    String SessionId;
    String Email;
    List<int32_t> QuestIds;
    List<int32_t> OfferIds;
    std::optional<int32_t> PromotionId;
    std::optional<int32_t> PackageId;
    std::optional<int32_t> PromotionRunId;
    std::optional<PromotionOfferTypeId> OfferTypeId;
};
VANTREL_TYPE(GameDataDto, Object,
    FIELD(UserSocialId, "i"),
    FIELD(SessionId, "s"),
    FIELD(Email, "e"),
    FIELD(QuestIds, "q"),
    FIELD(OfferIds, "o"),
    FIELD(PromotionId, "f"),
    FIELD(PackageId, "pp"),
    FIELD(PromotionRunId, "pr"),
    FIELD(OfferTypeId, "ot"))

class GamePaymentInfo : public Object {
    VANTREL_OBJECT(GamePaymentInfo)
    VirtualCurrencyType CurrencyType{};
};
VANTREL_TYPE(GamePaymentInfo, Object,
    FIELD(CurrencyType, "ct"))

class StartPaymentDto : public Object {
    VANTREL_OBJECT(StartPaymentDto)
    Ref<PaymentDataDto> PaymentData = New<PaymentDataDto>();
    Ref<GameDataDto> GameData = New<GameDataDto>();
    String AppKey;
    std::optional<int32_t> SegmentId;
    String CustomData;
};
VANTREL_TYPE(StartPaymentDto, Object,
    FIELD(PaymentData, "pd"),
    FIELD(GameData, "gd"),
    FIELD(AppKey, "ak"),
    FIELD(SegmentId, "si"),
    FIELD(CustomData, "cd"))

class StartPaymentResponseDto : public Object {
    VANTREL_OBJECT(StartPaymentResponseDto)
    std::optional<Guid> TransactionId;
};
VANTREL_TYPE(StartPaymentResponseDto, Object,
    FIELD(TransactionId, "txId"))

/// Describes the purchase for the billing service: who buys which product, and which promotion offer the player has
/// accepted.
static Ref<StartPaymentDto> MakeDto(const IapProduct& product, const StartPaymentInfo& info) {
    const auto server = AppModel::Settings().GameServer();
    const auto credentials = server->Credentials();
    auto dto = New<StartPaymentDto>();
    dto->PaymentData->PriceId = product.Id;
    dto->PaymentData->Amount = product.Amount;
    dto->PaymentData->Currency = product.PriceCurrencyCode;
    auto& game = *dto->GameData;
    game.UserSocialId = credentials->UserSocialId;
    game.SessionId = credentials->SessionId;
    game.Email = BillingHelper::Email();
    game.PromotionId = info.PromotionId;
    game.PackageId = info.PackageId;
    game.PromotionRunId = info.PromotionRunId;
    game.OfferTypeId = info.OfferTypeId;
    dto->AppKey = BillingHelper::AppKey();
    dto->SegmentId = server->SegmentId();
    const auto custom = New<GamePaymentInfo>();
    custom->CurrencyType = info.CurrencyType;
    dto->CustomData = JsonMain::ToJsonStr(custom);
    return dto;
}

class StartPaymentCmd : public BillingCmd<StartPaymentCmd, StartPaymentDto, StartPaymentResponseDto> {
public:
    StartPaymentCmd(const String& url, const Ref<IapProduct>& product, const StartPaymentInfo& info)
        : BillingCmd(url, MakeDto(*product, info)), Product(product) {}

protected:
    /// Starts the purchase in the store. `transactionId` tells the billing service later what the player has paid for.
    virtual void Buy(const String& transactionId) {
        const auto& userSocialId = Request()->Dto->GameData->UserSocialId;
        const auto payload = JsonMain::ToJsonStr(New<DeveloperPayload>(transactionId, userSocialId));
        MainThread::DispatchOrEnqueue("StartPaymentCmdBase.PayNative",
                                      [self = Ref(this), payload] { self->PayNative(payload); });
    }

    bool OnStarting() override {
        if (!AppModel::Payments().CanMakePurchases()) throw ClientLogicException(NotReady, "The store isn't ready");
        return false;
    }
    void OnOk(const Ref<StartPaymentResponseDto>& output) override {
        if (!output || !output->TransactionId) {
            constexpr char ErrorText[] = "StartPaymentCmdBase. Transaction Id is <null>!!!";
            Log.Error(ErrorText);
            throw InvalidOperationException(ErrorText);
        }
        Buy(output->TransactionId->ToString());
    }

    const Ref<IapProduct> Product;

private:
    static constexpr auto NotReady = static_cast<ErrorCode>(400);

    /// Asks the store to sell the product. If the player has switched to another account since the purchase began,
    /// nothing is sold, because the purchase was meant for the old account.
    void PayNative(const String& payload) {
        const auto& buyer = Request()->Dto->GameData->UserSocialId;
        if (BillingHelper::UserSocialId() != buyer)
            return Log.Warn("The purchase ends here: another account has logged in since it began");
        // Check again whether the player can buy now, because another purchase may have started while the billing
        // service was answering.
        auto& payments = AppModel::Payments();
        if (payments.CanMakePurchases()) {
            payments.PurchaseItem(*Product, payload, BillingHelper::GetHash(buyer));
            FacebookTrackingManager::LogInitiateCheckout(buyer, Product->ProductId,
                                                         Product->GoldMoney + Product->GoldMoneyBonus);
        } else if (_errorPopupEnabled) {
            HandleError(New<FaultDto>(static_cast<int32_t>(NotReady)));
        }
    }
};

namespace {

class ProcessEditorInput : public Object {
    VANTREL_OBJECT(ProcessEditorInput)
    String ProductId;
    String TransactionId;
};
VANTREL_TYPE(ProcessEditorInput, Object,
    FIELD(ProductId, "p"),
    FIELD(TransactionId, "t"))

class ProcessEditorPaymentCmd : public BillingCmd<ProcessEditorPaymentCmd, ProcessEditorInput, Void> {
public:
    ProcessEditorPaymentCmd(const String& url, const Ref<ProcessEditorInput>& input) : BillingCmd(url, input) {
        // The request can be repeated, because the service sells nothing twice in the same transaction.
        SetFailover(HttpFailover::ByGameServer());
    }
};

/// Buys a product on a developer's machine. This machine has no store, so the client reports to the billing service at
/// once that the purchase is complete.
class StartEditorPaymentCmd : public StartPaymentCmd {
public:
    using StartPaymentCmd::StartPaymentCmd;

protected:
    /// Reports the purchase to the billing service at once, because a developer's machine has no store.
    void Buy(const String& transactionId) override {
        const auto input = New<ProcessEditorInput>();
        input->ProductId = Product->ProductId;
        input->TransactionId = transactionId;
        const auto url = BillingHelper::StoreSettings(DeviceOSId::None)->ProcessUrl;
        AppModel::Payments().SellWithoutStore(New<ProcessEditorPaymentCmd>(url, input));
    }
};

}

StartPaymentInfo StartPaymentInfo::FromCurrency(VirtualCurrencyType type) { return {.CurrencyType = type}; }

StartPaymentInfo StartPaymentInfo::FromOffer(const UserPromotionOffer& offer) {
    return {offer.PromotionId, offer.PackageId, offer.PromotionRunId, offer.TypeId, offer.VirtualCurrencyType};
}

/// Prepares a purchase. Execute() first asks the billing service to open a transaction, and then the store to sell the
/// product. `DeviceOSId::None` means a developer's machine, where the player pays nothing.
StartPayCmd::StartPayCmd(const Ref<IapProduct>& product, const StartPaymentInfo& info) : StoreCmd("StartPayCmd") {
    const auto device = BillingHelper::DeviceType();
    const auto settings = BillingHelper::StoreSettings(device);
    if (!settings) throw InvalidOperationException("INVALID DEVICE TYPE!");
    if (device == DeviceOSId::None)
        _startPaymentCmd = New<StartEditorPaymentCmd>(settings->StartUrl, product, info);
    else
        _startPaymentCmd = New<StartPaymentCmd>(settings->StartUrl, product, info);
}
StartPayCmd::~StartPayCmd() = default;

Ref<StartPayCmd> StartPayCmd::DisableErrorPopup() {
    _startPaymentCmd->DisableErrorPopup();
    return this;
}

void StartPayCmd::Execute() { ExecuteAsOwn(std::move(_startPaymentCmd)); }

}
