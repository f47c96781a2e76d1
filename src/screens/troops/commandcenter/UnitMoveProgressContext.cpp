#include "screens/troops/commandcenter/UnitMoveProgressContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/Unit.h"
#include "model/map/UnitMoveCommands.h"
#include "model/map/UnitReturnCommands.h"
#include "model/map/UnitStates.h"
#include "model/map/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "net/game/ServerTimeManager.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/rules/BoostsHelper.h"
#include "screens/rules/ShieldHelper.h"
#include "screens/rules/UnitHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/MapSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(UnitMoveProgressContext, RefreshableContext, nullptr,
    FIELD(ProgressValue), FIELD(LeftSeconds), FIELD(DurationText), FIELD(ProgressIsEmpty), FIELD(ForegroundVisibility),
    FIELD(IsForwardDirection), FIELD(CancelVisibility), FIELD(BackVisibility), FIELD(BoostVisibility), FIELD(ShieldVisibility),
    FIELD(ForceBoost), FIELD(BoostPrice), METHOD(OnCancelClick), METHOD(OnBackClick), METHOD(OnBoostClick), METHOD(OnShieldClick))

/// Nothing is begun with a march that will have arrived before the server hears of it.
static constexpr TimeSpan SafeTime{3 * TimeSpan::TicksPerSecond};

static bool IsOver(const Unit& unit) { return unit.LeftTime().value_or(TimeSpan()) == TimeSpan(); }

void UnitMoveProgressContext::Set(const UserReadGuard& user, const Ref<Unit>& unit) {
    _unitRef.Set(user, unit);
    Refresh(user);
    MarkAsDirtyAndResubscribe();
}

void UnitMoveProgressContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

void UnitMoveProgressContext::Refresh(const UserReadGuard& user) {
    const auto unit = _unitRef.Get(user);
    if (!unit) return;
    SetProgress(*unit);
    Update(*unit);
    SetButtonsVisibility(user, unit);
}

void UnitMoveProgressContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto unit = _unitRef.Get(user);
    if (!unit || UnitHelper::IsPending(*unit)) return;
    if (IsOver(*unit)) {
        SetProgress(*unit);
        Subscriber.DisableOnNormalized();
    }
    Update(*unit);
    SetButtonsVisibility(user, unit);
}

void UnitMoveProgressContext::SetProgress(const Unit& unit) {
    if (const auto progress = unit.Progress()) ProgressValue.Set(static_cast<float>(*progress) / 100);
    if (const auto left = unit.LeftTime(); left && !UnitHelper::IsPending(unit)) LeftSeconds.Set(static_cast<float>(left->TotalSeconds()));
}

void UnitMoveProgressContext::Update(const Unit& unit) {
    const bool isMoving = unit.StateMovingForward || unit.StateMovingBack;
    const auto left = unit.LeftTime();
    if (isMoving && !IsOver(unit))
        DurationText.Set(FormatHelper::GetDateTimeString(*left, DateFormatModes::Full, {.Colons = true}));
    else
        DurationText.SetLocalizedValue(UnitHelper::GetMovingUnitPendingStateTitle(unit));
    ProgressIsEmpty.Set(left && std::abs(left->TotalSeconds()) <= 1);
    ForegroundVisibility.Set(isMoving);
    IsForwardDirection.Set(UnitHelper::GetUnitDirectionType(unit));
}

void UnitMoveProgressContext::SetButtonsVisibility(const UserReadGuard& user, const Ref<Unit>& unit) {
    const auto& features = *AppModel::Settings().Features();
    const auto& moving = unit->StateMovingForward ? unit->StateMovingForward : unit->StateMovingBack;
    const auto toArrival = moving ? moving->ArrivalTime - AppModel::ServerTime().UtcNow() : TimeSpan();
    const bool isSafe = toArrival > SafeTime;
    const bool isOwn = unit->OwnerUserId == user.Id();
    BoostVisibility.Set(features.MovementBoostsEnabled && isSafe && isOwn && !moving->Canceling && unit->TargetUserId != 0 &&
                        unit->TargetUserId != user.Id() && !(unit->TradingPayload && unit->StateMovingForward));
    ForceBoost.Set(!unit->StateMovingForward && !BoostsHelper::HasTimeBoostItems(user, SceneLayer::Default));
    if (unit->StateMovingBack && unit->TargetUserId) {
        _boostCost = user.Shop().GetInstantUnitReturnPrice(*unit);
        BoostPrice.Set(_boostCost->GoldMoney);
    }
    ShieldVisibility.Set(isSafe && ShieldHelper::CanUseFullShield(user, *unit));

    const bool canCancel = isSafe && isOwn && unit->StateMovingForward && user.Units().IsCancelable(unit->UnitId);
    const bool isCaravanForItem = unit->TradingPayload && features.CancelUnitEnabled && features.Unit->TradingCancelationForItemOnly;
    const bool isFarAway = user.FutureCity().FutureCityAvailable() && unit->TargetTypeId != MapObjectTypeId::RaidLocation;
    const bool isFree = canCancel && !isCaravanForItem && !isFarAway &&
                        unit->StateMovingForward->OriginalTravelTime - toArrival < features.Unit->CancelationPeriod;
    CancelVisibility.Set(isFree);
    BackVisibility.Set(canCancel && !isFree && features.CancelUnitEnabled);
}

void UnitMoveProgressContext::OnCancelClick() {
    const bool isCaravan = !_unitRef.IsNull() && _unitRef.Get(AppModel::ReadUserOrUseCurrent())->TradingPayload;
    const Ref held(this);
    AppViewModel::Dialogs()->OpenMessageBox(
        Localizer::Instance()->Localize(isCaravan ? "controls-actionPanel-tracking-cancelTradingUnit"
                                                  : "controls-actionPanel-tracking-cancelAlert-confirmation"),
        DialogResult::Yes | DialogResult::No, [held](DialogResult answer) {
            if (answer == DialogResult::Yes) held->CancelUnit(false);
        });
}

void UnitMoveProgressContext::OnBackClick() {
    const auto state = New<BuyAndUseItemState>();
    state->Header = Localizer::Instance()->Localize("popups-useItemConfirmationPopup-cancelUnitItemTitle");
    state->Description = Localizer::Instance()->Localize("popups-useItemConfirmationPopup-cancelUnitItemDescription");
    state->Items = BuyAndUseItemParamsBuilder::FindItems(AppModel::ReadUserOrUseCurrent(), [](const BlackMarketItem& item) {
        return item.Id == static_cast<int32_t>(BlackMarketItemId::CancelUnit);
    });
    state->Use = [held = Ref(this)](const auto&) { held->CancelUnit(true); };
    AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state);
}

void UnitMoveProgressContext::CancelUnit(bool useCancelUnitItem) {
    if (_unitRef.IsNull()) return;
    std::optional<int32_t> item;
    if (useCancelUnitItem) item = static_cast<int32_t>(BlackMarketItemId::CancelUnit);
    New<UnitCancelCmd>(_unitRef, item)->Execute();
}

void UnitMoveProgressContext::OnBoostClick() {
    if (_unitRef.IsNull()) return;
    if (ForceBoost)
        return MiniBankHelper::ValidatePurchase({.Price = _boostCost,
                                                 .OnOkCallback = [unit = _unitRef] { New<UnitReturnInstantlyCmd>(unit)->Execute(); },
                                                 .ForceConfirmGoldMoney = true});
    BoostsHelper::OpenBoostForm(_unitRef);
}

void UnitMoveProgressContext::OnShieldClick() {
    if (const auto state = BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserFullProtection))
        AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state);
}

}
