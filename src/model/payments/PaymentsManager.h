#pragma once

#include <atomic>
#include <mutex>

#include "base/HashSet.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/payments/ConsumeQueue.h"
#include "model/payments/PaymentsPlugin.h"
#include "model/payments/StoreCatalog.h"

namespace vantrel {

class BillingTransactionInfo;
class SubscriptionDto;
enum class DepositType : int32_t;

/// Manages everything that players buy for real money. A purchase has these steps:
///
/// 1. The store sells it.
/// 2. The billing service accepts it. The purchase now waits for the game server.
/// 3. The game server gives the player the items. The player's `UserBillingData` then lists the purchase.
/// 4. The client asks the store to consume the purchase. Then the player can buy the product again.
///
/// The store keeps a purchase until the last step. This way, the next start of the game finds interrupted purchases and
/// completes them.
///
/// Use this class only on the main thread, unless a function says otherwise.
class PaymentsManager : public Implements<Object, IPaymentEventsProcessor> {
public:
    using Purchases = List<Ref<Purchase>>;

    const UserEvent<> OnProductsChange{"PaymentsManager.OnProductsChange"};
    /// Raised when the list of unfinished purchases has changed. A purchase is finished when the store has consumed it.
    const UserEvent<> OnPurchasesChange{"PaymentsManager.OnPurchasesChange"};
    const UserEvent<> OnPurchasesSuccessful{"PaymentsManager.OnPurchasesSuccessful"};
    const UserEvent<> OnPurchasesValidated{"PaymentsManager.OnPurchasesValidated"};
    const UserEvent<> OnPurchasesFailed{"PaymentsManager.OnPurchasesFailed"};

    /// Returns true while the store loads the products, sells something or consumes a purchase. Thread-safe.
    bool IsBusy() const noexcept { return _work != Work::None || _consumeQueue->IsBusy(); }
    /// Returns true if the store has purchases that aren't finished yet. ProcessLost() sends them to the billing
    /// service again.
    bool HasPayments() const { return !_pending.IsNullOrEmpty(); }
    /// Returns true if the player can start a purchase now. Thread-safe.
    bool CanMakePurchases() const;

    // The products for sale. See `StoreCatalog`.

    const List<Ref<IapProduct>>& Products() const noexcept { return _catalog.Products(); }
    List<Ref<IapProduct>> GetVisibleProducts(const UserReadGuard& user) const {
        return _catalog.GetVisibleProducts(user);
    }
    List<Ref<SubscriptionDto>> GetSortedSubscriptions() const { return _catalog.Subscriptions(); }
    Ref<SubscriptionDto> GetSubscription(int32_t id) const { return _catalog.GetSubscription(id); }
    static DepositType GetDepositType();

    // Call these functions at each sign-in, in this order. LoadStore() loads the products from the store. If this
    // fails, it is tried again `MaxAttemptsCount` times. ResetLoadStoreAttemptsCount() allows these attempts again.
    void ResetLoadStoreAttemptsCount() noexcept { _attemptToLoadStore = MaxAttemptsCount; }
    void LoadStore(const List<Ref<IapProduct>>& products,
                   const Dictionary<int32_t, Ref<SubscriptionDto>>& subscriptions);

    // Functions that start a purchase in the store. `payload` is a `DeveloperPayload` as JSON. `hash` is the hash of
    // the player's id. The store uses it to recognise the player, but can't read the id.
    void PurchaseItem(const IapProduct& product, const String& payload, const String& hash);
    void PurchaseSubscription(const SubscriptionDto& subscription, const String& payload, const String& hash);
    void UpdateSubscription(const SubscriptionDto& newSubscription, const SubscriptionDto& oldSubscription,
                            const String& payload, const String& hash);
    /// Returns the common receipt of all purchases, or null if the store gives each purchase its own receipt.
    String GetReceipt() const { return _plugin ? _plugin->GetReceipt() : String(); }
    void UpdateReceipt();

    /// Sends the purchases that the store hasn't consumed yet to the billing service again.
    void ProcessLost();
    /// Asks the billing service to check the player's subscriptions again. Does nothing on devices without an Apple
    /// store.
    void UpdateSubscriptionStatus();

    // The following functions are thread-safe.

    /// Adds purchases that the billing service has accepted. They wait until the game server has given the player their
    /// items.
    void AddPurchases(const Purchases& purchases);
    bool IsWaiting(const Purchase& purchase) const;
    /// `transactions` lists purchases whose items the player has already received. Asks the store to consume these, and
    /// returns the other purchases.
    Purchases TryClosePurchases(const Purchases& purchases, const List<Ref<BillingTransactionInfo>>& transactions);
    void TryCloseWaitingPurchases(const List<Ref<BillingTransactionInfo>>& transactions);
    void CloseSubscription(const Ref<Purchase>& purchase);
    /// Asks the store to consume the purchase. Further calls for the same purchase do nothing.
    void Consume(const Ref<Purchase>& purchase) { TryConsume(purchase); }
    /// Completes a purchase on a machine without a store. The billing service confirms the sale at once. The manager
    /// stays busy until the player has the purchased items.
    template <class TCmd>
    void SellWithoutStore(const Ref<TCmd>& sale) {
        _work = Work::Selling;
        sale->IfOk({this, &PaymentsManager::LoadBoughtItems})->IfError([self = Ref(this)] {
            self->_work = Work::None;
        })->Execute();
    }

    void OnInitCompleteSuccess() override;
    void OnInitFailed(const PaymentError& error) override;
    void OnStoreProductsLoadSuccess(const List<Ref<Product>>& products) override;
    void OnStorePurchasesLoadSuccess(const Purchases& purchases) override;
    void OnStoreLoadFailed(const PaymentError& error) override;
    void OnPurchasesSuccess(const Purchases& purchases) override;
    void OnPurchaseFailed(const PaymentError& error) override;
    void OnConsumeSuccess() override;
    void OnConsumeFailed(const PaymentError& error) override;
    void OnErrorOccurred(const PaymentError& error) override;

protected:
    void SetUp() override;

private:
    static constexpr int32_t MaxAttemptsCount = 1;

    /// The current task of the store. Errors during `Loading` aren't shown, because the player hasn't started this
    /// task.
    enum class Work { None, Loading, Selling };

    void Buy(const Action<IPaymentsPlugin&>& startPurchase);
    void ProcessPurchases(const Purchases& purchases);
    void AddPending(const Ref<Purchase>& purchase);
    void Close(const Ref<Purchase>& purchase);
    void ReportSuccess() const;
    void LoadBoughtItems();
    bool TryConsume(const Ref<Purchase>& purchase);
    void AskToConsume(const Ref<Purchase>& purchase);
    /// Call this if the store has failed to consume the current purchase. Adds the purchase to `_pending` again, so
    /// that it is completed later.
    void OnNotConsumed();
    void AskForStore();
    void AskForStoreAgain();
    void Fail(const PaymentError& error);
    void OnLoaded();

    Ref<IPaymentsPlugin> _plugin;
    int32_t _attemptToLoadStore = MaxAttemptsCount;
    std::atomic<Work> _work = Work::None;
    bool _mustProcessLoaded = false;  // true if ProcessLost() must run when the store has loaded its purchases
    StoreCatalog _catalog;
    Purchases _pending;  // purchases that the store hasn't consumed yet
    HashSet<String> _beingProcessed =
        HashSet<String>::New();  // orders that are currently being sent to the billing service
    const Ref<ConsumeQueue> _consumeQueue =
        New<ConsumeQueue>(Action<const Ref<Purchase>&>(this, &PaymentsManager::AskToConsume));

    mutable std::mutex _lock;  // protects the fields below; don't call other code while it is held
    Purchases _waiting = Purchases::New();
};

}
