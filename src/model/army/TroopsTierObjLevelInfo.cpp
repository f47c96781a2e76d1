/*
 * Registers the fields of a player's tier under short keys and merges a newer copy into the
 * existing object.
 */
#include "model/army/TroopsTierObjLevelInfo.h"

#include "base/Register.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UpdatableUtils.h"

namespace vantrel {

VANTREL_TYPE(TroopsTierObjLevelInfo, Object,
    FIELD(ConstructionInfo, "c"),
    FIELD(AttackBonus, "a"),
    FIELD(DefenceBonus, "d"),
    FIELD(SpeedBonus, "s"),
    FIELD(CapacityBonus, "p"),
    FIELD(UnappliedPoints, "u"),
    FIELD(LastUpgradeTime, "l"))

int32_t TroopsTierObjLevelInfo::Level() const { return ConstructionInfo ? ConstructionInfo->Level : 0; }

void TroopsTierObjLevelInfo::Update(UserEditGuard& user, const Ref<TroopsTierObjLevelInfo>& other) {
    UpdatableUtils::Update(user, ConstructionInfo, other->ConstructionInfo);
    AttackBonus = other->AttackBonus;
    DefenceBonus = other->DefenceBonus;
    SpeedBonus = other->SpeedBonus;
    CapacityBonus = other->CapacityBonus;
    // Replaces the count instead of adding to it, so points that a finished upgrade has already
    // added locally aren't counted twice.
    UnappliedPoints = other->UnappliedPoints;
}

}
