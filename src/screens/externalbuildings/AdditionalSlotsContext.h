#pragma once

#include "screens/market/MarketFormContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// `PopupType::AdditionalSlotsApplyingPopup`
class AdditionalSlotsState : public Object {
public:
    /// The player has just got his first one.
    bool IsFirstOpen;
    explicit AdditionalSlotsState(bool isFirstOpen) : IsFirstOpen(isFirstOpen) {}
};

/// Places for buildings on the map that items open for some weeks: those that are open, and the items for more.
class AdditionalSlotsContext : public PopupContextRefreshable<AdditionalSlotsState> {
    VANTREL_OBJECT(AdditionalSlotsContext)
public:
    Child<ContextList<MarketOfferContext>> ActiveItems;
    BoolProperty IsFirstActive;
    /// What the player can do next.
    StringProperty ActivationText;

    /// What such an item does: the first place at once, otherwise the player chooses.
    static void Use(const Ref<const BlackMarketItem>& item);

    void OnOkCallback();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
