/*
 * Fills in filters that select troops by owner, target and order, and describes the mine that a
 * march goes to. The current player's id comes from `AppModel`, as the owner or, when an ally's
 * troops are sent home, as the target.
 */
#include "screens/forms/TroopsStates.h"

#include "core/AppModel.h"
#include "model/map/Location.h"
#include "model/map/LocationNote.h"
#include "model/map/MapPos.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

TroopsFilterSettings TroopsFilterSettings::ThisUserOnSectorOrLocation(Id targetId, Id unitId, TroopsOrderId orderId) {
    return ComplexSetting(AppModel::UserId(), targetId, unitId, MapObjectTypeId::UserOrLocation, orderId);
}

TroopsFilterSettings TroopsFilterSettings::OnRaidLocation(int64_t targetId, TroopsOrderId orderId) {
    // The empty argument is the unit id, so the filter names no particular unit.
    return ComplexSetting(AppModel::UserId(), targetId, {}, MapObjectTypeId::RaidLocation, orderId);
}

TroopsFilterSettings TroopsFilterSettings::ExternalBuildingSlot(Id ownerId, Id targetId, std::optional<int32_t> slotId,
                                                                const Ref<MapPos>& pos, TroopsOrderId orderId,
                                                                Id unitId) {
    // `MapObjTypeId` keeps its zero value here, unlike in filters built by `ComplexSetting`.
    return {.OwnerId = ownerId, .UnitId = unitId, .TargetId = targetId, .ExternalSlotId = slotId, .TargetPosition = pos,
            .OrderId = orderId};
}

TroopsFilterSettings TroopsFilterSettings::ReturnAlly(Id ownerId, std::optional<int32_t> externalSlotId,
                                                      TroopsOrderId orderId) {
    // Here the ally owns the troops and the current player is their target.
    return {.OwnerId = ownerId, .TargetId = AppModel::UserId(), .ExternalSlotId = externalSlotId, .OrderId = orderId};
}

/// `note` contains the public data of any mine. `location` contains more data, but is only set if the player holds the
/// mine.
DynamicMineInfo::DynamicMineInfo(const UserRef<Location>& location, const Ref<const LocationNote>& note,
                                 TroopsOrderId orderId)
    : LocationRef(location), DynamicLocationNote(note) {
    // If both are set, the note wins and no read guard is taken.
    if (note) {
        Id = note->Id;
        IsDynamicMine = note->IsDynamicMine();
    } else if (!location.IsNull()) {
        const auto user = AppModel::ReadUser();
        const auto& mine = location.Get(user);
        Id = mine->Id;
        IsDynamicMine = mine->IsDynamicMine();
    } else {
        // Without a mine, even an `Occupation` order keeps `FormState` at `Usual` and `Id` at 0.
        return;
    }
    const bool occupiesMine = orderId == TroopsOrderId::Occupation;
    if (occupiesMine) FormState = TroopsSendingFormStates::FirstState;
}
}
