#include "screens/troops/commandcenter/UnitMoveProgressContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/Unit.h"
#include "model/army/UnitMoveCommands.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/controls/TimeControls.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(UnitMoveProgressContext, RefreshableContext,
    FIELD(Job), FIELD(DurationText), FIELD(StateText), FIELD(ForegroundVisibility), FIELD(CancelVisibility),
    FIELD(BackVisibility), FIELD(ShieldVisibility), METHOD(OnCancelClick), METHOD(OnBackClick), METHOD(OnShieldClick))

/// A march that arrives within this time can't be changed any more, because the command would reach the server too
/// late.
static constexpr TimeSpan SafeTime{3 * TimeSpan::TicksPerSecond};

void UnitMoveProgressContext::Set(const UserReadGuard& user, const Ref<Unit>& unit) {
    _unitRef.Set(user, unit);
    Refresh(user);
    MarkAsDirtyAndResubscribe();
}

void UnitMoveProgressContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void UnitMoveProgressContext::Refresh(const UserReadGuard& user) {
    const auto unit = _unitRef.Get(user);
    ForegroundVisibility.Set(unit && (unit->StateMovingForward || unit->StateMovingBack));
    Job->Set(user, ForegroundVisibility ? BoostState::For(_unitRef) : nullptr);
    RefreshOnNormalized(user);
}

/// Shows the remaining time of the march. When the march has just reached its target or must turn back, it waits for
/// the server, and the text says so instead. Also shows the buttons that the player can use now.
void UnitMoveProgressContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto unit = _unitRef.Get(user);
    const auto remainingTime = unit ? unit->LeftTime().value_or(TimeSpan()) : TimeSpan();
    const bool isMoving = ForegroundVisibility;
    if (isMoving && remainingTime > TimeSpan()) {
        SetTimeTexts(DurationText, StateText, remainingTime, DateFormatModes::Full);
    } else {
        DurationText.SetLocalizedValue(unit ? UnitHelper::GetMovingUnitPendingStateTitle(*unit) : String(""));
        StateText.Set(DurationText);
    }
    ShowButtons(user, unit);
}

namespace {

/// The way in which the player can call back troops or a caravan.
enum class WayBack { None, Free, WithItem };

/// Returns true if a command about this march would reach the server before the march arrives.
bool CanStillChange(const Unit& unit) {
    const auto movement = unit.StateMovingForward ? unit.StateMovingForward : unit.StateMovingBack;
    return movement && !movement->Cancelling && movement->ArrivalTime - AppModel::ServerTime().UtcNow() > SafeTime;
}

/// Returns how the player can call a march back. Shortly after the departure, this is free for most marches. Later, it
/// costs an item. Returns `None` if the march can't be called back, or if `unit` is null.
WayBack GetWayBack(const UserReadGuard& user, const Ref<Unit>& unit) {
    if (!unit || !CanStillChange(*unit)) return WayBack::None;
    const bool isOwnOnTheWayThere = unit->OwnerUserId == user.Id() && unit->StateMovingForward;
    if (!isOwnOnTheWayThere || !user.Units().IsCancellable(*unit)) return WayBack::None;

    const auto& settings = *Features()->Unit;
    const bool canUseItems = Features()->CancelUnitEnabled;
    // The server's settings can demand an item for every caravan.
    const bool isCaravanForItemOnly =
        unit->TradingPayload && canUseItems && settings.TradingCancellationForItemOnly;
    // The future city is the second part of the player's base. When the player has access to it, all marches need an
    // item, except marches to raid locations.
    const bool isForItemOnly =
        user.FutureCity().FutureCityAvailable() && unit->TargetTypeId != MapObjectTypeId::RaidLocation;
    const auto elapsedTime = AppModel::ServerTime().UtcNow() - unit->StateMovingForward->DepartureTime;
    const bool isInFreePeriod = elapsedTime < settings.CancellationPeriod;
    if (!isCaravanForItemOnly && !isForItemOnly && isInFreePeriod) return WayBack::Free;
    return canUseItems ? WayBack::WithItem : WayBack::None;
}

WayBack GetWayBack(const UserRef<Unit>& march) {
    const auto user = AppModel::ReadUser();
    return GetWayBack(user, march.Get(user));
}

}

void UnitMoveProgressContext::ShowButtons(const UserReadGuard& user, const Ref<Unit>& unit) {
    ShieldVisibility.Set(unit && CanStillChange(*unit) && ShieldHelper::CanUseFullShield(user, *unit));
    const auto wayBack = GetWayBack(user, unit);
    CancelVisibility.Set(wayBack == WayBack::Free);
    BackVisibility.Set(wayBack == WayBack::WithItem);
}

/// Asks the player, and then calls the march back for free. The free period can end while the question is open. Then
/// offers the items that call the march back, or says that it is too late.
void UnitMoveProgressContext::OnCancelClick() {
    const auto unit = _unitRef.Get(AppModel::ReadUser());
    if (!unit) return;
    const auto callBack = [self = Ref(this), unitRef = _unitRef, cmd = New<UnitCancelCmd>(_unitRef)] {
        switch (GetWayBack(unitRef)) {
        case WayBack::Free: self->Do(cmd); break;
        case WayBack::WithItem: OfferItems(self, unitRef); break;
        case WayBack::None: ShowMessage("errorCodes-tooLateToCancel"); break;
        }
    };
    vantrel::Ask(Localized(unit->TradingPayload ? "controls-actionPanel-tracking-cancelTradingUnit"
                                                : "controls-actionPanel-tracking-cancelAlert-confirmation"),
                 callBack);
}

void UnitMoveProgressContext::OnBackClick() { OfferItems(Ref(this), _unitRef); }

/// The offer closes when it is too late to call the march back.
void UnitMoveProgressContext::OfferItems(const Ref<UnitMoveProgressContext>& self, const UserRef<Unit>& unitRef) {
    const auto user = AppModel::ReadUser();
    const auto unit = unitRef.Get(user);
    if (!unit || !unit->StateMovingForward) return;
    const bool isTrade = unit->TradingPayload != nullptr;
    const auto deadline = unit->StateMovingForward->ArrivalTime - SafeTime;
    const auto state = BuyAndUseItemParamsBuilder::Build(
        isTrade ? "controls-actionPanel-tracking-cancelTradingUnit" : "controls-actionPanel-tracking-cancelAlert",
        "popups-useItemConfirmationPopup-cancelUnitItemDescription",
        [](const auto& item) { return item.CancelUnitData != nullptr; }, deadline);
    if (!state) return;
    state->Use = [self, unitRef](const auto& item) {
        // The march may have come too close to its target while the popup was open.
        if (GetWayBack(unitRef) == WayBack::None) return ShowMessage("errorCodes-tooLateToCancel");
        self->Do(New<UnitCancelCmd>(unitRef, item->Id));
    };
    AppViewModel::Popups()->Open(state);
}

void UnitMoveProgressContext::OnShieldClick() {
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserFullProtection));
}

}
