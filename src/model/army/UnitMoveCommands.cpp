#include "model/army/UnitMoveCommands.h"

#include "base/Number.h"
#include "base/Optional.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitNotifications.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"
#include "services/game/EventCategory.h"

namespace vantrel {

VANTREL_TYPE(UnitCancelInput, Object,
    FIELD(UnitId, "i"),
    FIELD(BlackMarketItemId, "b"))

VANTREL_TYPE(MovementBoostInput, Object,
    FIELD(UnitId, "u"),
    FIELD(BoostId, "b"))

VANTREL_TYPE(MovementBoostOutput, Object,
    FIELD(ArrivalTime, "a"))

/// Returns the player's own unit with this id, or null if there is none.
static Ref<Unit> FindUnit(const UserReadGuard& user, int64_t unitId) {
    return user.Units().Get().Where(UnitIs::ThisUser).SingleOrDefault([&](const auto& unit) {
        return unit->UnitId == unitId;
    });
}

UnitCancelCmd::UnitCancelCmd(const UserRef<Unit>& unit, std::optional<int32_t> blackMarketItemId)
    : UserEditCmd("CancelUnit", MakeInput<UnitCancelInput>([&](auto& input) {
                      input.UnitId = unit.Get(AppModel::ReadUser())->UnitId;
                      input.BlackMarketItemId = blackMarketItemId;
                  })) {
    EventCategory = vantrel::EventCategory::Units;
}

/// Checks if the player can call back troops or a caravan on their way to the target. In the first minute after the
/// departure (`CancellationPeriod`), this is free. Later, it requires an item. Caravans that were sent for a trading
/// offer can't be called back.
void UnitCancelCmd::Validate(const UserReadGuard& user, const Ref<UnitCancelInput>& input) {
    _unit = FindUnit(user, input->UnitId);
    if (!_unit) throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Unit not found");
    if (_unit->TradingPayload && _unit->TradingOfferPayload)
        throw ClientLogicException(ErrorCode::Cancel_CouldNotCancelTradingOfferUnit,
                                   "Could not cancel trading offer unit");
    if (!_unit->StateMovingForward)
        throw ClientLogicException(ErrorCode::Cancel_CouldCancelMovingForwardUnitOnly,
                                   "Could cancel moving forward unit only");
    const auto timeSinceDeparture = AppModel::ServerTime().UtcNow() - _unit->StateMovingForward->DepartureTime;
    if (!input->BlackMarketItemId && timeSinceDeparture >= Features()->Unit->CancellationPeriod)
        throw ClientLogicException(ErrorCode::Cancel_CancellationPeriodIsOver, "Cancelation period is over");
    if (input->BlackMarketItemId && !user.BlackMarket().HasItems(*input->BlackMarketItemId))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Cannot find executer this item type");
}

/// Calls the unit back. Units on their way to a raid location, a monster, the player's own outpost or the bunker are
/// home at once. Other units must travel home, and only the server knows when they will arrive. They are marked as
/// `Cancelling` until the server has answered.
void UnitCancelCmd::PreEdit(UserEditGuard& user, const Ref<UnitCancelInput>& input) {
    const bool isBackAtOnce = !UnitIs::TargetedToUserOrLocation(_unit) || UnitIs::StayingWithOwner(_unit);
    if (isBackAtOnce) {
        ComeHome(user);
    } else {
        const auto setCancelling = [unit = _unit](UserEditGuard& user, bool cancelling) {
            if (unit->StateMovingForward) unit->StateMovingForward->Cancelling = cancelling;
            user.Units().OnUnitStateChanged.Enqueue(unit);
        };
        AddUndo(Change(user, _unit->StateMovingForward->Cancelling, true, setCancelling));
    }
    if (input->BlackMarketItemId) AddUndo(user.BlackMarket().UseItem(*input->BlackMarketItemId));
}

/// Puts the troops back into the base, and removes the unit from the map. If the effect `UserAutoMoveTroopsBunker` is
/// active, the troops go to the bunker instead.
void UnitCancelCmd::ComeHome(UserEditGuard& user) {
    const auto& payload = _unit->TroopsPayload;
    if (payload && payload->Troops) {
        // If the player has just stopped troops on their way to the bunker, they must stay in the base.
        const bool hideInBunker = payload->Order != TroopsOrderId::Bunker &&
                                  user.Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserAutoMoveTroopsBunker);
        const auto addedTroops = user.Troops().AddTroops(*payload->Troops, hideInBunker);
        AddUndo([addedTroops](UserEditGuard& user) { user.Troops().RemoveTroops(*addedTroops); });
    }
    user.Units().Remove(_unit);
    AddUndo([unit = _unit](UserEditGuard& user) { user.Units().Add(unit); });
}

void UnitCancelCmd::Edit(UserEditGuard& user, const Ref<UnitCancelInput>&) {
    const auto& payload = _unit->TroopsPayload;
    if (UnitIs::Reinforcement(_unit) && _unit->TargetIsUser() && payload->Troops)
        user.Stats().ReinforcementCancelled(*payload->Troops);
    if (_unit->TradingPayload) user.Stats().CaravanCancelled();
}

/// Notifies the player if an item was used to call the unit back.
void UnitCancelCmd::Finish(UserEditGuard& user, const Ref<UnitCancelInput>& input) {
    if (input->BlackMarketItemId) user.Notifications().Enqueue(New<UnitCancelledNotification>());
}

/// Creates the command that uses an item to make a unit on the map faster.
ApplyMovementBoostCmd::ApplyMovementBoostCmd(const UserRef<Unit>& unit, int32_t itemId)
    : UserEditCmd("UnitManager.ApplyMovementBoost", MakeInput<MovementBoostInput>([&](auto& input) {
                      input.UnitId = unit.Get(AppModel::ReadUser())->UnitId;
                      input.BoostId = itemId;
                  })) {}

/// Checks if the player can use this item to make troops on their way to the target faster. Not all items work for
/// joint attacks.
void ApplyMovementBoostCmd::Validate(const UserReadGuard& user, const Ref<MovementBoostInput>& input) {
    _unit = FindUnit(user, input->UnitId);
    if (!_unit || !_unit->StateMovingForward || !(Known(_unit->LeftTime()) > TimeSpan()))
        throw ClientLogicException(ErrorCode::Unit_UnitNotFound, "No such unit");
    if (!_unit->TroopsPayload)
        throw ClientLogicException(ErrorCode::Unit_WrongUnitState, "Boost can be only applied to army moving forvard");
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->BoostId);
    if (!item)
        throw ClientLogicException(ErrorCode::Boost_BoostNotFound,
                                   Format("There is no such boost {0}", input->BoostId));
    if (!item->BoostData) throw ClientLogicException(Format("Item is not boost {0}", input->BoostId));
    if (!user.BlackMarket().HasItems(input->BoostId))
        throw ClientLogicException(ErrorCode::Boost_BoostNotFound, "User has no such boost");
    if (_unit->TroopsPayload->HasSupport() && !item->BoostData->ApplicableForSupportTroops)
        throw ClientLogicException(ErrorCode::CooperativeAttack_CantBoostSupportAttack, "Cannot boost support attack");
}

/// Uses up the item and shows the earlier arrival before the server has answered. The item shortens the remaining time
/// by a fixed part, for example by half. The target player can't see the troops before `UnveilTime`, and this time
/// becomes earlier too.
void ApplyMovementBoostCmd::PreEdit(UserEditGuard& user, const Ref<MovementBoostInput>& input) {
    auto& march = *_unit->StateMovingForward;
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->BoostId);
    const auto remainingTicks = static_cast<double>((march.ArrivalTime - user.Normalization().Time()).Ticks());
    const TimeSpan savedTime(ToInt64((1 - item->BoostData->TimeFactor) * remainingTicks));
    AddUndo([unit = _unit, arrival = march.ArrivalTime, unveil = march.UnveilTime](UserEditGuard& user) {
        if (!unit->StateMovingForward) return;
        unit->StateMovingForward->ArrivalTime = arrival;
        unit->StateMovingForward->UnveilTime = unveil;
        user.Units().OnUnitStateChanged.Enqueue(unit);
    });
    march.ArrivalTime = march.ArrivalTime - savedTime;
    if (march.UnveilTime && savedTime > TimeSpan()) march.UnveilTime = *march.UnveilTime - savedTime;
    user.Units().OnUnitStateChanged.Enqueue(_unit);

    AddUndo(user.BlackMarket().UseItem(input->BoostId));
}

void ApplyMovementBoostCmd::Edit(UserEditGuard& user, const Ref<MovementBoostInput>&,
                                 const Ref<MovementBoostOutput>& output) {
    // PreEdit() has set the expected arrival time. Replace it by the time that the server has sent.
    if (!_unit->StateMovingForward) return;
    _unit->StateMovingForward->ArrivalTime = output->ArrivalTime;
    user.Units().OnUnitStateChanged.Enqueue(_unit);
}

}
