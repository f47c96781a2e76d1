#include "screens/troops/commandcenter/UnitMoveProgressContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/Unit.h"
#include "model/map/UnitMoveCommands.h"
#include "model/map/UnitStates.h"
#include "model/map/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/boosts/ShieldHelper.h"
#include "screens/controls/ShowMessage.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/troops/UnitHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(UnitMoveProgressContext, RefreshableContext, nullptr,
    FIELD(Job), FIELD(DurationText), FIELD(ForegroundVisibility), FIELD(CancelVisibility), FIELD(BackVisibility),
    FIELD(ShieldVisibility), METHOD(OnCancelClick), METHOD(OnBackClick), METHOD(OnShieldClick))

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

/// Shows how long the march still takes.
void UnitMoveProgressContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto unit = _unitRef.Get(user);
    const auto left = unit ? unit->LeftTime().value_or(TimeSpan()) : TimeSpan();
    if (ForegroundVisibility && left > TimeSpan())
        DurationText.Set(FormatHelper::GetDateTimeString(left, DateFormatModes::Full, {.Colons = true}));
    else
        DurationText.SetLocalizedValue(unit ? UnitHelper::GetMovingUnitPendingStateTitle(*unit) : String(""));
    ShowWays(user, unit);
}

namespace {

/// How the player can call back troops or a caravan.
enum class WayBack { None, Free, WithItem };

bool IsSafe(const Unit& unit) {
    const auto way = unit.StateMovingForward ? unit.StateMovingForward : unit.StateMovingBack;
    return way && !way->Canceling && way->ArrivalTime - AppModel::ServerTime().UtcNow() > SafeTime;
}

/// Returns whether the player can call a march back, and whether this is free or takes an item.
WayBack GetWayBack(const UserReadGuard& user, const Ref<Unit>& unit) {
    if (!unit || !IsSafe(*unit) || unit->OwnerUserId != user.Id() || !unit->StateMovingForward ||
        !user.Units().IsCancelable(*unit))
        return WayBack::None;
    const auto& features = *Features();
    const bool isCaravanForItem =
        unit->TradingPayload && features.CancelUnitEnabled && features.Unit->TradingCancelationForItemOnly;
    const bool isFarAway =
        user.FutureCity().FutureCityAvailable() && unit->TargetTypeId != MapObjectTypeId::RaidLocation;
    const auto& way = *unit->StateMovingForward;
    const auto toArrival = way.ArrivalTime - AppModel::ServerTime().UtcNow();
    if (!isCaravanForItem && !isFarAway && way.OriginalTravelTime - toArrival < features.Unit->CancelationPeriod)
        return WayBack::Free;
    return features.CancelUnitEnabled ? WayBack::WithItem : WayBack::None;
}

WayBack GetWayBack(const UserRef<Unit>& march) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    return GetWayBack(user, march.Get(user));
}

}

void UnitMoveProgressContext::ShowWays(const UserReadGuard& user, const Ref<Unit>& unit) {
    ShieldVisibility.Set(unit && IsSafe(*unit) && ShieldHelper::CanUseFullShield(user, *unit));
    const auto wayBack = GetWayBack(user, unit);
    CancelVisibility.Set(wayBack == WayBack::Free);
    BackVisibility.Set(wayBack == WayBack::WithItem);
}

/// Calls a march back, after a question.
void UnitMoveProgressContext::OnCancelClick() {
    const auto unit = _unitRef.Get(AppModel::ReadUserOrUseCurrent());
    if (!unit) return;
    const auto callBack = [self = Ref(this), unitRef = _unitRef, cmd = New<UnitCancelCmd>(_unitRef)] {
        // While the question was open, the free period may have ended, or the march may have disappeared.
        const auto wayBack = GetWayBack(unitRef);
        if (wayBack == WayBack::WithItem) return OfferItems(self, unitRef);
        wayBack == WayBack::Free ? void(self->Do(cmd)) : ShowMessage("errorCodes-tooLateToCancel");
    };
    vantrel::Ask(Localized(unit->TradingPayload ? "controls-actionPanel-tracking-cancelTradingUnit"
                                                : "controls-actionPanel-tracking-cancelAlert-confirmation"),
                 callBack);
}

void UnitMoveProgressContext::OnBackClick() { OfferItems(Ref(this), _unitRef); }

/// Offers the items that call a march back.
void UnitMoveProgressContext::OfferItems(const Ref<UnitMoveProgressContext>& self, const UserRef<Unit>& unitRef) {
    bool isTrade;
    std::optional<DateTime> deadline;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto unit = unitRef.Get(user);
        if (!unit || !unit->StateMovingForward) return;
        isTrade = unit->TradingPayload != nullptr;
        deadline = unit->StateMovingForward->ArrivalTime - SafeTime;
    }
    const auto state = BuyAndUseItemParamsBuilder::Build(
        isTrade ? "controls-actionPanel-tracking-cancelTradingUnit" : "controls-actionPanel-tracking-cancelAlert",
        "popups-useItemConfirmationPopup-cancelUnitItemDescription",
        [](const auto& item) { return item.CancelUnitData != nullptr; }, deadline);
    if (!state) return;
    state->Use = [self, unitRef](const auto& item) {
        if (GetWayBack(unitRef) == WayBack::None) return ShowMessage("errorCodes-tooLateToCancel");
        self->Do(New<UnitCancelCmd>(unitRef, item->Id));
    };
    AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state);
}

void UnitMoveProgressContext::OnShieldClick() {
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserFullProtection));
}

}
