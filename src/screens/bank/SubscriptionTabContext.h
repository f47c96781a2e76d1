#pragma once

#include "base/Guid.h"
#include "model/market/UserSubscriptionData.h"
#include "model/payments/StartSubscriptionCmd.h"
#include "screens/controls/TimeControls.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

enum class FormType : int32_t;
class SubscriptionDto;

/// Something that subscriptions bring.
class SubscriptionBonusItemContext : public SimpleContext {
    VANTREL_OBJECT(SubscriptionBonusItemContext)
public:
    struct Parameters {
        Ref<const TrophyItemData> Trophy;
        vantrel::SubscriptionTypeId Type;  // the lowest one with it
        bool IsAvailable;                  // comes with the one that is shown
        bool IsOwned;                      // which the player has
    };
    IntProperty SubscriptionTypeId;
    BoolProperty IsAvailable, IsOwned;
    Child<TrophyItemContext> Trophy;

    void Set(const Parameters& parameters);
};

/// How much the insurance of a subscription still covers, in gold.
class InsuranceBonusProgressContext : public RefreshableContext {
    VANTREL_OBJECT(InsuranceBonusProgressContext)
public:
    IntProperty InsuranceLeft, InsuranceLimit;
    /// Until it begins anew.
    Child<CountdownTimerContext> BonusesExpirationTime;

    /// With the limit of another type. Without, of the one that the player has.
    void Set(vantrel::SubscriptionTypeId type);
    /// When the player gets another one; absent when his subscription ends before.
    static std::optional<DateTime> GetNext(const Subscription& subscription);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    std::optional<vantrel::SubscriptionTypeId> _type;
};

/// For how long one may subscribe.
class SubscriptionPeriodItemContext : public SimpleContext {
    VANTREL_OBJECT(SubscriptionPeriodItemContext)
public:
    struct Parameters {
        Ref<SubscriptionDto> Subscription;
        bool IsSelected;
        Action<const Ref<SubscriptionDto>&> OnSelect;
    };
    IntProperty PeriodInMonth;
    IntProperty Discount;  // percent
    BoolProperty IsSelected;

    void Set(const Parameters& parameters);
    void OnClick() { _onSelect(_subscription); }

private:
    Ref<SubscriptionDto> _subscription;
    Action<const Ref<SubscriptionDto>&> _onSelect;
};

/// The bank's tab with subscriptions: a tab for each type, and what the player has of it.
class SubscriptionTabContext : public RefreshableContext {
    VANTREL_OBJECT(SubscriptionTabContext)
public:
    BoolProperty IsActive;
    IntProperty TabIndex;  // from 0; the view changes it

    // The player's own one. Types are 0 when there is none.
    IntProperty ActiveSubscriptionTypeId, CurrentPeriodInMonth;
    BoolProperty IsActiveType;  // it's this one
    BoolProperty IsCanceled;
    StringProperty HowToCancel;  // or that nobody pays; "" when there is nothing to tell
    StringProperty EndCaption;   // "" where it can't be ended here
    Child<CountdownTimerContext> SubscriptionExpirationTimer;
    IntProperty NextSubscriptionTypeId, NextPeriodInMonth;

    // What the type on the tab brings.
    Child<ContextList<SubscriptionBonusItemContext>> Bonuses;
    Child<InsuranceBonusProgressContext> Insurance;
    IntProperty UserRobberiesCount, TotalRobberiesCount;  // with more spoils: left, and of how many
    BoolProperty HasGift, CanBeClaimed;

    Child<ContextList<SubscriptionPeriodItemContext>> Periods;
    /// The price of the selected one, or that it goes on; "" when the player has it.
    StringProperty BuyCaption;

    void Set(const UserReadGuard& user, FormType source, SubscriptionTypeId type);
    void ClaimGift();
    void PurchaseSubscription();
    void OnEnd();

protected:
    void SetUp() override { TabIndex.OnChange.Subscribe({this, &SubscriptionTabContext::MarkAsDirty}); }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    SubscriptionTypeId ShownType() const { return static_cast<SubscriptionTypeId>(TabIndex + 1); }
    void SetBonuses(const UserReadGuard& user, std::optional<SubscriptionTypeId> active);
    void SetPeriods(const Ref<Subscription>& own);
    void Renew(const Subscription& own);
    void OnSelect(const Ref<SubscriptionDto>& subscription);

    OpenShopClickType _source = OpenShopClickType::BankButton;
    Ref<SubscriptionDto> _chosen;  // by the player
    Ref<SubscriptionDto> _selected;
    Guid _exposureId;  // tells the server what came of the player's look at the selected one
    int32_t _exposed = 0;
};

}
