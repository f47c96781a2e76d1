#pragma once

#include "model/player/UserRef.h"
#include "screens/controls/TimeControls.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class QuestState;
class UserPromotionOffer;

/// Leads to a tab of the bank with offers.
class PromotionButtonContext : public SimpleContext {
    VANTREL_OBJECT(PromotionButtonContext)
public:
    struct Params {
        int32_t TabIndex;
        List<Ref<UserPromotionOffer>> Offers;  // at least one
        Action<> OnExpired;
    };
    IntProperty TabIndex;
    BoolProperty HasSpecial;
    IntProperty NewCount;
    /// Of the offer that the player should see first.
    Child<CountdownTimerContext> Timer;

    void Set(const Params& params);
    void OnClick();
};

/// The player's offers and his VIP status on the main screen.
class MainSceneOffersContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneOffersContext)
    Child<ContextList<PromotionButtonContext>> PromotionButtons;
    IntProperty FreePacksCount;  // gifts for some days, of which he may choose one
    BoolProperty IsVipAvailable, IsVipActive;
    IntProperty VipLevel;
    Child<CountdownTimerContext> VipTime;
    BoolProperty HasVipQuest;
    StringProperty VipQuestName;  // a word for its occasion
    Child<CountdownTimerContext> VipQuestTime;  // if that ends

    void OnFreePackClick();
    void OnVipClick();
    void OnVipQuestClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<QuestState> _vipQuest;
};

}
