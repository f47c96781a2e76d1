#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/PurchaseStates.h"

namespace vantrel {

/// Sells whatever it is opened with.
class PurchaseOfferContext : public PopupContext<PurchaseOfferState> {
    VANTREL_OBJECT(PurchaseOfferContext)
    StringProperty Title, Text;
    Child<ResourcesContext> Price;

    void OnBuy();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// Asks whether to improve something that the hero wears, or to turn it to dust.
class InventoryActionConfirmationPopupContext : public PopupContextRefreshable<InventoryActionState> {
    VANTREL_OBJECT(InventoryActionConfirmationPopupContext)
    StringProperty Title, Name, Picture, ActionButtonText;
    /// "Rare, Tier 2"
    StringProperty Rareness;
    // What it does; after the upgrade with the level that it will have, "" when it is turned to dust.
    StringProperty Bonuses, NewBonuses, UpgradeLevel;
    StringProperty ResultInfoText;  // the dust that it costs or gives
    StringProperty TimeInfoText;

    void OnAction();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
};

/// Until when no gift code can be entered. It closes itself then.
class IncorrectUsageGiftCodePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(IncorrectUsageGiftCodePopupContext)
    StringProperty TimeToNextTry;

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

/// Something outside of the sector needs more screws than the player has.
class MissingScrewsPopupContext : public PopupContext<MissingScrewsState> {
    VANTREL_OBJECT(MissingScrewsPopupContext)
    IntProperty MissingScrewsCount;
    BoolProperty HasScrewsKits;

    /// To the player's kits, or to where screws are won.
    void OnGoToMap();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// The subscription's insurance doesn't cover the healing. It closes itself once it does.
class InsuranceLimitPopupContext : public PopupContextRefreshable<InsuranceLimitState> {
    VANTREL_OBJECT(InsuranceLimitPopupContext)
    BoolProperty IsUsedUp;
    BoolProperty IsMaxSubscription;
    Child<CountdownTimerContext> InsuranceResetContext;

    void OnToSubscriptionsClicked();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
