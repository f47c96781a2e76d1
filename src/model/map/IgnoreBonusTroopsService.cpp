/*
 * Decides by type id alone which troops get no bonuses.
 */
#include "model/map/IgnoreBonusTroopsService.h"

#include "model/army/TroopsTypeId.h"
#include "model/config/SceneObjectType.h"

namespace vantrel {

// Both ends of the range count, so an id numbered between them is ignored too.
static bool IsUniversalMissile(TroopsTypeId id) {
    return id >= TroopsTypeId::UniversalMissile && id <= TroopsTypeId::UniversalHiddenMissileStrong;
}

bool MobileIgnoreBonusTroopsService::IsIgnored(const SceneObjectType& type) const {
    const TroopsTypeId id{type.Id};
    return id == TroopsTypeId::StrategyUnit1 || IsUniversalMissile(id);
}

}
