#pragma once

#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Shows a gift from the support for VIP players, for example for a birthday or after a long absence. Each gift is the
/// reward of a quest.
class VipQuestPopupContext : public PopupContextRefreshable<QuestRewardPopupState> {
    VANTREL_OBJECT(VipQuestPopupContext)
    StringProperty Name, Description, BannerName;
    BoolProperty CanClaimRewards;
    Child<ContextList<TrophyItemContext>> QuestReward;

    virtual void OnClaimReward();
    void OnClose() { CloseImmediately(); }
    /// The player also gets the reward by closing the popup, unless the stores are full and the player wants to make
    /// room first.
    void OnClosed() override;

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
    /// Returns the quest whose reward is shown. If the quest has ended, closes the popup and returns null.
    Ref<QuestState> GetQuestOrClose();
    /// Takes the reward. If the stores are too small, warns the player first. The popup closes after the player has
    /// received the reward.
    void Take(const Ref<QuestState>& quest, const List<int32_t>& chosen, const Action<>& whenTaken);

private:
    /// True after a tap on the button, until the reward is collected. If the stores are too full and the player refuses
    /// the reward for this reason, it stays true. Closing the popup then doesn't collect the reward.
    bool _mayHaveRefused = false;
};

/// A gift with rewards to select from.
class VipOfferQuestPopupContext : public VipQuestPopupContext {
    VANTREL_OBJECT(VipOfferQuestPopupContext)
    Child<ContextList<SelectableTrophyItemGroupContext>> Rewards;

    void OnClaimReward() override;

protected:
    /// Fills the list only once, because a refresh would clear the player's selection.
    void Initialize(const UserReadGuard& user) override;
};

/// Invites the player to the support for VIP players. The support sends a code that the player enters here.
class VipJoinQuestPopupContext : public VipQuestPopupContext {
    VANTREL_OBJECT(VipJoinQuestPopupContext)
    StringProperty InputCode{""};
    StringProperty CongratulationsText;
    StringProperty Steps;
    BoolProperty CanJoin;
    BoolProperty IsAlreadyJoined;  // true if the player has joined and must enter the code

    void OnJoin();
    void OnSubmit();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
