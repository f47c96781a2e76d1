#pragma once

#include "screens/controls/ResourcesContext.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/PurchaseStates.h"

namespace vantrel {

/// A popup that offers something for a price, for example more slots for items. The parameters contain the texts and
/// the price.
class PurchaseOfferContext : public PopupContext<PurchaseOfferState> {
    VANTREL_OBJECT(PurchaseOfferContext)
    StringProperty Title, Text;
    Child<ResourcesContext> Price;

    void OnBuy();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// Asks for a confirmation before an item of the hero is upgraded or turned into dust.
class InventoryActionConfirmationPopupContext : public PopupContextRefreshable<InventoryActionState> {
    VANTREL_OBJECT(InventoryActionConfirmationPopupContext)
    StringProperty Title, Name, Picture, ActionButtonText;
    /// For example "Rare, Tier 2".
    StringProperty Rareness;
    // The current bonuses, and the level and bonuses after the upgrade. `NewBonuses` and `UpgradeLevel` are "" if the
    // item is turned into dust.
    StringProperty Bonuses, NewBonuses, UpgradeLevel;
    StringProperty ResultInfoText;  // the amount of dust that this costs or gives
    StringProperty TimeInfoText;

    void OnAction();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowDismantling(const UserReadGuard& user, SceneObject& item);
    void ShowUpgrade(const UserReadGuard& user, SceneObject& item);
    void ShowTime(TimeSpan time);
};

/// Opens if the player has entered too many wrong gift codes. Shows how long the player must wait before the next
/// attempt, and closes when this time is over.
class IncorrectUsageGiftCodePopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(IncorrectUsageGiftCodePopupContext)
    StringProperty TimeToNextTry;

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
};

/// Players need screws to build and upgrade outposts on the map. This popup opens if the player has too few of them.
class MissingScrewsPopupContext : public PopupContext<MissingScrewsState> {
    VANTREL_OBJECT(MissingScrewsPopupContext)
    IntProperty MissingScrewsCount;
    BoolProperty HasScrewsKits;

    /// Opens the list of the player's items if it contains packs of screws. Otherwise opens the Screw Factory, where
    /// the player can collect screws. If the factory is missing or destroyed, the player can build or repair it there.
    void OnFindScrews();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

/// Opens if the subscription's insurance can't pay for healing the troops. Closes automatically as soon as the
/// insurance can pay again.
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
