#pragma once

#include "screens/market/MarketFormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

/// Parameters of the popup where the player gets temporary slots for outposts (`AdditionalSlotsContext`).
class AdditionalSlotsState : public StateFor<PopupType::AdditionalSlotsApplyingPopup> {
public:
    /// True if the player has just activated the first temporary slot. The popup then says so.
    bool IsFirstOpen;
    explicit AdditionalSlotsState(bool isFirstOpen) : IsFirstOpen(isFirstOpen) {}
};

/// Shows the slots for outposts that the player has for a limited time, and the items that add more.
class AdditionalSlotsContext : public PopupContextRefreshable<AdditionalSlotsState> {
    VANTREL_OBJECT(AdditionalSlotsContext)
public:
    Child<ContextList<MarketOfferContext>> ActiveItems;
    BoolProperty IsFirstActive;
    /// Explains what the player can do next.
    StringProperty ActivationText;

    /// Uses an item for a temporary slot. The first slot is activated immediately. After that, the player chooses
    /// between a new slot and more time for an existing one.
    static void Use(const Ref<const BlackMarketItem>& item);

    void OnOkCallback();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

}
