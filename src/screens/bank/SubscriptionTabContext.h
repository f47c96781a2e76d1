#pragma once

#include "base/Guid.h"
#include "model/market/UserSubscriptionData.h"
#include "model/payments/StartSubscriptionCmd.h"
#include "screens/controls/TimeControls.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

enum class FormType : int32_t;
class SubscriptionDto;

/// A bonus that subscriptions contain.
class SubscriptionBonusItemContext : public Context {
    VANTREL_OBJECT(SubscriptionBonusItemContext)
public:
    struct Parameters {
        Ref<const TrophyItemData> Trophy;
        vantrel::SubscriptionTypeId Type;  // the lowest type that contains the bonus
        bool IsAvailable;                  // true if the selected type contains the bonus
        bool IsOwned;                      // true if the player's subscription contains the bonus
    };
    IntProperty SubscriptionTypeId;
    BoolProperty IsAvailable, IsOwned;
    Child<TrophyItemContext> Trophy;

    void Set(const Parameters& parameters);
};

/// Shows how much gold the insurance of a subscription still pays for healing troops.
class InsuranceBonusProgressContext : public RefreshableContext {
    VANTREL_OBJECT(InsuranceBonusProgressContext)
public:
    IntProperty InsuranceLeft, InsuranceLimit;
    DoubleProperty DaysToRevive;  // how long the hospital can revive lost troops
    /// Time until the insurance is available in full again.
    Child<CountdownTimerContext> BonusesExpirationTime;

    /// Shows the insurance of this type of subscription. Before the first call, the insurance of the player's own
    /// subscription is shown.
    void Set(vantrel::SubscriptionTypeId type);
    /// Returns the time when the insurance is available in full again. Returns null if the subscription ends before
    /// that time.
    static std::optional<DateTime> GetNext(const Subscription& subscription);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    std::optional<vantrel::SubscriptionTypeId> _type;
};

/// A period that the player can subscribe for.
class SubscriptionPeriodItemContext : public Context {
    VANTREL_OBJECT(SubscriptionPeriodItemContext)
public:
    struct Parameters {
        Ref<SubscriptionDto> Subscription;
        bool IsSelected;
        Action<const Ref<SubscriptionDto>&> OnSelect;
    };
    IntProperty PeriodInMonth;
    IntProperty Discount;  // in percent
    BoolProperty IsSelected;

    void Set(const Parameters& parameters);
    void OnClick() { _onSelect(_subscription); }

private:
    Ref<SubscriptionDto> _subscription;
    Action<const Ref<SubscriptionDto>&> _onSelect;
};

/// The shop's tab with the subscriptions. There is an inner tab for each type. It also shows the player's current
/// subscription.
class SubscriptionTabContext : public RefreshableContext {
    VANTREL_OBJECT(SubscriptionTabContext)
public:
    BoolProperty IsActive;
    IntProperty TabIndex;  // starts at 0; the view also changes it

    // The player's current subscription. The type is 0 if there is none.
    IntProperty ActiveSubscriptionTypeId, CurrentPeriodInMonth;
    BoolProperty IsActiveType;  // true if the selected tab shows the type of the player's subscription
    BoolProperty IsCancelled;
    StringProperty HowToCancel;  // how to cancel, or a note that purchases are free; can be ""
    StringProperty EndCaption;   // label of the button for ending the subscription, or "" if that isn't possible here
    Child<CountdownTimerContext> SubscriptionExpirationTimer;
    IntProperty NextSubscriptionTypeId, NextPeriodInMonth;

    // The benefits of the selected type.
    Child<ContextList<SubscriptionBonusItemContext>> Bonuses;
    Child<InsuranceBonusProgressContext> Insurance;
    // Raids with increased loot: remaining number and total number.
    IntProperty UserRobberiesCount, TotalRobberiesCount;
    BoolProperty HasGift, CanBeClaimed;

    Child<ContextList<SubscriptionPeriodItemContext>> Periods;
    /// The caption of the button that buys the selected period, usually the price. "" hides the button, because the
    /// player can't buy the current subscription again unless it was cancelled.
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
    void ReportSelectionToServer();
    void Renew(const Subscription& own);
    void OnSelect(const Ref<SubscriptionDto>& subscription);

    OpenShopClickType _source = OpenShopClickType::BankButton;
    Ref<SubscriptionDto> _chosen;  // the player's choice, or null
    Ref<SubscriptionDto> _selected;
    Guid _exposureId;  // identifies this view of the selected subscription in reports to the server
    int32_t _exposed = 0;
};

}
