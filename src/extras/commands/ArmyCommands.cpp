#include "extras/commands/ArmyCommands.h"

#include <algorithm>
#include <cstdint>

#include "base/DateTime.h"
#include "base/Register.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "services/game/EventCategory.h"

namespace vantrel {

VANTREL_TYPE(UnitReturnAllInput, Object, FIELD(UnitIds, "i"))

VANTREL_TYPE(UnitReturnAllOutput, Object, FIELD(ReturningUnits, "r"))

static Ref<UnitReturnAllInput> MakeReturnAllInput(const List<int64_t>& unitIds) {
    const auto input = New<UnitReturnAllInput>();
    input->UnitIds = unitIds;
    return input;
}

UnitReturnAllCmd::UnitReturnAllCmd(const List<int64_t>& unitIds)
    : UserEditCmd("ReturnAllUnits", MakeReturnAllInput(unitIds)) {
    EventCategory = vantrel::EventCategory::Units;
}

/// Checks if the player can call these troops home. Only troops that protect or occupy another base or a location can
/// return. At least one of the given units must be able to return.
void UnitReturnAllCmd::Validate(const UserReadGuard& user, const Ref<UnitReturnAllInput>& input) {
    if (input->UnitIds.IsNullOrEmpty())
        throw ClientLogicException(ErrorCode::Unit_UnitNotFound, "There are no units in the request of return.");
    const auto canReturn = UnitIs::ThisUser && UnitIs::InOtherUserSector && UnitIs::TargetedToUserOrLocation &&
                           (UnitIs::Reinforcement || UnitIs::Occupant);
    if (!user.Units().Get().Any(
            [&](const auto& unit) { return canReturn(unit) && input->UnitIds.Contains(unit->UnitId); }))
        throw ClientLogicException(ErrorCode::Unit_UnitNotFound, "There are no appropriate units to return.");
}

/// Stores the server's new data of the units that now return home. Also sets `LastUnitId` to their highest id if it is
/// lower. The client gives each new unit the next id after `LastUnitId`, so a lower value could lead to an id that is
/// already in use.
void UnitReturnAllCmd::Edit(UserEditGuard& user, const Ref<UnitReturnAllInput>&,
                            const Ref<UnitReturnAllOutput>& output) {
    if (!output->ReturningUnits) return;
    for (const auto& unit : output->ReturningUnits) {
        const auto isSameUnit = [&](const auto& each) { return UnitRef(*each).Equals(UnitRef(*unit)); };
        const auto knownUnit = user.Units().Get().FirstOrDefault(isSameUnit);
        if (knownUnit)
            knownUnit->Update(user, unit);
        else
            user.Units().Add(unit);
        user.Units().SetLastUnitId(std::max(user.Units().LastUnitId(), unit->UnitId));
    }
}

UnitReturnAllInstantlyCmd::UnitReturnAllInstantlyCmd()
    : UserEditCmd("ReturnAllUnitsInstantly"), _payment(FirebaseItemCategory::UnitReturnInstantly) {
    EventCategory = vantrel::EventCategory::Units;
}

/// Checks if the player has enough gold to bring all returning units home at once. Ignores units whose target is the
/// demo player. Nobody can send units to this player, so such a unit would be an error in the data.
void UnitReturnAllInstantlyCmd::Validate(const UserReadGuard& user) {
    constexpr int64_t DemoPlayerId = 0;
    _units = user.Units().Get().Where(UnitIs::ThisUser && UnitIs::MovingBack && !UnitIs::WithTarget(DemoPlayerId));
    if (_units.IsNullOrEmpty())
        throw ClientLogicException(ErrorCode::Unit_UnitNotFound, "There are no appropriate units to return.");
    const auto price = New<Resources>();
    for (const auto& unit : _units) price->Add(*user.Shop().GetInstantUnitReturnPrice(*unit));
    _payment.Require(user, price, "Not enough resources to return unit");
}

void UnitReturnAllInstantlyCmd::PreEdit(UserEditGuard& user) {
    AddUndo(_payment.Pay(user));
    for (const auto& unit : _units) AddUndo(SetEarlierArrival(user, unit, user.Normalization().Time()));
}

void UnitReturnAllInstantlyCmd::Edit(UserEditGuard& user, const Ref<UnitReturnOutput>& output) {
    // PreEdit() has applied the expected price and arrival time. Replace them by those that the server has sent.
    _payment.Settle(user, output->Price);
    for (const auto& unit : _units) SetArrival(user, unit, output->ArrivalTime);
}

void UnitReturnAllInstantlyCmd::Finish(UserEditGuard&, const Ref<UnitReturnOutput>&) { _payment.Report(); }

}
