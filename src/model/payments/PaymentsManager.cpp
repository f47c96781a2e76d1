#include "model/payments/PaymentsManager.h"

#include "base/text/Format.h"
#include "core/GlobalEvents.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "core/StaticEvent.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/market/SubscriptionSettings.h"
#include "model/market/UserSubscriptionData.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/ProcessPayCmd.h"
#include "model/payments/ProcessSubscriptionCmd.h"
#include "model/payments/Products.h"
#include "model/payments/StoreRecords.h"
#include "model/payments/UserBillingData.h"
#include "model/player/DepositType.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/FaultDto.h"
#include "platform/social/FacebookTrackingManager.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/ErrorManager.h"
#include "services/game/BaseGameCmd.h"
#include "services/settings/DeviceData.h"

namespace vantrel {

VANTREL_MANAGER(Payments, PaymentsManager)

static constinit Logger Log("PaymentsManager");

namespace {

template <class T>
int32_t CountOf(const T& items) {
    return items ? items.Count() : 0;
}

void SetEditState(UserEditState state) { StaticEvent::DispatchEnqueue(GlobalEventUserEditStateChanged{state}); }

bool HasOrder(const List<Ref<Purchase>>& purchases, const Purchase& purchase) {
    return purchases.Any([&](const auto& each) { return String::EqualsIgnoreCase(each->OrderId, purchase.OrderId); });
}

/// Removes the purchases that are listed in `transactions` from the list `purchases`. Returns the removed purchases.
/// The game server has already given the player their items. The caller's list changes too, because copies of a `List`
/// share their elements.
List<Ref<Purchase>> RemoveCredited(List<Ref<Purchase>> purchases,
                                   const List<Ref<BillingTransactionInfo>>& transactions) {
    auto creditedPurchases = List<Ref<Purchase>>::New();
    for (const auto& transaction : transactions) {
        const auto purchase = purchases.FirstOrDefault([&](const auto& each) {
            return String::EqualsIgnoreCase(transaction->ClientTransactionId, each->OrderId);
        });
        if (purchase && purchases.Remove(purchase)) creditedPurchases.Add(purchase);
    }
    return creditedPurchases;
}

void LogError(const PaymentError& error) {
    Log.ErrorFormat("PaymentManager operation failed: [Code={0}] [ErrorCode={1}] [Message={2}]",
                    static_cast<int32_t>(error.Code), error.Code, error.Message);
}

/// Call this if the store still has an older purchase of the product, whose items the player hasn't received yet.
/// Offers a new login, which sends such purchases to the billing service again.
void OfferNewLogin(const FaultDto& fault) {
    GlobalEventGameCmdError error;
    error.Message = AppModel::Errors().GetMessage(fault, ErrorSource::GameCommand);
    error.Buttons = ErrorDialogResult::Relogin | ErrorDialogResult::No;
    error.ResultProcessingAction = [](ErrorDialogResult result) {
        if (result == ErrorDialogResult::Relogin)
            StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::Default()});
    };
    StaticEvent::DispatchEnqueue(error);
}

/// Call this after a purchase has failed or the player has cancelled it. Lets the player use the screens again, which
/// were blocked during the purchase. Shows an error message, unless the player has cancelled the purchase.
void ShowPaymentError(const PaymentError& error) {
    LogError(error);
    SetEditState(UserEditState::Unblocked);
    if (error.Code == EPaymentErrorCode::InAppUserCancelled) {
        if (AppModel::IsActive()) FacebookTrackingManager::LogPurchaseCancelled(BillingHelper::UserSocialId());
        return;
    }
    FaultDto fault(static_cast<int32_t>(error.Code));
    fault.Message = error.Message;
    fault.Exception = error.Exception;
    if (error.Code == EPaymentErrorCode::InAppItemAlreadyOwned)
        OfferNewLogin(fault);
    else
        BillingHelper::ShowError(fault);
}

}

/// Connects to the store of the device, if the device has one. Errors are only logged, so that the player can still
/// play.
void PaymentsManager::SetUp() {
    Log.Info("PaymentsManager: start initial process.");
    try {
        _plugin = PaymentsPlugin::Create();
        if (_plugin) _plugin->Initialize(this);
    } catch (...) {
        Log.Error("The store can't be used", ExceptionRef::Current());
        _plugin = nullptr;
    }
}

bool PaymentsManager::CanMakePurchases() const {
    // Without a store plugin, purchases are possible only with the simulated store of a developer's machine.
    const bool can = _plugin ? _plugin->CanMakePurchases() : BillingHelper::DeviceType() == DeviceOSId::None;
    if (can && !IsBusy()) return true;
    Log.ErrorFormat("PaymentsPlugin.CanMakePurchases() = [{0}]; !IsBusy = [{1}] ", can, !IsBusy());
    return false;
}

DepositType PaymentsManager::GetDepositType() {
    const bool isAndroid = BillingHelper::DeviceType() == DeviceOSId::Android;
    return isAndroid ? DepositType::GooglePlayDollars : DepositType::AppStoreDollars;
}

void PaymentsManager::UpdateReceipt() {
    if (_plugin) _plugin->UpdateReceipt();
}

void PaymentsManager::LoadStore(const List<Ref<IapProduct>>& products,
                                const Dictionary<int32_t, Ref<SubscriptionDto>>& subscriptions) {
    _catalog.Set(products, subscriptions);
    Log.InfoFormat("PaymentsManager. Load store. In-app products count='{0}', subscriptions count='{1}'.",
                   CountOf(products), CountOf(subscriptions));
    AskForStore();
}

/// Asks the store for the prices of all products, and for purchases that aren't finished. The store answers later. On a
/// device without a store, there is nothing to wait for, so the screens are notified at once. Does nothing if the game
/// server offers no products.
void PaymentsManager::AskForStore() {
    _work = Work::None;
    const auto ids = _catalog.StoreIds();
    if (ids.Count() == 0) return;
    switch (const auto device = BillingHelper::DeviceType()) {
    case DeviceOSId::iOs:
    case DeviceOSId::Android:
        if (!_plugin) return OnProductsChange.Enqueue();
        _work = Work::Loading;
        try {
            _plugin->LoadStore(ids);
        } catch (...) {
            const auto e = ExceptionRef::Current();
            OnStoreLoadFailed({EPaymentErrorCode::InAppInventoryLoadFailed, e->Message(), e});
        }
        return;
    case DeviceOSId::WinStandalone:
        Log.Warn("WinStandalone builds don't support purhcases.");
        return OnProductsChange.Enqueue();
    case DeviceOSId::None: return OnProductsChange.Enqueue();
    default: throw ArgumentOutOfRangeException(Format("DeviceType {0}", device));
    }
}

void PaymentsManager::AskForStoreAgain() {
    MainThread::Enqueue("PaymentManager.TryLoadStore", {this, &PaymentsManager::AskForStore});
}

/// Calls `startPurchase`, which opens the purchase dialog of the store. The store reports the result later. Does
/// nothing if the device has no store.
void PaymentsManager::Buy(const Action<IPaymentsPlugin&>& startPurchase) {
    if (!_plugin) return;
    _work = Work::Selling;
    try {
        startPurchase(*_plugin);
    } catch (...) {
        const auto e = ExceptionRef::Current();
        OnPurchaseFailed({EPaymentErrorCode::InAppPurchaseError, e->Message(), e});
    }
}

void PaymentsManager::PurchaseItem(const IapProduct& product, const String& payload, const String& hash) {
    Buy([&](IPaymentsPlugin& plugin) { plugin.PurchaseItem(product.ProductId, payload, hash); });
}

void PaymentsManager::PurchaseSubscription(const SubscriptionDto& subscription, const String& payload,
                                           const String& hash) {
    Buy([&](IPaymentsPlugin& plugin) { plugin.PurchaseSubscription(subscription.BundleId, payload, hash); });
}

void PaymentsManager::UpdateSubscription(const SubscriptionDto& newSubscription, const SubscriptionDto& oldSubscription,
                                         const String& payload, const String& hash) {
    Buy([&](IPaymentsPlugin& plugin) {
        plugin.UpdateSubscription(newSubscription.BundleId, oldSubscription.BundleId, payload, hash);
    });
}

void PaymentsManager::ProcessLost() {
    // Lost purchases are paid, but the player hasn't received them yet. If the store is still loading them, only
    // remember that this function must run again afterwards.
    _mustProcessLoaded = _work == Work::Loading;
    if (_mustProcessLoaded || !HasPayments()) return;
    Log.InfoFormat("Process unconsumed purchase's [Count={0}]", _pending.Count());
    ProcessPurchases(_pending);
}

/// Sends paid purchases to the billing service, which checks them. Subscriptions and other products need different
/// requests, which are sent one after the other. The player can't do anything else until both requests have finished.
void PaymentsManager::ProcessPurchases(const Purchases& purchases) {
    // Never send a purchase in two requests at once. The billing service would answer the second request that it
    // already knows the purchase. The client would then close the purchase, although the player may not have received
    // the items yet.
    const auto newPurchases =
        purchases.Where([&](const auto& each) { return !_beingProcessed.Contains(each->OrderKey()); });
    if (newPurchases.Count() == 0) return;
    const auto receipt = GetReceipt();
    const auto subscriptions = newPurchases.Where([&](const auto& each) { return _catalog.IsSubscription(*each); });
    const auto products = newPurchases.Where([&](const auto& each) { return !_catalog.IsSubscription(*each); });
    // There are new purchases, so at least one of these commands isn't null.
    const auto productCmd = products.Count() ? New<ProcessPayCmd>(products, receipt) : nullptr;
    const auto subscriptionCmd = subscriptions.Count() ? New<ProcessSubscriptionCmd>(subscriptions, receipt) : nullptr;

    for (const auto& each : newPurchases) _beingProcessed.Add(each->OrderKey());
    const auto blockScreens = [] { SetEditState(UserEditState::Blocked); };
    const auto finish = [self = Ref(this), newPurchases] {  // runs after the last request
        for (const auto& each : newPurchases) self->_beingProcessed.Remove(each->OrderKey());
        SetEditState(UserEditState::Unblocked);
    };
    if (productCmd) productCmd->IfFinished(finish);
    if (!subscriptionCmd) return productCmd->IfStarting(blockScreens)->Execute();
    // Send the other products when the request for the subscriptions has finished, even if it has failed.
    subscriptionCmd->IfStarting(blockScreens)
        ->IfFinished([productCmd, finish] {
            if (productCmd)
                productCmd->Execute();
            else
                finish();
        })
        ->Execute();
}

/// Apple's store can renew a subscription without the game, and the receipt lists all purchases of the player.
void PaymentsManager::UpdateSubscriptionStatus() {
    if (BillingHelper::DeviceType() != DeviceOSId::iOs) return;
    if (!Features()->Subscriptions->Enabled) return;
    const auto receipt = GetReceipt();
    if (String::IsNullOrEmpty(receipt)) return;
    const auto noNewPurchases = Purchases::New();
    New<ProcessSubscriptionCmd>(noNewPurchases, receipt)
        ->IfStarting([] { SetEditState(UserEditState::Blocked); })
        ->IfFinished([] { SetEditState(UserEditState::Unblocked); })
        ->Execute();
}

void PaymentsManager::AddPurchases(const Purchases& purchases) {
    const std::lock_guard lock(_lock);
    for (const auto& purchase : purchases)
        if (!HasOrder(_waiting, *purchase)) _waiting.Add(purchase);
}

bool PaymentsManager::IsWaiting(const Purchase& purchase) const {
    const std::lock_guard lock(_lock);
    return HasOrder(_waiting, purchase);
}

PaymentsManager::Purchases PaymentsManager::TryClosePurchases(const Purchases& purchases,
                                                              const List<Ref<BillingTransactionInfo>>& transactions) {
    if (purchases.IsNullOrEmpty() || transactions.IsNullOrEmpty()) return purchases;
    const auto open = purchases.Clone();
    for (const auto& purchase : RemoveCredited(open, transactions)) Close(purchase);
    return open;
}

/// Call this after the game server has given the player the items of these transactions. Closes the purchases that
/// belong to the transactions: asks the store to consume them, so that the player can buy the products again.
void PaymentsManager::TryCloseWaitingPurchases(const List<Ref<BillingTransactionInfo>>& transactions) {
    if (transactions.IsNullOrEmpty()) return;
    Purchases creditedPurchases;
    {  // release the lock before other code is called
        const std::lock_guard lock(_lock);
        creditedPurchases = RemoveCredited(_waiting, transactions);
    }
    for (const auto& purchase : creditedPurchases) Close(purchase);
}

void PaymentsManager::ReportSuccess() const {
    AppModel::Advertising().Report(EAdvertisingEvent::BecomeDepositor);
    AppModel::Advertising().Report(EAdvertisingEvent::Deposit);
    if (const auto user = BillingHelper::UserSocialId(); !String::IsNullOrEmpty(user))
        FacebookTrackingManager::LogFirstPurchase(user);
    OnPurchasesValidated.Enqueue();
}

void PaymentsManager::Close(const Ref<Purchase>& purchase) {
    if (TryConsume(purchase)) ReportSuccess();
}

void PaymentsManager::CloseSubscription(const Ref<Purchase>& purchase) {
    Consume(purchase);
    ReportSuccess();
}

/// Call this after the player has bought something. Requests the player's new state from the game server, and notifies
/// the screens when it has arrived.
void PaymentsManager::LoadBoughtItems() {
    // The answer to every request contains all changes of the player's state. So send a request that has no other
    // effect.
    New<TryCompleteQuestCmd>(QuestCompletionByClientCode::None)
        ->NotCancel()
        ->IfOver([self = Ref(this)] {
            self->_work = Work::None;
            self->OnProductsChange.Enqueue();
            self->OnPurchasesChange.Enqueue();
            self->OnPurchasesValidated.Enqueue();
        })
        ->Execute();
}

bool PaymentsManager::TryConsume(const Ref<Purchase>& purchase) {
    if (BillingHelper::DeviceType() == DeviceOSId::Android && _catalog.IsSubscription(*purchase)) return false;
    return _consumeQueue->Add(purchase);
}

/// Tells the store that a purchase is finished. Then the store forgets it, and the player can buy the product again.
/// Also removes all purchases of this product from `_pending`, the list of unfinished purchases. If the call fails,
/// OnNotConsumed() adds the purchase to this list again.
void PaymentsManager::AskToConsume(const Ref<Purchase>& purchase) {
    const auto productId = purchase->ProductId;
    Log.InfoFormat("Consume item [ProductId={0}]", productId);
    if (_pending && _pending.RemoveAll([&](const auto& each) { return each->ProductId == productId; }) > 0)
        OnPurchasesChange.Enqueue();
    try {
        _plugin->ConsumeItem(productId);
    } catch (...) {
        Log.Error("Failed to consume item", ExceptionRef::Current());
        OnNotConsumed();
    }
}

void PaymentsManager::OnNotConsumed() {
    if (const auto purchase = _consumeQueue->OnFailed()) AddPending(purchase);
}

/// Remembers a purchase that isn't finished yet, so that it can be sent to the billing service again later.
void PaymentsManager::AddPending(const Ref<Purchase>& purchase) {
    // The store may report a purchase again although it is already finished. Ignore the purchase then.
    if (_consumeQueue->Has(*purchase)) return;
    if (!_pending) _pending = Purchases::New();
    if (HasOrder(_pending, *purchase)) return;
    _pending.Add(purchase);
    OnPurchasesChange.Enqueue();
}

void PaymentsManager::OnInitCompleteSuccess() { Log.Info("OnInitCompleteSuccess"); }

void PaymentsManager::OnInitFailed(const PaymentError& error) {
    Log.Info("OnInitFailed");
    Fail(error);
}

void PaymentsManager::OnLoaded() {
    // Loading is finished, so reset the state `Loading`. The store reports products and purchases separately, and the
    // player may have started a purchase between the two reports. `_work` then has another state, which must stay.
    auto loads = Work::Loading;
    _work.compare_exchange_strong(loads, Work::None);
}

void PaymentsManager::OnStoreProductsLoadSuccess(const List<Ref<Product>>& products) {
    Log.InfoFormat("Store products loading success: [Products={0}]", CountOf(products));
    OnLoaded();
    if (products) _catalog.SetPrices(products);
    OnProductsChange.Enqueue();
}

void PaymentsManager::OnStorePurchasesLoadSuccess(const Purchases& purchases) {
    Log.InfoFormat("Store purchases loading success: [Purchases={0}]", CountOf(purchases));
    OnLoaded();
    _pending = purchases;
    OnPurchasesChange.Enqueue();
    if (_mustProcessLoaded) ProcessLost();
}

void PaymentsManager::OnStoreLoadFailed(const PaymentError& error) {
    if (_attemptToLoadStore-- < 1) return Fail(error);
    Log.WarnFormat("PaymentManager load store failed: [Code={0}] [ErrorCode={1}] [Message={2}]. Start next attempt",
                   static_cast<int32_t>(error.Code), error.Code, error.Message);
    AskForStoreAgain();
}

/// The store calls this after the player has paid. Sends the purchases to the billing service, which checks them.
void PaymentsManager::OnPurchasesSuccess(const Purchases& purchases) {
    _work = Work::None;
    if (purchases.IsNullOrEmpty()) {
        Log.ErrorFormat("OnPurchasesSuccessEvent: purchases is {0}", purchases ? "empty" : "null");
        // The player has paid, but the store's report doesn't contain the purchase. Load the store's own list of
        // purchases again, which must contain it. The purchases in this list are then sent to the billing service.
        _mustProcessLoaded = true;
        return AskForStoreAgain();
    }
    Log.InfoFormat("Purchases success: [Count={0}]", purchases.Count());
    for (const auto& purchase : purchases) {
        Log.InfoFormat("Purchase: [ProductId={0}]", purchase->ProductId);
        AddPending(purchase);  // if the next request fails, the purchase is sent again later
    }
    OnPurchasesSuccessful.Enqueue();
    // Purchases can be processed only while a player's state is loaded. Otherwise ProcessLost() processes them after
    // the sign-in.
    if (AppModel::IsActive()) ProcessPurchases(purchases);
}

void PaymentsManager::OnPurchaseFailed(const PaymentError& error) {
    Log.Info("OnPurchaseFailed");
    if (error.Code == EPaymentErrorCode::InAppItemAlreadyOwned && _pending)
        for (const auto& each : _pending) Log.ErrorFormat("[UP]. product = [{0}]", each->ProductId);
    Fail(error);
}

void PaymentsManager::OnConsumeSuccess() {
    Log.Info("Consume success");
    _consumeQueue->OnConsumed();
}

void PaymentsManager::OnConsumeFailed(const PaymentError& error) {
    Log.Info("OnConsumeFailed");
    OnNotConsumed();
    ShowPaymentError(error);
}

void PaymentsManager::OnErrorOccurred(const PaymentError& error) {
    Log.ErrorFormat("Error occurred: Code = {0}, Message = {1}", static_cast<int32_t>(error.Code), error.Message);
}

/// Ends the current work after an error. The player sees the error only if it isn't about loading the products.
void PaymentsManager::Fail(const PaymentError& error) {
    if (_work.exchange(Work::None) == Work::Loading)
        LogError(error);
    else
        ShowPaymentError(error);
}

}
