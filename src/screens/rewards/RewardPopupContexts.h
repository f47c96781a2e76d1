#pragma once

#include "screens/forms/QuestStates.h"
#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// A quest that is a gift, with all that there is to choose. The player gets it here.
class GiftRewardPopupContext : public PopupContextRefreshable<GiftRewardPopupState> {
    VANTREL_OBJECT(GiftRewardPopupContext)
    StringProperty Name, Description;
    Child<ContextList<SelectableTrophyItemGroupContext>> Rewards;

    void GetReward();
    void OnClose() { Close(true); }

protected:
    /// Once: another filling would forget what was chosen.
    void Initialize(const UserReadGuard& user) override;
};

/// An offer that costs nothing.
class PromoGiftRewardPopupContext : public PopupContextRefreshable<PromoGiftRewardState> {
    VANTREL_OBJECT(PromoGiftRewardPopupContext)
    StringProperty Name, Description;
    /// A bundle of the promotion content, "" for none.
    StringProperty BannerName;
    Child<ContextList<TrophyItemContext>> Rewards;

    void GetReward();
    void OnClose() { Close(true); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// A completed quest.
class QuestRewardPopupContext : public PopupContextRefreshable<QuestRewardPopupState> {
    VANTREL_OBJECT(QuestRewardPopupContext)
    StringProperty QuestName;
    Child<ContextList<TrophyItemContext>> QuestReward;

    void OnGetRewardClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Null once it is closed.
    Ref<QuestState> Find(const UserReadGuard& user) const;
};

/// What a step of the alliance's mission gives.
class ChestRewardPopupContext : public PopupContext<ChestRewardState> {
    VANTREL_OBJECT(ChestRewardPopupContext)
    Child<ContextList<TrophyItemContext>> Items;

protected:
    void Set() override;
};

}
