#include "model/army/UnitReturnCommands.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "services/game/EventCategory.h"

namespace vantrel {

VANTREL_TYPE(UnitReturnInput, Object,
    FIELD(UnitId, "i"),
    FIELD(TargetUserId, "t"))

VANTREL_TYPE(UnitReturnOutput, Object,
    FIELD(Price, "p"),
    FIELD(ArrivalTime, "a"))

VANTREL_TYPE(UnitReturnBoostInput, UnitReturnInput,
    FIELD(BlackMarketItemId, "b"),
    FIELD(BlackMarketItemCount, "c"))

void SetArrival(UserEditGuard& user, const Ref<Unit>& unit, DateTime time) {
    if (!unit->StateMovingBack) return;
    unit->StateMovingBack->ArrivalTime = time;
    user.Units().OnUnitStateChanged.Enqueue(unit);
}

UndoStep SetEarlierArrival(UserEditGuard& user, const Ref<Unit>& unit, DateTime time) {
    return Change(user, unit->StateMovingBack->ArrivalTime, time,
                  [unit](UserEditGuard& user, DateTime time) { SetArrival(user, unit, time); });
}

/// Returns the player's unit with this id. Throws if the player has no such unit or the unit isn't on its way home.
static Ref<Unit> FindReturning(const UserReadGuard& user, const UnitReturnInput& input) {
    const auto unit = user.Units().Get().SingleOrDefault([&](const auto& each) {
        // Only positive ids are unique among the player's units. Two units with different targets can have the same
        // negative id, so also compare their targets.
        return each->UnitId == input.UnitId && UnitIs::ThisUser(each) && UnitIs::MovingBack(each) &&
               (input.UnitId > 0 || each->TargetUserId == input.TargetUserId);
    });
    if (!unit) throw ClientLogicException(ErrorCode::Unit_UnitNotFound, "Unit not found or not moving back");
    return unit;
}

UnitReturnInput::UnitReturnInput(const UserRef<Unit>& unit) {
    const auto user = AppModel::ReadUser();
    UnitId = unit.Get(user)->UnitId;
    TargetUserId = unit.Get(user)->TargetUserId;
}

UnitReturnInstantlyCmd::UnitReturnInstantlyCmd(const UserRef<Unit>& unit)
    : UserEditCmd("UnitReturnInstantly", New<UnitReturnInput>(unit)),
      _payment(FirebaseItemCategory::UnitReturnInstantly) {
    EventCategory = vantrel::EventCategory::Units;
}

void UnitReturnInstantlyCmd::Validate(const UserReadGuard& user, const Ref<UnitReturnInput>& input) {
    _unit = FindReturning(user, *input);
    _payment.Require(user, user.Shop().GetInstantUnitReturnPrice(*_unit), "Not enough resources to return unit");
}

void UnitReturnInstantlyCmd::PreEdit(UserEditGuard& user, const Ref<UnitReturnInput>&) {
    AddUndo(_payment.Pay(user));
    AddUndo(SetEarlierArrival(user, _unit, user.Normalization().Time()));
}

void UnitReturnInstantlyCmd::Edit(UserEditGuard& user, const Ref<UnitReturnInput>&,
                                  const Ref<UnitReturnOutput>& output) {
    // PreEdit() has applied the expected price and arrival time. Replace them by those that the server has sent.
    _payment.Settle(user, output->Price);
    SetArrival(user, _unit, output->ArrivalTime);
}

void UnitReturnInstantlyCmd::Finish(UserEditGuard&, const Ref<UnitReturnInput>&, const Ref<UnitReturnOutput>&) {
    _payment.Report();
}

static int32_t GetItemCount(const UnitReturnBoostInput& input) { return input.BlackMarketItemCount.value_or(1); }

/// Creates a command that uses items to bring a unit home earlier.
UnitReturnBoostCmd::UnitReturnBoostCmd(const UserRef<Unit>& unit, int32_t blackMarketItemId,
                                       std::optional<int32_t> blackMarketItemCount)
    : UserEditCmd("UnitReturnBoost", [&] {
          const auto input = New<UnitReturnBoostInput>(unit);
          input->BlackMarketItemId = blackMarketItemId;
          input->BlackMarketItemCount = blackMarketItemCount;
          return input;
      }()) {
    EventCategory = vantrel::EventCategory::Units;
}

/// Checks if the player can use these items to bring a unit home earlier. Some items can't be used, because they only
/// speed up the training of troops, or only work in the future city (`SceneLayer::Future`).
void UnitReturnBoostCmd::Validate(const UserReadGuard& user, const Ref<UnitReturnBoostInput>& input) {
    _unit = FindReturning(user, *input);
    const auto item = StaticData::Current()->BlackMarketData->GetType(input->BlackMarketItemId);
    if (!item) throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Invalid item type");
    const auto& boost = item->BoostData;
    if (!boost)
        throw ClientLogicException(ErrorCode::BlackMarket_CannotActivateBoughtItem, "The item is not boost item");
    if (boost->ApplicableForTroops)
        throw ClientLogicException(ErrorCode::Boost_AttemptToUseSpecialBoostForTroops,
                                   "This item is applicable only for troops");
    if (boost->ApplicableForLayer != SceneLayer::All && boost->ApplicableForLayer != SceneLayer::Default)
        throw ClientLogicException(ErrorCode::Boost_BoostTypeInapplicableForObjectType,
                                   "Boost item not compatible with boosted object");
    if (user.BlackMarket().GetItemsCount(input->BlackMarketItemId) < GetItemCount(*input))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindBoughtItem, "There is no item with such id");
}

/// Uses up the items and shows the earlier arrival before the server has answered. Each item saves a fixed time, but
/// the unit can't arrive in the past.
void UnitReturnBoostCmd::PreEdit(UserEditGuard& user, const Ref<UnitReturnBoostInput>& input) {
    const int32_t count = GetItemCount(*input);
    AddUndo(user.BlackMarket().UseItem(input->BlackMarketItemId, count));

    const auto item = StaticData::Current()->BlackMarketData->GetType(input->BlackMarketItemId);
    const auto arrivalTime =
        _unit->StateMovingBack->ArrivalTime - TimeSpan::FromSeconds(item->BoostData->TimeSeconds * count);
    AddUndo(SetEarlierArrival(user, _unit, std::max(arrivalTime, user.Normalization().Time())));
}

void UnitReturnBoostCmd::Edit(UserEditGuard& user, const Ref<UnitReturnBoostInput>&,
                              const Ref<UnitReturnOutput>& output) {
    // PreEdit() has set the expected arrival time. Replace it by the time that the server has sent.
    SetArrival(user, _unit, output->ArrivalTime);
}

}
