#pragma once

#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

/// \file
/// Contexts that are used only in tooltips. `DescriptionPopupBinding` opens them.

namespace vantrel {

/// A tooltip with a text, additional information and a link to the help.
class ItemDescriptionContext : public PopupContext<ItemDescriptionState> {
    VANTREL_OBJECT(ItemDescriptionContext)
    StringProperty Text, AdditionalInformation;
    BoolProperty ShowFAQButton;

    /// Closes the tooltip and opens the help, if it has an article about the shown item.
    void OnFaqClick();

protected:
    bool NullableState() const override { return false; }
    void Set() override;
};

class FlagItemContext : public Context {
    VANTREL_OBJECT(FlagItemContext)
    /// `Points` is the number of points for one flag. `Value` is the number of flags.
    IntProperty Points, Value;

    void Set(const std::pair<int32_t, int32_t>& countOfCategory);
};

/// Shows how many flags of each type were won or lost in a battle.
class FlagItemsPopupContext : public PopupContext<FlagItemsState> {
    VANTREL_OBJECT(FlagItemsPopupContext)
    Child<ContextList<FlagItemContext>> Flags;

protected:
    void Set() override;
};

/// Shows the content of a chest of the event "blue light". Players earn these chests by payments.
class BluelightChestRewardPopupContext : public PopupContextRefreshable<BlueLightState> {
    VANTREL_OBJECT(BluelightChestRewardPopupContext)
    StringProperty Name;
    StringProperty TotalValue;  // in gold
    Child<ContextList<TrophyItemContext>> Content;

protected:
    void Refresh(const UserReadGuard& user) override;
};

}
