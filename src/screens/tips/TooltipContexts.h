#pragma once

#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

/// \file
/// What tooltips show that no other popup does. See `DescriptionPopupBinding`.

namespace vantrel {

/// A text, and what may be said besides.
class ItemDescriptionContext : public PopupContext<ItemDescriptionState> {
    VANTREL_OBJECT(ItemDescriptionContext)
    StringProperty Text, AdditionalInformation;
    BoolProperty ShowFAQButton;

    /// To the article.
    void OnFaqClick();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

class FlagItemContext : public SimpleContext {
    VANTREL_OBJECT(FlagItemContext)
    /// What one is worth, and how many there are.
    IntProperty Points, Value;

    void Set(const std::pair<int32_t, int32_t>& countOfCategory);
};

/// How many flags of each kind a battle has brought, or cost.
class FlagItemsPopupContext : public PopupContext<FlagItemsState> {
    VANTREL_OBJECT(FlagItemsPopupContext)
    Child<ContextList<FlagItemContext>> Flags;

protected:
    void Set() override;
};

/// What is in a chest that payments earn.
class BluelightChestRewardPopupContext : public PopupContextRefreshable<BlueLightState> {
    VANTREL_OBJECT(BluelightChestRewardPopupContext)
    StringProperty Name;
    StringProperty TotalValue;  // in gold
    Child<ContextList<TrophyItemContext>> Content;

protected:
    void Refresh(const UserReadGuard& user) override;
};

}
