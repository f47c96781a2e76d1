#pragma once

#include "screens/forms/QuestStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Shows a gift. The player selects the rewards and collects them here.
class GiftRewardPopupContext : public PopupContextRefreshable<GiftRewardPopupState> {
    VANTREL_OBJECT(GiftRewardPopupContext)
    StringProperty Name, Description;
    Child<ContextList<SelectableTrophyItemGroupContext>> Rewards;

    void GetReward();
    void OnClose() { CloseImmediately(); }

protected:
    /// Fills the list only once, because a refresh would clear the player's selection.
    void Initialize(const UserReadGuard& user) override;
};

/// Shows a free offer.
class PromoGiftRewardPopupContext : public PopupContextRefreshable<PromoGiftRewardState> {
    VANTREL_OBJECT(PromoGiftRewardPopupContext)
    StringProperty Name, Description;
    /// The name of the asset bundle with the picture of the offer, or "" if it has none.
    StringProperty BannerName;
    Child<ContextList<TrophyItemContext>> Rewards;

    void GetReward();
    void OnClose() { CloseImmediately(); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// Shows the reward of a completed quest.
class QuestRewardPopupContext : public PopupContextRefreshable<QuestRewardPopupState> {
    VANTREL_OBJECT(QuestRewardPopupContext)
    StringProperty QuestName, OutroText;
    Child<ContextList<TrophyItemContext>> QuestReward;

    void OnGetRewardClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Returns the quest whose reward is shown, or null if the quest is already closed.
    Ref<QuestState> Find(const UserReadGuard& user) const;
};

/// Shows what each member gets when the alliance reaches a step of its mission.
class ChestRewardPopupContext : public PopupContext<ChestRewardState> {
    VANTREL_OBJECT(ChestRewardPopupContext)
    Child<ContextList<TrophyItemContext>> Items;

protected:
    void Set() override;
};

}
