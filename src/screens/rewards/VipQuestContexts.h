#pragma once

#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// A quest of the support for important players: a gift for his birthday, or for coming back.
class VipQuestPopupContext : public PopupContextRefreshable<QuestRewardPopupState> {
    VANTREL_OBJECT(VipQuestPopupContext)
    StringProperty Name, Description, BannerName;
    BoolProperty CanClaimRewards;
    Child<ContextList<TrophyItemContext>> QuestReward;

    virtual void OnClaimReward();
    void OnClose() { Close(true); }
    /// However the player leaves it, he gets his reward, unless he makes room for it first.
    void OnClosed() override;

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;
    /// Null when it is over: then the popup closes.
    Ref<QuestState> GetQuestOrClose();
    /// Warns of full stores first. The popup closes when he has it.
    void Take(const Ref<QuestState>& quest, const List<int32_t>& chosen, const Action<>& whenTaken);

private:
    bool _isWarned = false;  // and hasn't said that he takes it all the same
};

/// One with rewards to choose from.
class VipOfferQuestPopupContext : public VipQuestPopupContext {
    VANTREL_OBJECT(VipOfferQuestPopupContext)
    Child<ContextList<SelectableTrophyItemGroupContext>> Rewards;

    void OnClaimReward() override;

protected:
    /// Once: another filling would forget what was chosen.
    void Initialize(const UserReadGuard& user) override;
};

/// Invites the player to that support. He joins with a code that it sends him.
class VipJoinQuestPopupContext : public VipQuestPopupContext {
    VANTREL_OBJECT(VipJoinQuestPopupContext)
    StringProperty InputCode{""};
    StringProperty CongratulationsText;
    StringProperty Steps;
    BoolProperty CanJoin;
    BoolProperty IsAlreadyJoined;  // and his code is awaited

    void OnJoin();
    void OnSubmit();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
