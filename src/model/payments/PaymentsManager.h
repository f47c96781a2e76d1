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

/// Everything that is bought for real money. A purchase goes this way, and stays in the store until its end, so that
/// one that was interrupted is found again at the next start:
///
/// the store sold it; the billing service accepted it, and it waits; the game server credited it and says so in the
/// player's `UserBillingData`; the store is told that it is consumed.
///
/// For the main thread, unless said otherwise.
class PaymentsManager : public Implements<Object, IPaymentEventsProcessor> {
public:
    using Purchases = List<Ref<Purchase>>;

    const UserEvent<> OnProductsChange{"PaymentsManager.OnProductsChange"};
    /// What the store holds unconsumed.
    const UserEvent<> OnPurchasesChange{"PaymentsManager.OnPurchasesChange"};
    const UserEvent<> OnPurchasesSuccessful{"PaymentsManager.OnPurchasesSuccessful"};
    const UserEvent<> OnPurchasesValidated{"PaymentsManager.OnPurchasesValidated"};
    const UserEvent<> OnPurchasesFailed{"PaymentsManager.OnPurchasesFailed"};

    /// Whether the store is at work. From any thread.
    bool IsBusy() const noexcept { return _work != Work::None || _consumeQueue->IsBusy(); }
    /// Whether the store holds purchases that `ProcessLost` would send.
    bool HasPayments() const { return !_pending.IsNullOrEmpty(); }
    /// From any thread.
    bool CanMakePurchases() const;

    // What is sold, see `StoreCatalog`.

    const List<Ref<IapProduct>>& Products() const noexcept { return _catalog.Products(); }
    List<Ref<IapProduct>> GetVisibleProducts(const UserReadGuard& user) const {
        return _catalog.GetVisibleProducts(user);
    }
    List<Ref<SubscriptionDto>> GetSortedSubscriptions() const { return _catalog.Subscriptions(); }
    Ref<SubscriptionDto> GetSubscription(int32_t id) const { return _catalog.GetSubscription(id); }
    static DepositType GetDepositType();

    // With each sign-in.
    void ResetLoadStoreAttemptsCount() noexcept { _attemptToLoadStore = MaxAttemptsCount; }
    void LoadStore(const List<Ref<IapProduct>>& products,
                   const Dictionary<int32_t, Ref<SubscriptionDto>>& subscriptions);

    // Ask the store to sell. `payload` is the JSON of a `DeveloperPayload`, `hash` that of the player's id.
    void PurchaseItem(const IapProduct& product, const String& payload, const String& hash);
    void PurchaseSubscription(const SubscriptionDto& subscription, const String& payload, const String& hash);
    void UpdateSubscription(const SubscriptionDto& newSubscription, const SubscriptionDto& oldSubscription,
                            const String& payload, const String& hash);
    /// Of all purchases together; absent where each has its own.
    String GetReceipt() const { return _plugin ? _plugin->GetReceipt() : String(); }
    void UpdateReceipt();

    /// Sends what the store still holds to the billing service once more.
    void ProcessLost();
    /// Lets the billing service read the subscriptions from the receipt anew.
    void UpdateSubscriptionStatus();

    // From any thread.

    /// The billing service accepted them.
    void AddPurchases(const Purchases& purchases);
    bool IsWaiting(const Purchase& purchase) const;
    /// Closes those that the game server credited, and gives the others.
    Purchases TryClosePurchases(const Purchases& purchases, const List<Ref<BillingTransactionInfo>>& transactions);
    void TryCloseWaitingPurchases(const List<Ref<BillingTransactionInfo>>& transactions);
    void CloseSubscription(const Ref<Purchase>& purchase);
    /// Tells the store that the purchase is over, once.
    void Consume(const Ref<Purchase>& purchase) { TryConsume(purchase); }
    /// Where there is no store the billing service sells at once. That goes on until the player has what he bought.
    template <class TCmd>
    void SellWithoutStore(const Ref<TCmd>& sale) {
        _work = Work::Sells;
        sale->IfOk({this, &PaymentsManager::FetchSold})->IfError([self = Ref(this)] {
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

    /// What the store does. Nobody asked it to load, so nobody is told when that fails.
    enum class Work { None, Loads, Sells };

    void Buy(const Action<IPaymentsPlugin&>& ask);
    void ProcessPurchases(const Purchases& purchases);
    void AddPending(const Ref<Purchase>& purchase);
    void Close(const Ref<Purchase>& purchase);
    void ReportSuccess() const;
    void FetchSold();
    bool TryConsume(const Ref<Purchase>& purchase);
    void AskToConsume(const Ref<Purchase>& purchase);
    /// The store still has it.
    void OnNotConsumed();
    void AskForStore();
    void AskForStoreAgain();
    void Fail(const PaymentError& error);
    void OnLoaded();

    Ref<IPaymentsPlugin> _plugin;
    int32_t _attemptToLoadStore = MaxAttemptsCount;
    std::atomic<Work> _work = Work::None;
    bool _isLostAwaited = false;
    StoreCatalog _catalog;
    Purchases _pending;  // as the store has them
    HashSet<String> _processed = HashSet<String>::New();  // orders that are on their way to the billing service
    const Ref<ConsumeQueue> _consumeQueue =
        New<ConsumeQueue>(Action<const Ref<Purchase>&>(this, &PaymentsManager::AskToConsume));

    mutable std::mutex _lock;  // over what follows; nothing is called under it
    Purchases _waiting = Purchases::New();
};

}
