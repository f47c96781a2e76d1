#pragma once

#include "screens/bank/BankItem.h"
#include "screens/bank/PromotionPackContext.h"
#include "screens/bank/SubscriptionTabContext.h"
#include "screens/controls/GlobalEventItems.h"

namespace vantrel {

/// The button of a tab in the shop. It shows hints about the offers on the tab.
class BankTabInfoContext : public RefreshableContext {
    VANTREL_OBJECT(BankTabInfoContext)
public:
    /// True if the tab contains offers or products. `ShowHot` is true if one of the offers is marked as special.
    BoolProperty IsActive;
    BoolProperty ShowHot;
    StringProperty BadgeText;

    void Set(bool isActive, const List<Ref<UserPromotionOffer>>& offers);

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;

private:
    List<Ref<UserPromotionOffer>> _offers;
};

/// The screen of the shop, where things are sold for real money.
class BankFormContext : public FormContext<BankState> {
    VANTREL_OBJECT(BankFormContext)
    /// Contains the `BankTabType` of the selected tab. The view changes it when the player selects another tab.
    IntProperty TabIndex;
    /// Scrolls the list to its start.
    TriggerProperty ResetCamera;
    Child<BankTabInfoContext> OffersInfo, BuffsInfo, PackagesInfo, TopazesInfo;
    Child<ContextList<BlueLightItemContext>> BlueLight;
    // The content of the current tab.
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
    /// Returns the offers in the order in which the tab shows them.
    List<Ref<OfferData>> MakeOffers(const UserReadGuard& user, const List<Ref<UserPromotionOffer>>& offers);

    std::optional<int64_t> _targetOfferId;
    int32_t _depositsCount = 0;  // number of payments before the player has opened the shop
    EventSubscriber _events;
};

}
