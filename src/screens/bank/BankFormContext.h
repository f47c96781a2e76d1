#pragma once

#include "screens/bank/BankItem.h"
#include "screens/bank/PromotionPackContext.h"
#include "screens/bank/SubscriptionTabContext.h"
#include "screens/controls/GlobalEventItems.h"

namespace vantrel {

/// What a tab's button tells about its offers.
class BankTabInfoContext : public RefreshableContext {
    VANTREL_OBJECT(BankTabInfoContext)
public:
    /// There is something to buy.
    BoolProperty IsActive;
    BoolProperty ShowHot;
    StringProperty BageText;

    void Set(bool isActive, const List<Ref<UserPromotionOffer>>& offers);

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;

private:
    List<Ref<UserPromotionOffer>> _offers;
};

/// Everything that costs real money.
class BankFormContext : public FormContext<BankState> {
    VANTREL_OBJECT(BankFormContext)
    /// A `BankTabType`. The view changes it.
    IntProperty TabIndex;
    /// What is shown begins anew.
    TriggerProperty ResetCamera;
    Child<BankTabInfoContext> OffersInfo, BuffsInfo, PackagesInfo, TopazesInfo;
    Child<ContextList<BlueLightItemContext>> BlueLight;
    // Of the tab.
    Child<DynamicContextList<PromotionPackContext>> Offers;
    Child<ContextList<BankItem>> BankItems;
    Child<SubscriptionTabContext> Subscriptions;

    void Close() override;

    static bool SellsAnything(const UserReadGuard& user, BankTabType type);

protected:
    void SetUp() override { TabIndex.OnChange.Subscribe({this, &BankFormContext::OnTabIndexChange}); }
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabIndexChange();
    void OnFormClosed(FormType type);
    /// In the order in which the tab shows them.
    List<Ref<OfferData>> MakeOffers(const UserReadGuard& user, const List<Ref<UserPromotionOffer>>& offers);

    std::optional<int64_t> _targetOfferId;
    int32_t _depositsCount = 0;  // before this visit
    EventSubscriber _events;
};

}
