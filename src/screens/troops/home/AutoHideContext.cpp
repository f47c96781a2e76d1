#include "screens/troops/home/AutoHideContext.h"

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"

namespace vantrel {

VANTREL_TYPE(AutoHideContext, RefreshableContext,
    FIELD(ShowAutohide), FIELD(AutoHideIsActive), FIELD(AutohideTimer), METHOD(OnAutoHide))

void AutoHideContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
}

/// An item can move the player's troops into the bunker automatically for a limited time. Shows the remaining time of
/// this effect. Hides the control if the player has no working bunker. Also hides it if the effect isn't active and the
/// player can neither use nor buy such an item. `Build` then returns null.
void AutoHideContext::Refresh(const UserReadGuard& user) {
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::UserAutoMoveTroopsBunker);
    const auto active = effect ? effect->ActiveState : nullptr;
    AutoHideIsActive.Set(active != nullptr);
    AutohideTimer->Set(active ? std::optional(active->Until) : std::nullopt, DateFormatModes::ThreeValues);
    ShowAutohide.Set(Features()->UnitAutoHideEnabled && user.Sector().HasActiveBunker() &&
                     (active || BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserAutoMoveTroopsBunker)));
}

void AutoHideContext::OnAutoHide() {
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserAutoMoveTroopsBunker));
}

}
