/*
 * Finds the active effect of `Type`, shows its end time as a countdown and, if there is none,
 * decides whether to offer an item that starts one. `Refresh` derives all the properties anew, and
 * `OnAction` opens the offer.
 */
#include "screens/troops/home/ShieldEffectContext.h"

#include "base/Register.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"

namespace vantrel {

VANTREL_TYPE(ShieldEffectContext, RefreshableContext,
    FIELD(Visibility), FIELD(IsUnderShield), FIELD(CanRaise), FIELD(LeftTime), METHOD(OnAction))

ShieldEffectContext::ShieldEffectContext() noexcept : Type(EffectTypeId::UserFullProtection) {}

void ShieldEffectContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
}

void ShieldEffectContext::Refresh(const UserReadGuard& user) {
    // Must run first, because it sets `IsUnderShield`, which both properties below read.
    ShowLeft(user);
    // New players are protected without a shield, so don't offer them one.
    CanRaise.Set(!IsUnderShield && !user.Experience().IsUserUnderNoviceProtection() &&
                 BuyAndUseItemParamsBuilder::Build(Type) != nullptr);
    // A new player without a shield gets false for both, so nothing is shown.
    Visibility.Set(IsUnderShield || CanRaise);
}

void ShieldEffectContext::ShowLeft(const UserReadGuard& user) {
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(Type);
    // An effect without an active state counts as no shield, just like a missing effect.
    const auto active = effect ? effect->ActiveState : nullptr;
    IsUnderShield.Set(active != nullptr);
    // Without a shield, the empty value replaces the previous end time.
    LeftTime->Set(active ? std::optional(active->Until) : std::nullopt, DateFormatModes::ThreeValues);
}

void ShieldEffectContext::OnAction() {
    // Builds the parameters again, because `Refresh` only compares them with null and doesn't keep
    // them.
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(Type));
}

}
