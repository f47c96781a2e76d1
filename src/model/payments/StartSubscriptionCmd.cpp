#include "model/payments/StartSubscriptionCmd.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "json/JsonMain.h"
#include "model/market/SubscriptionSettings.h"
#include "model/market/UserSubscriptionData.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/BillingSettings.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/payments/StoreRecords.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/settings/FeatureSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/HttpFailover.h"
#include "net/ServerTimeManager.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/side/BillingCmd.h"

namespace vantrel {

static constinit Logger Log("StartSubscriptionBaseCmd");

static Ref<Subscription> ActiveSubscription(const UserReadGuard& user) {
    const auto& data = user.RawGameData()->SubscriptionData;
    const auto current = data ? data->CurrentSubscription : nullptr;
    return current && current->IsActive ? current : nullptr;
}

class CheckSubscriptionInput : public Object {
    VANTREL_OBJECT(CheckSubscriptionInput)
    String AppKey;
    String ReceiptData;
};
VANTREL_TYPE(CheckSubscriptionInput, Object,
    FIELD(AppKey, "a"),
    FIELD(ReceiptData, "r"))

class CheckSubscriptionOutput : public Object {
    VANTREL_OBJECT(CheckSubscriptionOutput)
    bool CanStart = false;
};
VANTREL_TYPE(CheckSubscriptionOutput, Object,
    FIELD(CanStart, "s"))

/// Asks the billing service whether the player can buy a subscription on this device. On iOS, all players who use a
/// device share one receipt from Apple. If the receipt already contains another player's subscription, this player
/// can't buy one.
class CheckSubscriptionCmd : public BillingCmd<CheckSubscriptionCmd, CheckSubscriptionInput, CheckSubscriptionOutput> {
public:
    explicit CheckSubscriptionCmd(const String& url) : BillingCmd(url, MakeInput()) {}

    bool CanStart() const { return !Response()->Output() || Response()->Output()->CanStart; }

protected:
    /// Returns true to skip the check. Only a player who buys a first subscription on iOS needs it, because only
    /// Apple's receipt is shared by the players of a device. A player who already has a subscription doesn't buy
    /// another one, but changes its plan.
    bool OnStarting() override {
        return BillingHelper::DeviceType() != DeviceOSId::iOs || ActiveSubscription(AppModel::ReadUser());
    }
    /// Shows an error if the device's receipt already contains another player's subscription.
    void OnOk(const Ref<CheckSubscriptionOutput>&) override {
        if (!CanStart() && _errorPopupEnabled)
            HandleError(New<FaultDto>(static_cast<int32_t>(ErrorCode::InAppSubscriptionAlreadyBought)));
    }

private:
    static Ref<CheckSubscriptionInput> MakeInput() {
        auto input = New<CheckSubscriptionInput>();
        input->AppKey = BillingHelper::AppKey();
        input->ReceiptData = AppModel::Payments().GetReceipt();
        return input;
    }
};

class SubscriptionCustomDataDto : public Object {
    VANTREL_OBJECT(SubscriptionCustomDataDto)
    std::optional<OpenShopClickType> SubscriptionOpenShopTypeId;
    String SubscriptionExposureId;
};
VANTREL_TYPE(SubscriptionCustomDataDto, Object,
    FIELD(SubscriptionOpenShopTypeId, "w"),
    FIELD(SubscriptionExposureId, "e"))

class StartSubscriptionInput : public Object {
    VANTREL_OBJECT(StartSubscriptionInput)
    int32_t SubscriptionId = 0;
    String AppKey;
    String CustomData;
    String UserSocialId;
    String Email;
    int32_t SegmentId = 0;
    int32_t PaymentMethodId = BillingHelper::PaymentMethodId;
    double Amount = 0;
    String Currency;
    String AdditionalData;
};
VANTREL_TYPE(StartSubscriptionInput, Object,
    FIELD(SubscriptionId, "sb"),
    FIELD(AppKey, "ak"),
    FIELD(CustomData, "cd"),
    FIELD(UserSocialId, "ui"),
    FIELD(Email, "em"),
    FIELD(SegmentId, "si"),
    FIELD(PaymentMethodId, "pm"),
    FIELD(Amount, "am"),
    FIELD(Currency, "cu"),
    FIELD(AdditionalData, "ad"))

class StartSubscriptionOutput : public Object {
    VANTREL_OBJECT(StartSubscriptionOutput)
    String ProductId;
    int32_t PaymentSystem = 0;
    String TransactionId;
};
VANTREL_TYPE(StartSubscriptionOutput, Object,
    FIELD(ProductId, "data"),
    FIELD(PaymentSystem, "paymentSystem"),
    FIELD(TransactionId, "txId"))

/// Creates the request that tells the billing service which subscription the player wants to buy. `customData` says on
/// which screen the player has decided to buy it. It can be null.
static Ref<StartSubscriptionInput> MakeStartInput(const SubscriptionDto& subscription,
                                                  const Ref<SubscriptionCustomDataDto>& customData) {
    auto input = New<StartSubscriptionInput>();
    input->SubscriptionId = subscription.Id;
    input->AppKey = BillingHelper::AppKey();
    if (customData) input->CustomData = JsonMain::ToJsonStr(customData);
    input->UserSocialId = BillingHelper::UserSocialId();
    input->Email = BillingHelper::Email();
    input->SegmentId = AppModel::Settings().GameServer()->SegmentId();
    input->Amount = subscription.Amount;
    input->Currency = subscription.Currency;
    return input;
}

class StartSubscriptionBaseCmd
    : public BillingCmd<StartSubscriptionBaseCmd, StartSubscriptionInput, StartSubscriptionOutput> {
public:
    StartSubscriptionBaseCmd(const String& url, const Ref<SubscriptionDto>& subscription,
                             const Ref<SubscriptionCustomDataDto>& customData)
        : BillingCmd(url, MakeStartInput(*subscription, customData)), _newSubscription(subscription) {}

protected:
    /// Returns true to send no request. This happens if the player already has a subscription and changes its plan,
    /// because the billing service already has a transaction for this subscription.
    bool OnStarting() override {
        auto& payments = AppModel::Payments();
        if (!payments.CanMakePurchases())
            throw InvalidOperationException("Bad request. The user cannot make purchases.");
        const auto user = AppModel::ReadUser();
        const auto current = ActiveSubscription(user);
        if (!current) return false;
        if (!IsFromThisStore(*current))
            throw ClientLogicException(ErrorCode::InAppSubscriptionInvalidPlatform,
                                       "Invalid platform for subscription.");
        _oldSubscription = payments.GetSubscription(current->SubscriptionId);
        // Without the old plan, the store would sell a second subscription instead of changing the current one.
        if (!_oldSubscription)
            throw ClientLogicException(ErrorCode::InAppPurchaseError,
                                       "The current subscription isn't offered any more");
        _currentTransactionId = current->TransactionId;
        return true;
    }

    /// `output` is null if OnStarting() has returned true, because no request was sent. The change of the plan then
    /// belongs to the transaction of the current subscription.
    void OnOk(const Ref<StartSubscriptionOutput>& output) override {
        const auto transactionId = output ? output->TransactionId : _currentTransactionId;
        if (String::IsNullOrEmpty(transactionId))
            throw InvalidOperationException("The billing service gave no transaction for the subscription");
        Buy(transactionId, output);
    }

    virtual void Buy(const String& transactionId, const Ref<StartSubscriptionOutput>&) {
        const auto payload =
            JsonMain::ToJsonStr(New<DeveloperPayload>(transactionId, static_cast<bool>(_oldSubscription)));
        MainThread::DispatchOrEnqueue("StartSubscriptionBaseCmd.PayNative",
                                      [self = Ref(this), payload] { self->PayNative(payload); });
    }

    const Ref<SubscriptionDto> _newSubscription;
    Ref<SubscriptionDto> _oldSubscription;  // set only for a change of plan

private:
    /// Returns true if the subscription was bought in the store of this device.
    static bool IsFromThisStore(const Subscription& subscription) {
        switch (BillingHelper::DeviceType()) {
        case DeviceOSId::None: return true;
        case DeviceOSId::iOs: return subscription.PurchasingPlatformId == PurchasingPlatformId::Ios;
        case DeviceOSId::Android: return subscription.PurchasingPlatformId == PurchasingPlatformId::Android;
        default: return false;
        }
    }

    /// Asks the store to sell the new subscription. If the player already has one, the new subscription replaces it.
    void PayNative(const String& payload) {
        const auto& buyer = Request()->Dto->UserSocialId;
        if (BillingHelper::UserSocialId() != buyer)
            return Log.Warn("The purchase ends here: another account has logged in since it began");
        auto& payments = AppModel::Payments();
        const auto hash = BillingHelper::GetHash(buyer);
        if (!payments.CanMakePurchases()) {
            if (_errorPopupEnabled) HandleError(New<FaultDto>());
        } else if (_oldSubscription) {
            payments.UpdateSubscription(*_newSubscription, *_oldSubscription, payload, hash);
        } else {
            payments.PurchaseSubscription(*_newSubscription, payload, hash);
        }
    }

    String _currentTransactionId;
};

namespace {

class ProcessSubscriptionEditorInput : public Object {
    VANTREL_OBJECT(ProcessSubscriptionEditorInput)
    String ProductId;
    String TransactionId;
    std::optional<DateTime> ExpireDate;
    SubscriptionNotificationType Type{};
    std::optional<int32_t> NewSubscriptionId;
};
VANTREL_TYPE(ProcessSubscriptionEditorInput, Object,
    FIELD(ProductId, "p"),
    FIELD(TransactionId, "t"),
    FIELD(ExpireDate, "ed"),
    FIELD(Type, "o"),
    FIELD(NewSubscriptionId, "ns"))

}

class ProcessSubscriptionEditorCmd
    : public BillingCmd<ProcessSubscriptionEditorCmd, ProcessSubscriptionEditorInput, Void> {
public:
    ProcessSubscriptionEditorCmd(const String& url, const Ref<ProcessSubscriptionEditorInput>& input)
        : BillingCmd(url, input) {
        // The request can be repeated, because the service sells nothing twice in the same transaction.
        SetFailover(HttpFailover::ByGameServer());
    }
};

namespace {

/// Buys a subscription on a developer's machine. This machine has no store, so the client reports to the billing
/// service at once that the purchase is complete.
class StartSubscriptionEditorCmd : public StartSubscriptionBaseCmd {
public:
    using StartSubscriptionBaseCmd::StartSubscriptionBaseCmd;

protected:
    /// Reports the purchase to the billing service at once, because a developer's machine has no store.
    void Buy(const String& transactionId, const Ref<StartSubscriptionOutput>& output) override {
        // The simulated subscription expires after `days`. Each of its months has `PeriodInDays` days.
        const double days = Features()->Subscriptions->PeriodInDays * _newSubscription->PeriodInMonths;
        const auto input = New<ProcessSubscriptionEditorInput>();
        input->TransactionId = transactionId;
        input->ExpireDate = AppModel::ServerTime().UtcNow() + TimeSpan::FromDays(days);
        if (output) {
            input->ProductId = output->ProductId;
            input->Type = SubscriptionNotificationType::FirstPurchase;
        } else {  // the player already has a subscription and changes its plan
            input->ProductId = _newSubscription->BundleId;
            input->Type = SubscriptionNotificationType::ChangePlan;
            input->NewSubscriptionId = _newSubscription->Id;
        }
        const auto url = BillingHelper::StoreSettings(DeviceOSId::None)->ProcessSubscriptionUrl;
        AppModel::Payments().SellWithoutStore(New<ProcessSubscriptionEditorCmd>(url, input));
    }
};

}

/// Prepares the purchase of a subscription. Execute() first checks whether the player can buy it. `DeviceOSId::None`
/// means a developer's machine, where the player pays nothing.
StartSubscriptionCmd::StartSubscriptionCmd(const Ref<SubscriptionDto>& subscription, OpenShopClickType form,
                                           const String& exposureId)
    : StoreCmd("StartSubscriptionCmd") {
    const auto device = BillingHelper::DeviceType();
    const auto settings = BillingHelper::StoreSettings(device);
    if (!settings) throw InvalidOperationException(Format("Invalid device type. ({0})", device));
    _checkCmd = New<CheckSubscriptionCmd>(settings->CheckSubscriptionUrl);
    if (device == DeviceOSId::None) {
        _cmd = New<StartSubscriptionEditorCmd>(settings->StartSubscriptionUrl, subscription, nullptr);
    } else {
        const auto customData = New<SubscriptionCustomDataDto>();
        customData->SubscriptionOpenShopTypeId = form;
        customData->SubscriptionExposureId = exposureId;
        _cmd = New<StartSubscriptionBaseCmd>(settings->StartSubscriptionUrl, subscription, customData);
    }
}
StartSubscriptionCmd::~StartSubscriptionCmd() = default;

/// Asks the billing service whether the player can buy a subscription. If the answer is yes, OnChecked() starts the
/// purchase.
void StartSubscriptionCmd::Execute() {
    // The check calls its callbacks without waiting for the main thread. This is safe, because they report to this
    // command's `Notifier`, which calls the caller's callbacks on the right thread.
    const auto checkCmd = std::move(_checkCmd);
    checkCmd->SwitchNotifierToSyncMode()
        ->IfStarting([self = Ref(this)] { self->Notifier.OnStarting(); })
        ->IfOk([self = Ref(this)](const Ref<CheckSubscriptionCmd>& checkCmd) { self->OnChecked(*checkCmd); })
        ->IfError([self = Ref(this)](const Ref<CheckSubscriptionCmd>& checkCmd) {
            self->FaultDto = checkCmd->Response()->FaultDto;
            self->Notifier.OnError();
            self->Notifier.OnFinished();
        })
        ->Execute();
}

/// Starts the purchase if the player can buy a subscription. Otherwise reports an error to the caller.
void StartSubscriptionCmd::OnChecked(const CheckSubscriptionCmd& check) {
    if (check.CanStart()) {
        const auto purchaseCmd = std::move(_cmd);
        ReportAll(purchaseCmd);  // passes the events of the purchase on to the caller
        purchaseCmd->Execute();
    } else {
        Notifier.OnError();
        Notifier.OnFinished();
    }
}

/// Creates the request that renews, cancels or refunds a subscription on a developer's machine, which has no store.
/// Usually the player does this in the store, and the store informs the billing service. Here the client informs the
/// billing service itself.
ChangeSimulatedSubscriptionCmd::ChangeSimulatedSubscriptionCmd(const Subscription& subscription,
                                                               SubscriptionNotificationType type)
    : StoreCmd("ChangeSimulatedSubscriptionCmd") {
    const auto input = New<ProcessSubscriptionEditorInput>();
    input->TransactionId = subscription.TransactionId;
    if (const auto soldSubscription = AppModel::Payments().GetSubscription(subscription.SubscriptionId))
        input->ProductId = soldSubscription->BundleId;
    input->Type = type;
    // A cancelled subscription is renewed by a request to change the plan. The new plan is the current one.
    if (type == SubscriptionNotificationType::ChangePlan) input->NewSubscriptionId = subscription.SubscriptionId;
    _cmd = New<ProcessSubscriptionEditorCmd>(BillingHelper::StoreSettings(DeviceOSId::None)->ProcessSubscriptionUrl,
                                             input);
}
ChangeSimulatedSubscriptionCmd::~ChangeSimulatedSubscriptionCmd() = default;

/// Sends the change of the subscription to the billing service. If the request was successful, loads the player's new
/// state before the caller is notified.
void ChangeSimulatedSubscriptionCmd::Execute() {
    const auto cmd = std::move(_cmd);
    cmd->SwitchNotifierToSyncMode()
        ->IfStarting([self = Ref(this)] { self->Notifier.OnStarting(); })
        ->IfOk([self = Ref(this)] {
            // The game server's answer to any request contains all changes of the player's state. So send a request
            // that has no other effect.
            New<TryCompleteQuestCmd>(QuestCompletionByClientCode::None)
                ->IfOver([self] {
                    self->Notifier.OnOk();
                    self->Notifier.OnFinished();
                })
                ->Execute();
        })
        ->IfError([self = Ref(this)](const Ref<ProcessSubscriptionEditorCmd>& cmd) {
            self->FaultDto = cmd->Response()->FaultDto;
            self->Notifier.OnError();
            self->Notifier.OnFinished();
        })
        ->Execute();
}

}
