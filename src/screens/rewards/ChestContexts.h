#pragma once

#include "net/QuietRequest.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// What was in chests. The player may open the next one here.
class GachaChestActivityPopupContext : public PopupContext<GachaChestActivityState> {
    VANTREL_OBJECT(GachaChestActivityPopupContext)
    StringProperty Header, Description;
    StringProperty Picture;  // in `Pictures/Rewards`
    Child<ContextList<TrophyItemContext>> RewardsList;
    BoolProperty CanActivateNext;
    /// The player has no more, but an offer of the bank does.
    BoolProperty AvialbleInPack;
    /// There was more than is shown.
    BoolProperty HasMore;

    void OnOpenNext();
    void OnToOffer();
    void OnMoreClick();

protected:
    void Set() override;

private:
    Ref<UserPrize> _total;
};

/// All that was in the chests.
class GachaChestDetailedInfoContext : public FormContext<GachaChestDetailedInfoState> {
    VANTREL_OBJECT(GachaChestDetailedInfoContext)
    Child<ContextList<TrophyItemContext>> RewardsList;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// A chest that opens by itself after a while in the game.
class SessionChestLoyaltyContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(SessionChestLoyaltyContext)
    StringProperty TimeForPresent;
    BoolProperty IsFinished;
    BoolProperty HasReward;  // the server has told what it is
    BoolProperty IsLoading;  // until it has
    Child<ContextList<TrophyItemContext>> Gifts;

    void ButtonGetOnClick();
    void OnClose() { Close(false); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Only the server knows what is inside.
    const Ref<QuietRequest> _calculation = New<QuietRequest>();
};

/// A chest that payments have earned, with what is inside.
class BlueLightPopupContext : public PopupContextRefreshable<BlueLightState> {
    VANTREL_OBJECT(BlueLightPopupContext)
    StringProperty Name;
    StringProperty TotalValue;  // in gold
    Child<ContextList<TrophyItemContext>> Content;
    BoolProperty ShowOpenButton;
    /// What was inside is the player's now.
    BoolProperty Opened;
    BoolProperty CanGoToItems;

    void OnOpenChest();
    void OnOpenBlackmarket();
    void OnClose() { Close(true); }
    void OnClosed() override;

protected:
    void Initialize(const UserReadGuard& user) override;

private:
    int32_t _chestId = 0;
};

/// The gifts of a subscription.
class SubscriptionGiftPopupContext : public PopupContext<SubscriptionGiftState> {
    VANTREL_OBJECT(SubscriptionGiftPopupContext)
    Child<ContextList<TrophyItemContext>> Rewards;

    void OnClosed() override { CurrentState()->OnCloseCallback.SafeInvoke(); }

protected:
    void Set() override;
};

}
