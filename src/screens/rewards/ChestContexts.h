#pragma once

#include "net/QuietRequest.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/RewardStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"

namespace vantrel {

/// Shows the content of opened chests, or says that expired chests were removed. The player can open the next chest
/// here.
class GachaChestActivityPopupContext : public PopupContext<GachaChestActivityState> {
    VANTREL_OBJECT(GachaChestActivityPopupContext)
    StringProperty Header, Description;
    StringProperty Picture;  // name of a picture in `Pictures/Rewards`
    BoolProperty HasRewards;  // false for expired chests, whose content the player has missed
    Child<ContextList<TrophyItemContext>> RewardsList;
    BoolProperty CanActivateNext;
    /// True if the player has no more chests but can buy some in an offer.
    BoolProperty IsAvailableInPack;
    /// True if there are more rewards than the popup shows.
    BoolProperty HasMore;

    void OnOpenNext();
    void OnToOffer();
    void OnMoreClick();

protected:
    void Set() override;

private:
    void ShowTexts(GachaChestActivation type, const String& chestName, int32_t count);

    Ref<UserPrize> _total;
};

/// Lists all rewards from the opened chests. `GachaChestActivityPopupContext` shows only some of them, and opens this
/// screen when the player wants to see more.
class GachaChestDetailedInfoContext : public FormContext<GachaChestDetailedInfoState> {
    VANTREL_OBJECT(GachaChestDetailedInfoContext)
    Child<ContextList<TrophyItemContext>> RewardsList;

protected:
    void Refresh(const UserReadGuard& user) override;
};

/// Shows a chest that the player gets after being in the game for some time. Until then, shows the remaining time.
class SessionChestLoyaltyContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(SessionChestLoyaltyContext)
    StringProperty TimeForPresent;
    BoolProperty IsFinished;
    BoolProperty HasReward;  // true if the server has sent the content
    BoolProperty IsLoading;  // true until the server has sent the content
    Child<ContextList<TrophyItemContext>> Gifts;

    void ButtonGetOnClick();
    void OnClose() { CloseInNextFrame(); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Requests the content of the chest, because only the server knows it.
    const Ref<QuietRequest> _contentRequest = New<QuietRequest>();
};

/// Shows the content of a chest that the player has earned by payments.
class BlueLightPopupContext : public PopupContextRefreshable<BlueLightState> {
    VANTREL_OBJECT(BlueLightPopupContext)
    StringProperty Name;
    StringProperty TotalValue;  // in gold
    Child<ContextList<TrophyItemContext>> Content;
    /// Says which resources from the chest don't fit into the stores. Empty if there are none, or if the chest was
    /// opened.
    StringProperty LossWarning;
    BoolProperty ShowOpenButton;
    /// True if the chest was opened and the player has received its content.
    BoolProperty Opened;
    BoolProperty CanGoToItems;

    void OnOpenChest();
    void OnOpenBlackmarket();
    void OnClose() { CloseImmediately(); }
    void OnClosed() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;

private:
    int32_t _chestId = 0;
};

/// Shows the gifts of a subscription.
class SubscriptionGiftPopupContext : public PopupContext<SubscriptionGiftState> {
    VANTREL_OBJECT(SubscriptionGiftPopupContext)
    Child<ContextList<TrophyItemContext>> Rewards;

    void OnClosed() override { CurrentState()->OnCloseCallback.SafeInvoke(); }

protected:
    void Set() override;
};

}
